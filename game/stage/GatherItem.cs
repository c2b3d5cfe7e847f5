namespace Velmira;

/// <summary>An item of a gather event on the result screen, with its points and count.</summary>
public sealed class GatherItem : Component
{
    public Sprite Icon = null!;
    public Label Point = null!, Num = null!;
}
