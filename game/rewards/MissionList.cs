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
        int visibleRows = (int)(ScrollViewGrid.GetHeight(View) / Grid.CellHeight);
        if (row >= visibleRows)
            ScrollViewGrid.ScrollToTop(Grid, View, row);
    }
}
