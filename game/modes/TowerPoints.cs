namespace Velmira;

/// <summary>Shows the number of bells before and after a purchase.</summary>
public sealed class TowerPoints : Component
{
    public Sprite Bell = null!;
    public Label Before = null!, After = null!;
}
