using System.Numerics;

namespace Velmira;

/// <summary>
/// Makes its object fall until it lands on a <see cref="kx_MoveStraight"/> platform, which can then carry it. Both use
/// their colliders as bounding boxes and must not be rotated.
/// </summary>
public class Rider : Component
{
    /// <summary>Maximum distance that a platform can move down in one step without losing its rider.</summary>
    const float StickDistance = 10;

    /// <summary>In units per second squared.</summary>
    public float Gravity = 1800;

    kx_MoveStraight currentPlatform;
    float fallSpeed;

    protected override void OnFixedStep()
    {
        fallSpeed += Gravity * Clock.FixedDelta;
        float fallDistance = fallSpeed * Clock.FixedDelta;

        var landingPlatform = kx_MoveStraight.ActivePlatforms.Find(platform => IsLandingOn(platform, fallDistance));
        ChangePlatform(landingPlatform);
        if (currentPlatform != null)
        {
            // Put the rider exactly on top of the platform.
            float gap = GetMin(this).Y - GetMax(currentPlatform).Y;
            fallDistance = gap;
            fallSpeed = 0;
        }

        Self.WorldPosition -= new Vector3(0, fallDistance, 0);
    }

    protected override void OnDisable()
    {
        if (currentPlatform != null)
            currentPlatform.EndContact();
        currentPlatform = null!;
        fallSpeed = 0;
    }

    void ChangePlatform(kx_MoveStraight? newPlatform)
    {
        if (newPlatform == currentPlatform)
            return;

        if (currentPlatform != null)
            currentPlatform.EndContact();
        if (newPlatform != null)
            newPlatform.BeginContact(Self);
        currentPlatform = newPlatform!;
    }

    bool IsLandingOn(kx_MoveStraight platform, float fallDistance)
    {
        if (platform.Get<Collider>() == null)
            return false;

        Vector2 min = GetMin(this), max = GetMax(this);
        Vector2 platformMin = GetMin(platform), platformMax = GetMax(platform);

        float gap = min.Y - platformMax.Y;
        float maxGap = platform == currentPlatform ? Math.Max(fallDistance, StickDistance) : fallDistance;
        bool isAbove = min.Y > (platformMin.Y + platformMax.Y) / 2;
        bool overlaps = max.X > platformMin.X && min.X < platformMax.X;
        return isAbove && overlaps && gap <= maxGap;
    }

    static Vector2 GetMin(Component component) => GetCenter(component) - component.Get<Collider>().Size / 2;

    static Vector2 GetMax(Component component) => GetCenter(component) + component.Get<Collider>().Size / 2;

    static Vector2 GetCenter(Component component)
    {
        var position = component.Self.WorldPosition;
        return new Vector2(position.X, position.Y) + component.Get<Collider>().Center;
    }
}
