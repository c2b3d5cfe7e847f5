namespace Velmira;

public static class ScrollViewGrid
{
    /// <summary>Lays a list out again and shows its top; one that fits into the view cannot be dragged.</summary>
    public static void InitView(Grid grid, UiCamera view)
    {
        grid.Reposition();
        var corners = view.Get<Viewport>();
        float height = Math.Abs(corners.TopLeft.Position.Y - corners.BottomRight.Position.Y);
        view.Self.Position = view.Self.Position with { Y = -height / 2 };

        var drag = view.Get<DragCamera>();
        drag.Press();
        int cells = grid.Self.Children.Count(static cell => cell.Active);
        int rows = (cells + grid.PerRow - 1) / grid.PerRow;
        drag.Scale = drag.Scale with { Y = rows * grid.CellHeight < height ? 0 : 1 };
    }
}
