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
        float viewHeight = viewport.TopLeft.Position.Y - viewport.BottomRight.Position.Y;
        int visibleRows = (int)(viewHeight / Grid.CellHeight);
        if (row < visibleRows)
            return;

        // Before scrolling, the top of the view is at 0, just above the first row. Keep the same margin above this row.
        float viewTopAtRow = -row * Grid.CellHeight;

        // Don't scroll past the last row.
        float firstRowCenter = Grid.Self.Position.Y;
        float lastRowBottom = firstRowCenter - ((Grid.Self.ChildCount - 0.5f) * Grid.CellHeight);
        float viewTopAtEnd = lastRowBottom + viewHeight;
        float viewTop = Math.Max(viewTopAtRow, viewTopAtEnd);
        View.Self.Position = View.Self.Position with { Y = viewTop - (viewHeight / 2) };
    }
}
