namespace Velmira.Tests.Shell;

public class LayoutTests
{
    /// <param name="rate">Share of the remaining distance covered in each frame at 60 fps.</param>
    [Theory]
    [InlineData(0.1f, 1, 0.1f)]
    [InlineData(0.1f, 2, 0.1f + (0.1f * 0.9f))]
    [InlineData(0.1f, 1.5f, 0.1f + (0.5f * 0.1f * 0.9f))]
    [InlineData(2, 1, 1)]
    public void Easing_does_not_depend_on_the_frame_rate(float rate, float frames, float expectedDistance) =>
        Assert.Equal(expectedDistance, Common.ReviseRateAdjust(rate, frames / 60), 4);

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

    [Fact]
    public void List_shows_only_its_heading_and_the_rows_near_the_view()
    {
        const int RowHeight = 100, ViewHeight = 400;
        // Up to 5 rows are in view. The list also shows as many above and below them.
        const int ShownRows = 3 * 5;
        using var host = new TestHost("ShellList");
        var rows = host.Get("Rows");
        var camera = host.Get("View").Get<UiCamera>();
        for (int i = rows.ChildCount; i < 100; i++)
            rows.Child(1).Clone().SetParent(rows);

        ScrollViewGrid.InitView(rows.Get<Grid>(), camera);
        rows.Get<HideScrollViewElements>().Initialize();
        Assert.Equal(-ViewHeight / 2, camera.Self.Position.Y);
        Assert.Equal(Enumerable.Range(0, 10), GetShownRows());

        camera.Self.Position = new(0, -12 * RowHeight, 0);
        host.RunFrames();
        Assert.Equal([0, .. Enumerable.Range(12 - (ShownRows / 2), ShownRows)], GetShownRows());

        IEnumerable<int> GetShownRows() => rows.Children.Where(static row => row.Active).Select(static row => row.Index);
    }

    [Fact]
    public void List_that_fits_the_view_cannot_be_dragged()
    {
        using var host = new TestHost("ShellList");
        var camera = host.Get("View").Get<UiCamera>();
        ScrollViewGrid.InitView(host.Get("Rows").Get<Grid>(), camera);
        Assert.Equal(0, camera.Get<DragCamera>().Scale.Y);
    }
}
