using System.Numerics;

namespace Velmira.Tests;

/// <summary>What the difference of two frames leaves out stays on the screen as it was.</summary>
public class QuadListTests
{
    static readonly Rect Whole = new(0, 0, 640, 1136);

    [Fact]
    public void Frames_of_the_same_quads_do_not_differ() =>
        Assert.Equal(default, Frame((10, 10), (50, 50)).Difference(Frame((10, 10), (50, 50))));

    [Fact]
    public void A_quad_that_moved_counts_where_it_was_and_where_it_is() =>
        Assert.Equal(new Rect(50, 50, 30, 20), Frame((10, 10), (60, 60), (300, 0)).Difference(Frame((10, 10), (50, 50), (300, 0))));

    [Fact]
    public void A_quad_between_others_counts_alone_whether_it_came_or_went()
    {
        var with = Frame((10, 10), (50, 50), (300, 0), (400, 0));
        var without = Frame((10, 10), (300, 0), (400, 0));
        Assert.Equal(new Rect(50, 50, 20, 10), with.Difference(without));
        Assert.Equal(new Rect(50, 50, 20, 10), without.Difference(with));
    }

    [Fact]
    public void Quads_that_changed_places_or_clips_count()
    {
        Assert.Equal(new Rect(0, 0, 25, 15), Frame((0, 0), (5, 5)).Difference(Frame((5, 5), (0, 0))));
        var cut = new QuadList();
        Add(cut, (0, 0), new Rect(0, 0, 10, 1136));
        Assert.Equal(new Rect(0, 0, 20, 10), cut.Difference(Frame((0, 0))));
    }

    [Fact]
    public void The_first_frame_differs_everywhere_it_draws() =>
        Assert.Equal(new Rect(10, 10, 60, 50), Frame((10, 10), (50, 50)).Difference(new QuadList()));

    static QuadList Frame(params (int X, int Y)[] places)
    {
        var quads = new QuadList();
        foreach (var place in places) Add(quads, place, Whole);
        return quads;
    }

    static void Add(QuadList quads, (int X, int Y) place, Rect clip) => quads.Add(
        null!, clip, repeat: false, new Vector2(place.X, place.Y), new Vector2(20, 0), new Vector2(0, 10), Vector4.One, 0);
}
