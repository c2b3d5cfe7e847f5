namespace Velmira;

public static class ScrollViewGrid
{
    /// <summary>Fills a list, cloning the first row as needed. Hides the first row if there are no items.</summary>
    public static void Fill<T>(Grid grid, UiCamera view, IReadOnlyList<T> items, Action<SceneObject, T> fillRow)
    {
        var list = grid.Self;

        // Hide the list while filling it, so that rows outside the view are never initialized.
        list.SetActive(false);
        // Hide the first row, because visible clones would be initialized before they are added to the list.
        list.Child(0).SetActive(false);

        SetRowCount(list, items.Count);
        for (int i = 0; i < items.Count; i++)
        {
            list.Child(i).SetActive(true);
            fillRow(list.Child(i), items[i]);
        }

        InitView(grid, view);

        var culling = list.Get<HideScrollViewElements>();
        if (culling != null)
        {
            culling.Enabled = items.Count > 0;
            if (items.Count > 0)
                culling.Initialize();
        }

        list.SetActive(true);
    }

    /// <summary>Fills a list whose first row has a component of type <typeparamref name="TRow"/>.</summary>
    public static void Fill<TRow, T>(Grid grid, UiCamera view, IReadOnlyList<T> items, Action<TRow, T> fillRow) where TRow : Component =>
        Fill(grid, view, items, (SceneObject row, T item) => fillRow(row.Get<TRow>(), item));

    /// <summary>Updates the layout and scrolls to the top. Disables dragging if the list fits into the view.</summary>
    public static void InitView(Grid grid, UiCamera view)
    {
        grid.Reposition();
        float height = GetHeight(view);
        view.Self.Position = view.Self.Position with { Y = -height / 2 };

        var drag = view.Get<DragCamera>();
        drag.StopGliding();

        int visibleCells = grid.Self.Children.Count(static cell => cell.Active);
        int rows = grid.PerRow == 0 ? 1 : (visibleCells + grid.PerRow - 1) / grid.PerRow;
        bool fitsIntoView = rows * grid.CellHeight < height;
        drag.Scale = drag.Scale with { Y = fitsIntoView ? 0 : 1 };
    }

    /// <summary>Scrolls a list with one column until a row is in the middle, or as close to it as possible.</summary>
    public static void ScrollTo(Grid grid, UiCamera view, int row) =>
        MoveView(grid, view, centerY: grid.Self.Position.Y - (row * grid.CellHeight));

    /// <summary>Scrolls until a row is at the top, or as close to it as possible.</summary>
    public static void ScrollToTop(Grid grid, UiCamera view, int row)
    {
        // Before scrolling, the top of the view is at 0, just above the first row. Keep the same margin above this row.
        float viewTop = -row * grid.CellHeight;
        MoveView(grid, view, centerY: viewTop - (GetHeight(view) / 2));
    }

    /// <summary>Moves the center of the view to a position. Stops at both ends of the list.</summary>
    public static void MoveView(Grid grid, UiCamera view, float centerY)
    {
        float halfHeight = GetHeight(view) / 2;
        float centerAtTop = -halfHeight;

        float firstRowCenter = grid.Self.Position.Y;
        int rows = (grid.Self.ChildCount + grid.PerRow - 1) / grid.PerRow;
        float lastRowBottom = firstRowCenter - ((rows - 0.5f) * grid.CellHeight);
        float centerAtEnd = lastRowBottom + halfHeight;

        view.Self.Position = view.Self.Position with { Y = Math.Min(Math.Max(centerY, centerAtEnd), centerAtTop) };

        // Before the layout is complete, culling is disabled, because the grid leaves no space for hidden rows.
        if (grid.Get<HideScrollViewElements>() is { Enabled: true } culling)
            culling.Initialize();
    }

    /// <summary>Returns the height of the visible part of a list.</summary>
    public static float GetHeight(UiCamera view)
    {
        var corners = view.Get<Viewport>();
        return Math.Abs(corners.TopLeft.Position.Y - corners.BottomRight.Position.Y);
    }

    /// <summary>
    /// Adds or removes rows until there is one for each item. Always keeps the first row as the template.
    /// </summary>
    static void SetRowCount(SceneObject list, int count)
    {
        for (int i = list.ChildCount - 1; i >= Math.Max(1, count); i--)
            list.Child(i).End();
        var template = list.Child(0);
        while (list.ChildCount < count)
            template.Clone().SetParent(list);
    }
}
