using System.Numerics;

namespace Velmira;

/// <summary>Moves the notes to the marker, along two curves or in straight lines from a circle around it.</summary>
public partial class RhythmPart
{
    /// <summary>Whether notes move along curves instead of straight lines.</summary>
    public bool UseIconRoute = true;

    /// <summary>Radius of the circle on which notes appear if they move in straight lines.</summary>
    public float RhythmIconPlaceRadius = 200;

    /// <summary>Parent of the points of both routes. Each route ends at the marker, which has another parent.</summary>
    public SceneObject IconRouteRoot;

    public SceneObject[] IconRouteRight = [], IconRouteLeft = [];

    /// <summary>Control points of each route, with an extra point at each end.</summary>
    public readonly Vector3[][] BSplineRoute = [[], []];

    public void RouteInit()
    {
        BSplineRoute[(int)IconRouteT.RIGHT] = BuildRoute(IconRouteRight);
        BSplineRoute[(int)IconRouteT.LEFT] = BuildRoute(IconRouteLeft);

        // The left route mirrors the right one, so it has the same distances.
        LogPointDistances(BSplineRoute[(int)IconRouteT.RIGHT]);
    }

    /// <summary>Logs the distances between a route's points. Notes move faster where they are longer.</summary>
    static void LogPointDistances(Vector3[] route)
    {
        for (int i = 1; i < route.Length; i++)
            kx_u.PRINT($"{i - 1}-> dist={Vector3.Distance(route[i - 1], route[i])}");
    }

    /// <summary>Moves a note exactly onto the marker.</summary>
    public void JustStopIconRoute(ButtonT button) => button.Obj.Position = RhythmMarkerRoot.Position;

    /// <summary>
    /// Returns a point on a route. <paramref name="t"/> is the position within segment <paramref name="idx"/>, from 0
    /// to 1.
    /// </summary>
    public Vector3 BSpline3(IconRouteT dir, float t, int idx)
    {
        // Basis functions of a uniform cubic B-spline.
        var points = BSplineRoute[(int)dir].AsSpan(idx, 4);
        float t2 = t * t, t3 = t2 * t, rest = 1 - t;
        return (points[0] * (rest * rest * rest / 6))
            + (points[1] * ((t3 / 2) - t2 + (2 / 3f)))
            + (points[2] * ((-t3 / 2) + (t2 / 2) + (t / 2) + (1 / 6f)))
            + (points[3] * (t3 / 6));
    }

    void MoveIcon(ButtonT note, float songTime)
    {
        note.MovingTimer = songTime - note.MoveTime;
        note.Obj.Position = GetIconPosition(note);
    }

    /// <summary>Calculates the position of a note from its <see cref="ButtonT.MovingTimer"/>.</summary>
    Vector3 GetIconPosition(ButtonT note)
    {
        float progress = note.MovingTimer <= 0 ? 0 : Math.Clamp(note.MovingTimer / note.MovingTime, 0, 1);
        if (!UseIconRoute)
            return RhythmMarkerRoot.Position + (GetCircleOffset(note.Position) * (1 - progress));

        // Each segment depends on four consecutive points.
        int segmentCount = BSplineRoute[(int)note.RouteDir].Length - 3;
        float routePosition = progress * segmentCount;
        int segment = Math.Min((int)routePosition, segmentCount - 1);
        return BSpline3(note.RouteDir, routePosition - segment, segment);
    }

    Vector3 GetCircleOffset(int position)
    {
        const float Step = MathF.PI / 8;
        return RhythmIconPlaceRadius * new Vector3(MathF.Sin(position * Step), MathF.Cos(position * Step), 0);
    }

    /// <summary>Adds a mirrored point at each end, so that the curve reaches the first point and the marker.</summary>
    Vector3[] BuildRoute(SceneObject[] points)
    {
        Vector3[] path = [.. points.Select(static point => point.Position), RhythmMarkerRoot.Position];
        return [(2 * path[0]) - path[1], .. path, (2 * path[^1]) - path[^2]];
    }
}
