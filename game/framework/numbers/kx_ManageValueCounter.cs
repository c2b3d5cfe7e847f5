namespace Velmira;

/// <summary>A number that counts up or down on a label. Can play a sound every few frames.</summary>
public class kx_ManageValueCounter : kx_ManageValue
{
    public delegate void FuncDrawLabel(string text);

    public enum DispType
    {
        NORMAL,
        COMMA,
        ZERO_FILL,
        PERIOD,
    }

    public string LabelHead = "", LabelTail = "";
    public DispType m_type;

    /// <summary>
    /// Number of digits for <see cref="DispType.ZERO_FILL"/>, or of decimal places for <see cref="DispType.PERIOD"/>.
    /// </summary>
    public int DigitNum = 8;

    FuncDrawLabel? DrawLabel;
    int m_se_index = -1, m_se_frame, m_se_count;

    protected override void OnStart() => Draw();

    protected override void OnFrame()
    {
        if (m_delay_frame > 0 || !IsBusy())
            return;

        MoveValue();
        Draw();
        if (m_se_index >= 0)
            UpdateSound();
    }

    public void SetCallDrawLabel(FuncDrawLabel func) => DrawLabel = func;

    /// <summary>Sets and shows the value without an animation.</summary>
    public virtual void Setup(int val)
    {
        m_val = m_aim = val;
        Draw();
    }

    public override void SetValue(int val, int speed)
    {
        base.SetValue(val, speed);
        if (speed < 0)
            Draw();
    }

    public void SetPlaySe(string name, int frame)
    {
        var sound = kx_uo.GetSound();
        SetPlaySe(sound == null ? -1 : sound.GetSeIndex(name), frame);
    }

    /// <param name="index">Index in the sound effect table. Negative for no sound.</param>
    /// <param name="frame">Number of frames between sounds.</param>
    public void SetPlaySe(int index, int frame)
    {
        m_se_index = index;
        m_se_frame = frame;
        m_se_count = 0;
    }

    /// <summary>Delays the animation. Ignored if a delay is already in progress.</summary>
    public void SetDelayFrame(float delay)
    {
        if (m_delay_frame == 0)
            m_delay_frame = delay;
    }

    /// <summary>Formats 1234567 as 1,234,567.</summary>
    public static string GetNumberComma(int val) => val.ToString("#,0");

    /// <summary>Formats 5 with three digits as 005.</summary>
    public static string GetNumberZeroFill(int val, int digit) => val.ToString($"D{Math.Max(digit, 0)}");

    /// <summary>Inserts a decimal point. With two decimal places, 12345 becomes 123.45.</summary>
    public static string GetNumberPeriod(int val, int digit)
    {
        string text = GetNumberZeroFill(val, digit + 1);
        return text.Insert(text.Length - digit, ".");
    }

    protected virtual void MoveValue() => m_val = GetValueAfterStep(max: m_val);

    void UpdateSound()
    {
        m_se_count++;
        if (m_se_count < m_se_frame)
            return;
        m_se_count = 0;
        kx_uo.GetSound().PlaySe(m_se_index);
    }

    void Draw() => DrawLabel?.Invoke(LabelHead + FormatValue() + LabelTail);

    string FormatValue() => m_type switch
    {
        DispType.COMMA => GetNumberComma(m_val),
        DispType.ZERO_FILL => GetNumberZeroFill(m_val, DigitNum),
        DispType.PERIOD => GetNumberPeriod(m_val, DigitNum),
        _ => m_val.ToString(),
    };
}
