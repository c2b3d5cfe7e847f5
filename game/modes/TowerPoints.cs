namespace Velmira;

/// <summary>Bells of one kind, before and after they are paid.</summary>
public sealed class TowerPoints : Component
{
    public Sprite Bell = null!;
    public Label Before = null!, After = null!;
}
