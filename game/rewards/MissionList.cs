namespace Velmira;

public sealed class MissionList : Component
{
    public Grid Grid;
    public UiCamera View;

    public MissionRow GetRow(int index) => Grid.Self.Child(index).Get<MissionRow>();

    public void Show(List<MissionPanelData.CellT> missions) =>
        ScrollViewGrid.Fill(Grid, View, missions, static (MissionRow row, MissionPanelData.CellT mission) => row.Show(mission));

    /// <summary>Scrolls a row to the top. Does nothing if the row is visible without scrolling.</summary>
    public void ScrollTo(int row)
    {
        float viewHeight = ScrollViewGrid.GetHeight(View);
        int visibleRows = (int)(viewHeight / Grid.CellHeight);
        if (row < visibleRows)
            return;

        // Before scrolling, the top of the view is at 0, just above the first row. Keep the same margin above this row.
        float viewTop = -row * Grid.CellHeight;
        ScrollViewGrid.MoveView(Grid, View, viewTop - (viewHeight / 2));
    }
}
