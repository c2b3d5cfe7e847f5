namespace Velmira;

/// <summary>Keeps only the rows near the visible part of a long list shown. Sits on the list's grid.</summary>
public class HideScrollViewElements : Component
{
    public UiCamera ViewCamera;

    /// <summary>Cells in a row; 0 takes the grid's own number.</summary>
    public int ColumnLimit;

    /// <summary>So many cells at the beginning are left alone.</summary>
    public int SkipNum;

    Grid? grid;
    float preCamY;
    bool init;

    float CameraY => ViewCamera.Self.Position.Y;

    /// <summary>Hides all cells but those around the visible part.</summary>
    public void Initialize()
    {
        init = false;
        UpdateVisibleRows();
    }

    protected override void OnEnable() => preCamY = CameraY;

    protected override void OnFrame()
    {
        if (CameraY != preCamY)
        {
            UpdateVisibleRows();
            preCamY = CameraY;
        }
    }

    void UpdateVisibleRows()
    {
        int count = Self.ChildCount;
        if (count == 0)
            return;
        if (!init)
        {
            init = true;
            for (int i = SkipNum; i < count; i++)
                Self.Child(i).SetActive(false);
        }
        grid ??= Get<Grid>();
        var corners = ViewCamera.Get<Viewport>();
        float viewHeight = corners.TopLeft.Position.Y - corners.BottomRight.Position.Y;
        int perRow = ColumnLimit == 0 ? grid.PerRow : ColumnLimit;
        int margin = (int)MathF.Floor(viewHeight / grid.CellHeight) + 1;
        int rows = 3 * margin;
        int first = (int)MathF.Floor(Math.Abs(CameraY) / grid.CellHeight) - (rows / 2);

        int from = Math.Max(SkipNum, (first - margin) * perRow);
        int to = Math.Min(count, (first + rows + margin) * perRow);
        for (int i = from; i < to; i++)
            Self.Child(i).SetActive(i >= first * perRow && i < (first + rows) * perRow);
    }
}
