namespace Velmira;

/// <summary>A number that counts up or down on a label, if wished with a sound every few steps.</summary>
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

    /// <summary>Digits of <see cref="DispType.ZERO_FILL"/>, decimal places of <see cref="DispType.PERIOD"/>.</summary>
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
        if (m_se_index >= 0 && ++m_se_count >= m_se_frame)
        {
            m_se_count = 0;
            kx_uo.GetSound().PlaySe(m_se_index);
        }
    }

    public void SetCallDrawLabel(FuncDrawLabel func) => DrawLabel = func;

    /// <summary>Shows the number at once.</summary>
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

    /// <param name="index">Row of the effect table; below 0 is silent.</param>
    /// <param name="frame">Steps from one sound to the next.</param>
    public void SetPlaySe(int index, int frame)
    {
        m_se_index = index;
        m_se_frame = frame;
        m_se_count = 0;
    }

    /// <summary>Waits before counting; ignored while it waits already.</summary>
    public void SetDelayFrame(float delay)
    {
        if (m_delay_frame == 0)
            m_delay_frame = delay;
    }

    /// <summary>1234567 as 1,234,567.</summary>
    public static string GetNumberComma(int val) => val.ToString("#,0");

    /// <summary>5 with three digits as 005.</summary>
    public static string GetNumberZeroFill(int val, int digit) => val.ToString($"D{Math.Max(digit, 0)}");

    /// <summary>12345 with two places as 123.45.</summary>
    public static string GetNumberPeriod(int val, int digit)
    {
        string text = GetNumberZeroFill(val, digit + 1);
        return text.Insert(text.Length - digit, ".");
    }

    protected virtual void MoveValue() => m_val = Approach(m_val);

    void Draw() => DrawLabel?.Invoke(LabelHead + FormatValue() + LabelTail);

    string FormatValue() => m_type switch
    {
        DispType.COMMA => GetNumberComma(m_val),
        DispType.ZERO_FILL => GetNumberZeroFill(m_val, DigitNum),
        DispType.PERIOD => GetNumberPeriod(m_val, DigitNum),
        _ => m_val.ToString(),
    };
}
