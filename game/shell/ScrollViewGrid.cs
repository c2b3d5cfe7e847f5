namespace Velmira;

public static class ScrollViewGrid
{
    /// <summary>
    /// Makes the list show one row for each item: its first row and copies of it. Without any item that one is hidden.
    /// </summary>
    public static void Fill<T>(Grid grid, UiCamera view, IReadOnlyList<T> items, Action<SceneObject, T> fillRow)
    {
        var list = grid.Self;
        var culling = list.Get<HideScrollViewElements>();
        // Rows that are never seen are not even created.
        list.SetActive(false);
        for (int i = list.ChildCount - 1; i >= Math.Max(1, items.Count); i--)
            list.Child(i).End();
        list.Child(0).SetActive(false);
        while (list.ChildCount < items.Count)
            list.Child(0).Clone().SetParent(list);
        for (int i = 0; i < items.Count; i++)
        {
            list.Child(i).SetActive(true);
            fillRow(list.Child(i), items[i]);
        }
        InitView(grid, view);
        if (culling != null)
        {
            culling.Enabled = items.Count > 0;
            if (items.Count > 0)
                culling.Initialize();
        }
        list.SetActive(true);
    }

    /// <summary>The same with rows that know their parts: each is a component of the list's first row.</summary>
    public static void Fill<TRow, T>(Grid grid, UiCamera view, IReadOnlyList<T> items, Action<TRow, T> fillRow) where TRow : Component =>
        Fill(grid, view, items, (SceneObject row, T item) => fillRow(row.Get<TRow>(), item));

    /// <summary>Lays a list out again and shows its top; one that fits into the view cannot be dragged.</summary>
    public static void InitView(Grid grid, UiCamera view)
    {
        grid.Reposition();
        var corners = view.Get<Viewport>();
        float height = Math.Abs(corners.TopLeft.Position.Y - corners.BottomRight.Position.Y);
        view.Self.Position = view.Self.Position with { Y = -height / 2 };

        var drag = view.Get<DragCamera>();
        drag.StopGliding();
        int cells = grid.Self.Children.Count(static cell => cell.Active);
        int rows = grid.PerRow == 0 ? 1 : (cells + grid.PerRow - 1) / grid.PerRow;
        drag.Scale = drag.Scale with { Y = rows * grid.CellHeight < height ? 0 : 1 };
    }
}
