namespace Velmira;

public sealed class MissionList : Component
{
    public Grid Grid;
    public UiCamera View;

    public MissionRow GetRow(int index) => Grid.Self.Child(index).Get<MissionRow>();

    public void Show(List<MissionPanelData.CellT> missions) =>
        ScrollViewGrid.Fill(Grid, View, missions, static (MissionRow row, MissionPanelData.CellT mission) => row.Show(mission));

    /// <summary>Scrolls to a row. Does nothing if the row is visible without scrolling.</summary>
    public void ScrollTo(int row)
    {
        var viewport = View.Get<Viewport>();
        float height = viewport.TopLeft.Position.Y - viewport.BottomRight.Position.Y;
        int visibleRows = (int)(height / Grid.CellHeight);
        if (row < visibleRows)
            return;
        // The grid's position is the center of its first row.
        float contentHeight = ((Grid.Self.ChildCount - 0.5f) * Grid.CellHeight) - Grid.Self.Position.Y;
        float scrollOffset = Math.Min(row * Grid.CellHeight, contentHeight - height);
        View.Self.Position = View.Self.Position with { Y = -(height / 2) - scrollOffset };
    }
}
