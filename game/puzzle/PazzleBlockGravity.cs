namespace Velmira;

/// <summary>Lets a piece fall to its place and spring back there.</summary>
public class PazzleBlockGravity : Component
{
    const float Step = 1 / 60f;

    /// <summary>What all pieces fall faster by.</summary>
    public static float AccelRate = 1;

    /// <summary>What a second adds to the way of a step.</summary>
    public float AccelSpeed = 50;

    /// <summary>How far beyond its place a piece sinks, in steps at its last speed.</summary>
    public float BoundRate = 0.6f;

    /// <summary>Seconds in which it is back.</summary>
    public float BoundTime = 0.25f;

    public float TargetPosY;

    bool boundExec;

    /// <summary>Units in a step.</summary>
    float fallSpeed;

    float boundTimer;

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
        if (!FallExec || boundExec)
            fallSpeed = 0;
        FallExec = true;
        IsLanding = boundExec = false;
        return true;
    }

    /// <summary>Stays where it is.</summary>
    public void Stop() => FallExec = false;

    /// <summary>Once a frame while it falls.</summary>
    public void UpdateSub()
    {
        IsLanding = false;
        if (boundExec)
        {
            boundExec = FallExec = !UpdateBound();
        }
        else if (UpdateFall())
        {
            boundExec = IsLanding = true;
            boundTimer = 0;
        }
    }

    bool UpdateFall()
    {
        float y = Self.Position.Y;
        bool landed = false;
        for (float rest = Clock.Delta; rest > kx_ManageFps.TimeTolerance && !landed; rest -= Step)
        {
            fallSpeed += Math.Min(rest, Step) * AccelSpeed * AccelRate;
            y -= fallSpeed;
            float ground = TargetPosY - fallSpeed * BoundRate;
            landed = y < ground;
            if (landed)
                y = ground;
        }
        MoveTo(y);
        return landed;
    }

    bool UpdateBound()
    {
        boundTimer += Clock.Delta;
        float rate = boundTimer / BoundTime;
        float y = Self.Position.Y;
        y = rate >= 1 ? TargetPosY : y + rate * (TargetPosY - y);
        MoveTo(Math.Min(y, TargetPosY));
        return y >= TargetPosY;
    }

    void MoveTo(float y) => Self.Position = Self.Position with { Y = y };
}
