namespace Velmira;

/// <summary>The ornament tree of a collection event.</summary>
public sealed class OrnamentTree : Component
{
    /// <summary>Slots for the ornaments, in the display order of the master data.</summary>
    public OrnamentPlace[] Places = [];

    /// <summary>Template for the pieces that fly to the tree.</summary>
    public Sprite Piece = null!;
}
