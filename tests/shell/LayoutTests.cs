namespace Velmira.Tests.Shell;

public class LayoutTests
{
    /// <param name="rate">Fraction of the remaining distance covered in each frame at 60 fps.</param>
    [Theory]
    [InlineData(0.1f, 1, 0.1f)]
    [InlineData(0.1f, 2, 0.1f + (0.1f * 0.9f))]
    [InlineData(0.1f, 1.5f, 0.1f + (0.5f * 0.1f * 0.9f))]
    [InlineData(2, 1, 1)]
    public void Easing_does_not_depend_on_the_frame_rate(float rate, float frames, float expectedDistance) =>
        Assert.Equal(expectedDistance, Common.ReviseRateAdjust(rate, frames / 60), tolerance: 0.0001f);

    /// <summary>The screen is 1136 units high. Its upper edge is at 568, and its lower edge at -568.</summary>
    [Theory]
    [InlineData(960, 480 - 50, 568 - 50)]
    [InlineData(960, -480 + 50, -568 + 50)]
    [InlineData(1136, 568 - 50, 568 - 50)]
    public void Anchored_object_keeps_its_distance_from_the_edge(int designHeight, float y, int expectedY)
    {
        using var host = new TestHost("RoomA");
        var root = host.Get("RoomA").Add<UiRoot>();
        root.ManualHeight = designHeight;

        Assert.Equal(expectedY, Common.CalcAnchorPos(root, y));
    }

    /// <summary>Up to 5 rows are in view. As many are kept above and below the view.</summary>
    /// <param name="centerRow">The row in the center of the view. At the top of the list, this is row 2.</param>
    [Theory]
    [InlineData(2, 1, 4 + 5)]
    [InlineData(12, 10 - 5, 14 + 5)]
    public void List_shows_only_its_heading_and_the_rows_near_the_view(int centerRow, int expectedFirstRow, int expectedLastRow)
    {
        const int Heading = 0, RowCount = 100, RowHeight = 100;
        using var host = new TestHost("ShellList");
        SceneObject list = host.Get("Rows");
        SceneObject view = host.Get("View");
        while (list.ChildCount < RowCount)
            list.Child(1).Clone().SetParent(list);
        ScrollViewGrid.InitView(list.Get<Grid>(), view.Get<UiCamera>());
        list.Get<HideScrollViewElements>().Initialize();

        view.Position = new(0, -centerRow * RowHeight, 0);
        host.RunFrames();

        IEnumerable<int> shownRows = list.Children.Where(static row => row.Active).Select(static row => row.Index);
        IEnumerable<int> expectedRows = Enumerable.Range(0, RowCount).Where(row => row >= expectedFirstRow && row <= expectedLastRow);
        Assert.Equal([Heading, .. expectedRows], shownRows);
    }

    [Fact]
    public void List_starts_at_the_top()
    {
        using var host = new TestHost("ShellList");
        var view = host.Get("View").Get<UiCamera>();
        var corners = view.Get<Viewport>();

        ScrollViewGrid.InitView(host.Get("Rows").Get<Grid>(), view);

        float viewHeight = corners.TopLeft.Position.Y - corners.BottomRight.Position.Y;
        float viewTop = view.Self.Position.Y + (viewHeight / 2);
        Assert.Equal(0, viewTop);
    }

    [Fact]
    public void List_that_fits_the_view_cannot_be_dragged()
    {
        using var host = new TestHost("ShellList");
        var view = host.Get("View").Get<UiCamera>();

        ScrollViewGrid.InitView(host.Get("Rows").Get<Grid>(), view);

        float scrollSpeed = view.Get<DragCamera>().Scale.Y;
        Assert.Equal(0, scrollSpeed);
    }
}
