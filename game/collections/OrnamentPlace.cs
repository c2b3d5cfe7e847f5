namespace Velmira;

/// <summary>An ornament on the tree. The cover is visible until the ornament is complete.</summary>
public sealed class OrnamentPlace : Component
{
    public Sprite Shine = null!, Cover = null!;
    public Label Count = null!;
}
