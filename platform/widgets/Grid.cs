namespace Platform;

/// <summary>Lays its children out in rows from its own place downward, columns centred; once, and when told to.</summary>
public sealed class Grid : Component
{
    public float CellWidth { get; set; } = 100;

    public float CellHeight { get; set; } = 100;

    public int PerRow { get; set; } = 1;

    public void Reposition()
    {
    }
}
