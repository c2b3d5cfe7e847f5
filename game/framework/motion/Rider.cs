using System.Numerics;

namespace Velmira;

/// <summary>
/// Falls until it lands on a <see cref="kx_MoveStraight"/>, which may then carry it. Both are as large as their colliders,
/// and upright.
/// </summary>
public class Rider : Component
{
    /// <summary>Stays on its ground when that sinks away by no more than this in a step.</summary>
    const float Hold = 10;

    /// <summary>Units per second, gained in each second.</summary>
    public float Gravity = 1800;

    kx_MoveStraight ground;
    float speed;

    protected override void OnFixedStep()
    {
        speed += Gravity * Clock.FixedDelta;
        float way = speed * Clock.FixedDelta;
        var below = kx_MoveStraight.Shown.Find(place => Touches(place, way));
        if (below != ground)
        {
            if (ground != null)
                ground.EndContact();
            if (below != null)
                below.BeginContact(Self);
            ground = below!;
        }
        if (ground != null)
        {
            way = Low(this).Y - High(ground).Y;
            speed = 0;
        }
        Self.WorldPosition -= new Vector3(0, way, 0);
    }

    protected override void OnDisable()
    {
        if (ground != null)
            ground.EndContact();
        ground = null!;
        speed = 0;
    }

    bool Touches(kx_MoveStraight place, float way)
    {
        if (place.Get<Collider>() == null)
            return false;
        var (low, high, placeLow, placeHigh) = (Low(this), High(this), Low(place), High(place));
        float gap = low.Y - placeHigh.Y;
        return high.X > placeLow.X && low.X < placeHigh.X
            && gap <= (place == ground ? Math.Max(way, Hold) : way) && low.Y > (placeLow.Y + placeHigh.Y) / 2;
    }

    static Vector2 Low(Component item) => Middle(item) - item.Get<Collider>().Size / 2;

    static Vector2 High(Component item) => Middle(item) + item.Get<Collider>().Size / 2;

    static Vector2 Middle(Component item) =>
        new Vector2(item.Self.WorldPosition.X, item.Self.WorldPosition.Y) + item.Get<Collider>().Center;
}
