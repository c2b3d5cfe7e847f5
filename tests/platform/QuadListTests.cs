using System.Numerics;

namespace Velmira.Tests;

/// <summary>
/// A frame is a list of quads. Only areas that differ from the previous frame are redrawn. A missed area would keep
/// showing the previous frame.
/// </summary>
public class QuadListTests
{
    const int QuadWidth = 20, QuadHeight = 10;

    static readonly Rect FullScreen = new(0, 0, Screen.Width, Screen.Height);

    [Fact]
    public void Identical_frames_have_no_changed_areas() =>
        Assert.Empty(FindChanges(current: [(10, 10), (50, 50)], previous: [(10, 10), (50, 50)]));

    [Fact]
    public void A_moved_quad_changes_its_old_and_new_area()
    {
        var changed = FindChanges(current: [(10, 10), (50, 900)], previous: [(10, 10), (50, 50)]);
        Assert.Equal([GetArea(50, 50), GetArea(50, 900)], changed);
    }

    [Fact]
    public void Changed_areas_close_to_each_other_are_merged()
    {
        // A quad moves by 10 units in both directions.
        var changed = FindChanges(current: [(10, 10), (60, 60), (300, 0)], previous: [(10, 10), (50, 50), (300, 0)]);
        Assert.Equal([new Rect(50, 50, 10 + QuadWidth, 10 + QuadHeight)], changed);
    }

    [Fact]
    public void Adding_or_removing_quads_does_not_affect_others()
    {
        (int, int)[] all = [(10, 10), (50, 50), (300, 0), (400, 800), (0, 0)];
        (int, int)[] some = [(10, 10), (300, 0), (0, 0)];
        Rect[] difference = [GetArea(50, 50), GetArea(400, 800)];

        Assert.Equal(difference, FindChanges(current: all, previous: some));
        Assert.Equal(difference, FindChanges(current: some, previous: all));
    }

    [Fact]
    public void A_changed_order_of_overlapping_quads_is_found()
    {
        // It is enough to redraw one of the two quads.
        var changed = FindChanges(current: [(0, 0), (5, 5)], previous: [(5, 5), (0, 0)]);
        Assert.Equal([GetArea(0, 0)], changed);
    }

    [Fact]
    public void A_quad_that_is_clipped_differently_has_changed()
    {
        Rect leftHalf = new(0, 0, QuadWidth / 2, QuadHeight);
        var clippedFrame = new QuadList();
        AddQuad(clippedFrame, (0, 0), clip: leftHalf);

        var changed = FindChanges(clippedFrame, previous: CreateFrame((0, 0)));

        Assert.Equal([GetArea(0, 0)], changed);
    }

    [Fact]
    public void Many_changes_are_merged_into_a_few_boxes()
    {
        var random = new Random(1);
        (int X, int Y)[] quads = [.. Enumerable.Range(0, 60).Select(_ => (random.Next(600), random.Next(1100)))];

        var changed = FindChanges(current: quads, previous: []);

        // A single box would contain almost the whole screen.
        Assert.InRange(changed.Count, 2, 8);
        Assert.All(quads, quad => Assert.Contains(changed, box => Contains(box, GetArea(quad.X, quad.Y))));

        static bool Contains(Rect outer, Rect inner) =>
            outer.X <= inner.X && outer.X + outer.Width >= inner.X + inner.Width
            && outer.Y <= inner.Y && outer.Y + outer.Height >= inner.Y + inner.Height;
    }

    /// <summary>Returns the area of a quad with the given lower left corner.</summary>
    static Rect GetArea(int x, int y) => new(x, y, QuadWidth, QuadHeight);

    /// <summary>Compares two frames with quads at the given positions. Returns the changed areas from bottom to top.</summary>
    static List<Rect> FindChanges((int X, int Y)[] current, (int X, int Y)[] previous) =>
        FindChanges(CreateFrame(current), CreateFrame(previous));

    static List<Rect> FindChanges(QuadList current, QuadList previous)
    {
        var areas = new DirtyRects();
        current.AddChanges(previous, areas);
        return [.. Enumerable.Range(0, areas.Count).Select(i => areas[i]).OrderBy(static box => box.Y)];
    }

    static QuadList CreateFrame(params (int X, int Y)[] positions)
    {
        var quads = new QuadList();
        foreach (var position in positions)
            AddQuad(quads, position, FullScreen);
        return quads;
    }

    static void AddQuad(QuadList quads, (int X, int Y) position, Rect clip) => quads.Add(
        null!, clip, repeat: false, new Vector2(position.X, position.Y), new Vector2(QuadWidth, 0), new Vector2(0, QuadHeight), uv: default, 0);
}
