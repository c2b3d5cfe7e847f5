namespace Velmira;

/// <summary>Makes a piece fall to its cell and bounce there.</summary>
public class PazzleBlockGravity : Component
{
    const float StepTime = Clock.FrameLength;

    /// <summary>Multiplier for the acceleration of all pieces.</summary>
    public static float AccelRate = 1;

    /// <summary>Increase in fall speed per second. The fall speed itself is the distance per 1/60 second.</summary>
    public float AccelSpeed = 50;

    /// <summary>How far a piece overshoots its cell before it bounces, as a multiple of its fall speed.</summary>
    public float BoundRate = 0.6f;

    /// <summary>Duration of the bounce, in seconds.</summary>
    public float BoundTime = 0.25f;

    public float TargetPosY;

    bool isBouncing;

    /// <summary>Distance that the piece falls in one step of 1/60 second.</summary>
    float fallSpeed;

    float bounceTime;

    /// <summary>Whether the piece is falling or bouncing.</summary>
    public bool FallExec { get; private set; }

    /// <summary>Whether the piece landed in this frame.</summary>
    public bool IsLanding { get; private set; }

    public void SetTargetY(float y) => TargetPosY = y;

    /// <summary>Starts the fall. Returns false if the piece isn't above its target.</summary>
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

    public void Stop() => FallExec = false;

    /// <summary>Called once per frame while the piece is falling.</summary>
    public void UpdateSub()
    {
        IsLanding = false;

        if (isBouncing)
        {
            bool hasSettled = MoveBackUp();
            if (hasSettled)
                isBouncing = FallExec = false;
            return;
        }

        IsLanding = MoveDown();
        if (IsLanding)
        {
            isBouncing = true;
            bounceTime = 0;
        }
    }

    /// <summary>Moves the piece down. Returns whether it has landed.</summary>
    bool MoveDown()
    {
        float y = Self.Position.Y;
        bool hasLanded = false;

        // Split the frame into steps, so that the speed doesn't depend on the frame rate.
        for (float remaining = Clock.Delta; remaining > kx_ManageFps.TimeTolerance && !hasLanded; remaining -= StepTime)
        {
            fallSpeed += Math.Min(remaining, StepTime) * AccelSpeed * AccelRate;
            y -= fallSpeed;

            float overshoot = fallSpeed * BoundRate;
            float lowestY = TargetPosY - overshoot;
            hasLanded = y < lowestY;
            if (hasLanded)
                y = lowestY;
        }

        SetY(y);
        return hasLanded;
    }

    /// <summary>Moves the piece back up to its cell. Returns whether it has arrived.</summary>
    bool MoveBackUp()
    {
        bounceTime += Clock.Delta;
        float y = Self.Position.Y;
        float remainingDistance = TargetPosY - y;

        // Every frame, the piece covers a larger fraction of the remaining distance. At the end, it covers all of it.
        float progress = bounceTime / BoundTime;
        float newY = progress >= 1 ? TargetPosY : y + progress * remainingDistance;

        SetY(Math.Min(newY, TargetPosY));
        return newY >= TargetPosY;
    }

    void SetY(float y) => Self.Position = Self.Position with { Y = y };
}
