namespace Platform;

/// <summary>Shrinks its object while it is pressed.</summary>
public sealed class PressScale : Component
{
    const float PressTime = 0.05f;
    const float ReleaseTime = 0.12f;

    bool pressed;
    float progress;

    /// <summary>Scale while the object is pressed, as a multiple of its normal scale.</summary>
    public float Scale { get; set; } = 0.96f;

    internal void SetPressed(bool isPressed) => pressed = isPressed && IsLive;

    protected override void OnLateFrame()
    {
        float step = Clock.UnscaledDelta / (pressed ? PressTime : -ReleaseTime);
        SetProgress(Math.Clamp(progress + step, 0, 1));
    }

    protected override void OnDisable()
    {
        pressed = false;
        SetProgress(0);
    }

    /// <summary>
    /// Changes the object's scale relative to its current value, because other components may change it, too.
    /// </summary>
    void SetProgress(float newProgress)
    {
        // If a press shrinks the object to nothing, no factor can enlarge it again.
        bool canUndoPress = Scale != 0;
        if (newProgress == progress || !canUndoPress)
            return;

        Self.Scale *= GetScaleFactor(newProgress) / GetScaleFactor(progress);
        progress = newProgress;
    }

    float GetScaleFactor(float pressProgress) => 1 + (Scale - 1) * pressProgress;
}
