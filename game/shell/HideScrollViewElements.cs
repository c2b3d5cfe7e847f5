namespace Velmira;

/// <summary>Hides rows that are far from the visible area. Add this component to the grid of a long list.</summary>
public class HideScrollViewElements : Component
{
    public UiCamera ViewCamera;

    /// <summary>Number of cells per row. If 0, the grid's own setting is used.</summary>
    public int ColumnLimit;

    /// <summary>Number of cells at the beginning that are never hidden.</summary>
    public int SkipNum;

    Grid? grid;
    float preCamY;
    bool init;

    float CameraY => ViewCamera.Self.Position.Y;

    /// <summary>Hides all cells except those near the visible area.</summary>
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
        int columns = ColumnLimit == 0 ? grid.PerRow : ColumnLimit;
        int rowsInView = (int)MathF.Floor(viewHeight / grid.CellHeight) + 1;

        // Also show one screenful of rows above and below the visible area.
        int shownRowCount = 3 * rowsInView;
        int centerRow = (int)MathF.Floor(Math.Abs(CameraY) / grid.CellHeight);
        int firstShownRow = centerRow - (shownRowCount / 2);
        int endOfShownRows = firstShownRow + shownRowCount;

        // Also update the rows just outside this range, because the previous update may have shown them.
        int rowsToHidePerSide = rowsInView;
        int firstCellToUpdate = Math.Max(SkipNum, (firstShownRow - rowsToHidePerSide) * columns);
        int endOfCellsToUpdate = Math.Min(count, (endOfShownRows + rowsToHidePerSide) * columns);

        for (int i = firstCellToUpdate; i < endOfCellsToUpdate; i++)
        {
            int row = i / columns;
            bool isShown = row >= firstShownRow && row < endOfShownRows;
            Self.Child(i).SetActive(isShown);
        }
    }
}
