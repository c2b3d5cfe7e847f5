namespace Velmira;

/// <summary>Materials for the closets in the gacha animation. Each closet color has its own pack.</summary>
public class GachaMaterialPack
{
    public Material Bottom, Door, Wall, Front;
}
