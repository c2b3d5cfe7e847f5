namespace Velmira;

/// <summary>What the parts of a wardrobe are covered with in one colour.</summary>
public class GachaMaterialPack
{
    public Material Bottom, Door, Wall, Front;
}
