using System.Numerics;

namespace Velmira.Tests;

/// <summary>Only the changed areas are redrawn. A missed area would keep showing the previous frame.</summary>
public class QuadListTests
{
    static readonly Rect FullScreen = new(0, 0, 640, 1136);

    [Fact]
    public void Identical_frames_have_no_changed_areas() => Assert.Empty(FindChanges([(10, 10), (50, 50)], [(10, 10), (50, 50)]));

    [Fact]
    public void A_moved_quad_changes_its_old_and_new_area()
    {
        Assert.Equal([new Rect(50, 50, 30, 20)], FindChanges([(10, 10), (60, 60), (300, 0)], [(10, 10), (50, 50), (300, 0)]));
        Assert.Equal([new Rect(50, 50, 20, 10), new Rect(50, 900, 20, 10)], FindChanges([(10, 10), (50, 900)], [(10, 10), (50, 50)]));
    }

    [Fact]
    public void Adding_or_removing_quads_does_not_affect_others()
    {
        (int, int)[] with = [(10, 10), (50, 50), (300, 0), (400, 800), (0, 0)];
        (int, int)[] without = [(10, 10), (300, 0), (0, 0)];
        Rect[] changed = [new Rect(50, 50, 20, 10), new Rect(400, 800, 20, 10)];
        Assert.Equal(changed, FindChanges(with, without));
        Assert.Equal(changed, FindChanges(without, with));
    }

    [Fact]
    public void Changes_of_order_or_clip_are_found()
    {
        Assert.Equal([new Rect(0, 0, 20, 10)], FindChanges([(0, 0), (5, 5)], [(5, 5), (0, 0)]));
        var clipped = new QuadList();
        AddQuad(clipped, (0, 0), new Rect(0, 0, 10, 1136));
        Assert.Equal([new Rect(0, 0, 20, 10)], FindChanges(clipped, CreateFrame((0, 0))));
    }

    [Fact]
    public void Many_changes_are_merged_into_a_few_boxes()
    {
        var random = new Random(1);
        (int X, int Y)[] quads = [.. Enumerable.Range(0, 60).Select(_ => (random.Next(600), random.Next(1100)))];
        var changed = FindChanges(quads, []);
        Assert.InRange(changed.Count, 2, 8);
        Assert.All(quads, quad => Assert.Contains(changed, box =>
            box.X <= quad.X && box.Y <= quad.Y && box.X + box.Width >= quad.X + 20 && box.Y + box.Height >= quad.Y + 10));
    }

    /// <summary>Compares two frames with quads of 20 × 10 units at the given positions.</summary>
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
        null!, clip, repeat: false, new Vector2(position.X, position.Y), new Vector2(20, 0), new Vector2(0, 10), uv: default, 0);
}
