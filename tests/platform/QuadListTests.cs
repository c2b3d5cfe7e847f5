using System.Numerics;

namespace Velmira.Tests;

/// <summary>Areas missing from the difference of two frames aren't redrawn, so they would show the old frame.</summary>
public class QuadListTests
{
    static readonly Rect Whole = new(0, 0, 640, 1136);

    [Fact]
    public void Frames_of_the_same_quads_do_not_differ() => Assert.Empty(Changed([(10, 10), (50, 50)], [(10, 10), (50, 50)]));

    [Fact]
    public void A_quad_that_moved_counts_where_it_was_and_where_it_is()
    {
        Assert.Equal([new Rect(50, 50, 30, 20)], Changed([(10, 10), (60, 60), (300, 0)], [(10, 10), (50, 50), (300, 0)]));
        Assert.Equal([new Rect(50, 50, 20, 10), new Rect(50, 900, 20, 10)], Changed([(10, 10), (50, 900)], [(10, 10), (50, 50)]));
    }

    [Fact]
    public void Quads_that_came_or_went_count_alone()
    {
        (int, int)[] with = [(10, 10), (50, 50), (300, 0), (400, 800), (0, 0)];
        (int, int)[] without = [(10, 10), (300, 0), (0, 0)];
        Rect[] changed = [new Rect(50, 50, 20, 10), new Rect(400, 800, 20, 10)];
        Assert.Equal(changed, Changed(with, without));
        Assert.Equal(changed, Changed(without, with));
    }

    [Fact]
    public void Quads_that_changed_places_or_clips_count()
    {
        Assert.Equal([new Rect(0, 0, 20, 10)], Changed([(0, 0), (5, 5)], [(5, 5), (0, 0)]));
        var cut = new QuadList();
        Add(cut, (0, 0), new Rect(0, 0, 10, 1136));
        Assert.Equal([new Rect(0, 0, 20, 10)], Changed(cut, Frame((0, 0))));
    }

    [Fact]
    public void Many_changes_are_held_by_a_few_boxes()
    {
        var random = new Random(1);
        (int X, int Y)[] places = [.. Enumerable.Range(0, 60).Select(_ => (random.Next(600), random.Next(1100)))];
        var changed = Changed(places, []);
        Assert.InRange(changed.Count, 2, 8);
        Assert.All(places, place => Assert.Contains(changed, box =>
            box.X <= place.X && box.Y <= place.Y && box.X + box.Width >= place.X + 20 && box.Y + box.Height >= place.Y + 10));
    }

    static List<Rect> Changed((int X, int Y)[] now, (int X, int Y)[] before) => Changed(Frame(now), Frame(before));

    static List<Rect> Changed(QuadList now, QuadList before)
    {
        var areas = new Areas();
        now.Difference(before, areas);
        return [.. Enumerable.Range(0, areas.Count).Select(i => areas[i]).OrderBy(static box => box.Y)];
    }

    static QuadList Frame(params (int X, int Y)[] places)
    {
        var quads = new QuadList();
        foreach (var place in places)
            Add(quads, place, Whole);
        return quads;
    }

    static void Add(QuadList quads, (int X, int Y) place, Rect clip) => quads.Add(
        null!, clip, repeat: false, new Vector2(place.X, place.Y), new Vector2(20, 0), new Vector2(0, 10), Vector4.One, 0);
}
