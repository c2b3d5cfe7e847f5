namespace Velmira;

/// <summary>Lets a piece fall to its place and spring back there.</summary>
public class PazzleBlockGravity : Component
{
    const float StepTime = 1 / 60f;

    /// <summary>What all pieces fall faster by.</summary>
    public static float AccelRate = 1;

    /// <summary>What a second adds to the way of a step.</summary>
    public float AccelSpeed = 50;

    /// <summary>How far beyond its place a piece sinks, in steps at its last speed.</summary>
    public float BoundRate = 0.6f;

    /// <summary>Seconds in which it is back.</summary>
    public float BoundTime = 0.25f;

    public float TargetPosY;

    bool isBouncing;

    /// <summary>Units in a step.</summary>
    float fallSpeed;

    float bounceTime;

    /// <summary>Falls or springs back.</summary>
    public bool FallExec { get; private set; }

    /// <summary>Landed in this frame.</summary>
    public bool IsLanding { get; private set; }

    public void SetTargetY(float y) => TargetPosY = y;

    /// <summary>False, and no change, when its place does not lie below. A piece that falls already keeps its speed.</summary>
    public bool StartFall()
    {
        if (TargetPosY >= Self.Position.Y)
            return false;
        if (!FallExec || isBouncing)
            fallSpeed = 0;
        FallExec = true;
        IsLanding = isBouncing = false;
        return true;
    }

    /// <summary>Stays where it is.</summary>
    public void Stop() => FallExec = false;

    /// <summary>Once a frame while it falls.</summary>
    public void UpdateSub()
    {
        IsLanding = false;
        if (isBouncing)
        {
            isBouncing = FallExec = !UpdateBounce();
        }
        else if (UpdateFall())
        {
            isBouncing = IsLanding = true;
            bounceTime = 0;
        }
    }

    bool UpdateFall()
    {
        float y = Self.Position.Y;
        bool landed = false;
        for (float rest = Clock.Delta; rest > kx_ManageFps.TimeTolerance && !landed; rest -= StepTime)
        {
            fallSpeed += Math.Min(rest, StepTime) * AccelSpeed * AccelRate;
            y -= fallSpeed;
            float ground = TargetPosY - fallSpeed * BoundRate;
            landed = y < ground;
            if (landed)
                y = ground;
        }
        SetY(y);
        return landed;
    }

    bool UpdateBounce()
    {
        bounceTime += Clock.Delta;
        float rate = bounceTime / BoundTime;
        float y = Self.Position.Y;
        y = rate >= 1 ? TargetPosY : y + rate * (TargetPosY - y);
        SetY(Math.Min(y, TargetPosY));
        return y >= TargetPosY;
    }

    void SetY(float y) => Self.Position = Self.Position with { Y = y };
}
