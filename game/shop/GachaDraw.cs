namespace Velmira;

/// <summary>Button for a draw, with its price.</summary>
public sealed class GachaDraw : Component
{
    public Label Price;

    public int Width => Get<Sprite>().Width;
}
