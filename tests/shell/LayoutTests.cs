namespace Velmira.Tests.Shell;

public class LayoutTests
{
    [Theory]
    [InlineData(0.1f, 1, 0.1f)]
    [InlineData(0.1f, 2, 0.19f)]
    [InlineData(0.1f, 1.5f, 0.145f)]
    [InlineData(2, 1, 1)]
    public void Approach_does_not_depend_on_the_frame_rate(float rate, float frames, float expected) =>
        Assert.Equal(expected, Common.ReviseRateAdjust(rate, frames / 60), 4);

    [Theory]
    [InlineData(960, 600, 688)]
    [InlineData(960, -600, -688)]
    [InlineData(1136, 518, 518)]
    public void Anchored_object_keeps_its_distance_from_the_edge(int designHeight, float y, int expected)
    {
        using var host = new TestHost("RoomA");
        var root = host.Get("RoomA").Add<UiRoot>();
        root.ManualHeight = designHeight;
        Assert.Equal(expected, Common.CalcAnchorPos(root, y));
    }

    [Fact]
    public void List_shows_only_rows_near_the_view()
    {
        using var host = new TestHost("ShellList");
        var rows = host.Get("Rows");
        var camera = host.Get("View").Get<UiCamera>();
        for (int i = rows.ChildCount; i < 100; i++)
            rows.Child(1).Clone().SetParent(rows);
        ScrollViewGrid.InitView(rows.Get<Grid>(), camera);
        Assert.Equal(-200, camera.Self.Position.Y);

        rows.Get<HideScrollViewElements>().Initialize();
        Assert.Equal((0, 1, 9), GetShownRows(rows));
        camera.Self.Position = new(0, -1200, 0);
        host.RunFrames();
        Assert.Equal((0, 5, 19), GetShownRows(rows));
    }

    [Fact]
    public void List_that_fits_the_view_cannot_be_dragged()
    {
        using var host = new TestHost("ShellList");
        var camera = host.Get("View").Get<UiCamera>();
        ScrollViewGrid.InitView(host.Get("Rows").Get<Grid>(), camera);
        Assert.Equal(0, camera.Get<DragCamera>().Scale.Y);
    }

    /// <summary>Returns the indexes of the heading and of the first and last visible row after it.</summary>
    static (int Heading, int First, int Last) GetShownRows(SceneObject rows)
    {
        int[] indexes = [.. rows.Children.Where(static row => row.Active).Select(static row => row.Index)];
        return (indexes[0], indexes[1], indexes[^1]);
    }
}
