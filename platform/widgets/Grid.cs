using System.Numerics;

namespace Platform;

/// <summary>Arranges its children in centered rows when it starts. The first row is at the grid's position.</summary>
public sealed class Grid : Component
{
    public float CellWidth { get; set; } = 100;

    public float CellHeight { get; set; } = 100;

    /// <summary>Number of columns, or 0 to put all children into one row.</summary>
    public int PerRow { get; set; } = 1;

    /// <summary>
    /// Rearranges the children, leaving no gaps for hidden ones. Does nothing while the grid is disabled.
    /// </summary>
    public void Reposition()
    {
        if (!Enabled)
            return;

        int count = 0;
        foreach (var child in Self.ChildList)
            count += child.Active ? 1 : 0;

        int columns = PerRow > 0 ? Math.Min(PerRow, count) : count;
        int cell = 0;

        foreach (var child in Self.ChildList)
        {
            if (child.Active)
            {
                int row = cell / columns;
                int column = cell % columns;
                float middleColumn = (columns - 1) / 2f;

                child.Position = new Vector3((column - middleColumn) * CellWidth, -row * CellHeight, child.Position.Z);
                cell++;
            }
        }
    }

    protected override void OnStart() => Reposition();
}
