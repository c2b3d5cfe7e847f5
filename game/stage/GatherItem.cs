namespace Velmira;

/// <summary>An item that the player collected in a gather event, with its points and count.</summary>
public sealed class GatherItem : Component
{
    public Sprite Icon = null!;
    public Label Point = null!, Num = null!;
}
