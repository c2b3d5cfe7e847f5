namespace Velmira;

/// <summary>The board of a collection event.</summary>
public sealed class OrnamentTree : Component
{
    /// <summary>In the order in which the tables list the ornaments.</summary>
    public OrnamentPlace[] Places = [];

    /// <summary>Flies to the tree. Every piece that was found is a copy of it.</summary>
    public Sprite Piece = null!;
}
