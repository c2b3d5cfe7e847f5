namespace Velmira;

/// <summary>An ornament of the tree; its cover hides it until enough pieces are there.</summary>
public sealed class OrnamentPlace : Component
{
    public Sprite Shine = null!, Cover = null!;
    public Label Count = null!;
}
