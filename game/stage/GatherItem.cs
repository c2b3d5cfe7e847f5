namespace Velmira;

/// <summary>An item of a gathering in the result: what it is worth, and how many were picked up.</summary>
public sealed class GatherItem : Component
{
    public Sprite Icon = null!;
    public Label Point = null!, Num = null!;
}
