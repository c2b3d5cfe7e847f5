namespace Velmira;

/// <summary>
/// A gauge that fills over time and crops the sprite on the same object. Its value can't be lowered, only reset to 0. A
/// reset takes effect immediately.
/// </summary>
public class kx_ManageValueGaugeNoFixed : Component
{
    public enum ScaleTypeT
    {
        SCALE_X,
        SCALE_Y,
    }

    public ScaleTypeT ScaleType;

    /// <summary>Duration of a change, in seconds.</summary>
    public float MoveTime { get; set => field = Math.Max(value, Clock.FrameLength); } = 1;

    /// <summary>Delay before each change, in seconds.</summary>
    public float DelayTime;

    Action<SceneObject>? max_callback;
    int ValInt, ValAim, ValMax;
    float nowVal, nowSpeed, delayTime;

    protected override void OnFrame()
    {
        if (delayTime > 0)
            delayTime -= Clock.Delta;
        if (delayTime > kx_ManageFps.TimeTolerance || ValInt >= ValAim)
            return;

        nowVal = kx_u.Clamp(nowVal + nowSpeed * Clock.Delta, 0, ValAim);
        ValInt = (int)nowVal;
        if (ValInt >= ValMax)
            max_callback?.Invoke(Self);
        Draw();
    }

    /// <summary>Sets the callback that runs whenever the gauge fills up.</summary>
    public void SetMaxCallback(Action<SceneObject> callback) => max_callback = callback;

    /// <summary>Sets and shows the value without an animation.</summary>
    public void Setup(int max, int val)
    {
        ValMax = max;
        nowVal = ValInt = ValAim = kx_u.Clampi(val, 0, max);
        delayTime = 0;
        Draw();
    }

    public void SetValue(int val)
    {
        if (val == ValAim)
            return;

        bool isReset = val == 0;
        if (isReset)
        {
            Setup(ValMax, val: 0);
            return;
        }

        ValAim = kx_u.Clampi(val, 0, ValMax);
        nowSpeed = (ValAim - nowVal) / MoveTime;
        delayTime = DelayTime;
    }

    /// <summary>The filled fraction. 0 if there is no maximum.</summary>
    public float GetRate() => ValMax < 1 ? 0 : kx_u.Clamp(nowVal / ValMax, 0, 1);

    void Draw()
    {
        var gaugeSpr = Get<Sprite>();
        gaugeSpr.Enabled = GetRate() > 0;
        if (gaugeSpr.Enabled)
            kx_UiControl.SetGauge(gaugeSpr, GetRate(), ScaleType == ScaleTypeT.SCALE_X);
    }
}
