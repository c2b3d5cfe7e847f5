using System.Numerics;

namespace Velmira;

/// <summary>
/// Falls until it lands on a <see cref="kx_MoveStraight"/>, which may then carry it. Both are as large as their colliders,
/// and upright.
/// </summary>
public class Rider : Component
{
    /// <summary>Stays on its ground when that sinks away by no more than this in a step.</summary>
    const float StickDistance = 10;

    /// <summary>Units per second, gained in each second.</summary>
    public float Gravity = 1800;

    kx_MoveStraight ground;
    float speed;

    protected override void OnFixedStep()
    {
        speed += Gravity * Clock.FixedDelta;
        float fallDistance = speed * Clock.FixedDelta;
        var newGround = kx_MoveStraight.ActivePlatforms.Find(platform => LandsOn(platform, fallDistance));
        if (newGround != ground)
        {
            if (ground != null)
                ground.EndContact();
            if (newGround != null)
                newGround.BeginContact(Self);
            ground = newGround!;
        }
        if (ground != null)
        {
            fallDistance = GetMin(this).Y - GetMax(ground).Y;
            speed = 0;
        }
        Self.WorldPosition -= new Vector3(0, fallDistance, 0);
    }

    protected override void OnDisable()
    {
        if (ground != null)
            ground.EndContact();
        ground = null!;
        speed = 0;
    }

    bool LandsOn(kx_MoveStraight platform, float fallDistance)
    {
        if (platform.Get<Collider>() == null)
            return false;
        var (min, max, platformMin, platformMax) = (GetMin(this), GetMax(this), GetMin(platform), GetMax(platform));
        float gap = min.Y - platformMax.Y;
        return max.X > platformMin.X && min.X < platformMax.X
            && gap <= (platform == ground ? Math.Max(fallDistance, StickDistance) : fallDistance) && min.Y > (platformMin.Y + platformMax.Y) / 2;
    }

    static Vector2 GetMin(Component item) => GetCenter(item) - item.Get<Collider>().Size / 2;

    static Vector2 GetMax(Component item) => GetCenter(item) + item.Get<Collider>().Size / 2;

    static Vector2 GetCenter(Component item) =>
        new Vector2(item.Self.WorldPosition.X, item.Self.WorldPosition.Y) + item.Get<Collider>().Center;
}
