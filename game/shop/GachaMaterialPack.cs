namespace Velmira;

/// <summary>Materials for the parts of a closet, in one color.</summary>
public class GachaMaterialPack
{
    public Material Bottom, Door, Wall, Front;
}
