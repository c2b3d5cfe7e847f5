namespace Velmira;

/// <summary>Fades the screen to and from a solid color. Durations are in frames of 1/60 second.</summary>
public class kx_SystemFade : Component
{
    public delegate void FuncDrawSprite(Color col);

    /// <summary>Tolerance for rounding errors at the end of a fade.</summary>
    const float AlphaTolerance = 1e-5f;

    /// <summary>Minimum change in alpha per frame. Without it, very long fades would never end.</summary>
    const float MinAlphaStep = 1e-5f;

    /// <summary>Whether to draw without a sprite, for developer scenes that have none.</summary>
    public bool USE_GUI;

    public int FadeFrameDefault = 30;
    public Color FadeColorDefault = new(0, 0, 0, 1);

    FuncDrawSprite? DrawSprite;

    /// <summary>The displayed color, the color at the end of the fade, and the color that the fade has reached.</summary>
    Color m_color, m_color_aim, m_color_mid;

    /// <summary>Change in alpha per 1/60 second. 0 if there is no fade.</summary>
    float m_alpha_add;

    protected override void OnCreate()
    {
        if (USE_GUI)
            Self.Keep();
    }

    protected override void OnStart() => SetScreenColor(m_color);

    protected override void OnFrame()
    {
        if (m_alpha_add == 0)
            return;

        float alpha = m_color_mid.A + m_alpha_add * kx_uo.GetUpdateFrame();
        bool isRising = m_alpha_add > 0;
        bool hasArrived = isRising ? alpha > m_color_aim.A - AlphaTolerance : alpha < m_color_aim.A + AlphaTolerance;
        if (hasArrived)
        {
            m_color_mid = m_color_aim;
            m_alpha_add = 0;
        }
        else
        {
            m_color_mid = m_color_mid with { A = alpha };
        }

        SetScreenColor(m_color_mid);
    }

    protected override void OnLateFrame()
    {
        if (USE_GUI && IsDraw())
            DeveloperGui.Fill(new Rect(0, 0, Screen.Width, Screen.Height), m_color);
    }

    /// <summary>
    /// Fades to the alpha of the given color. The red, green and blue components change immediately. If the screen
    /// already has that alpha, keeps the current color and only stops the current fade. With 0 frames, the fade ends in
    /// the next frame.
    /// </summary>
    public void Fade(Color aim, int frame)
    {
        if (aim.A == m_color.A)
        {
            m_alpha_add = 0;
            return;
        }

        m_color_aim = aim;
        m_color_mid = aim with { A = m_color.A };

        m_alpha_add = (aim.A - m_color.A) / frame;
        if (Math.Abs(m_alpha_add) < MinAlphaStep)
            m_alpha_add = MathF.CopySign(MinAlphaStep, m_alpha_add);
    }

    /// <summary>Fades to the given alpha, using the color of the previous fade.</summary>
    public void Fade(float alpha, int frame) => Fade(m_color_aim with { A = alpha }, frame);

    public void Fade() => Fade(FadeFrameDefault);

    /// <summary>Fades out, or fades in if the screen is fully covered.</summary>
    public void Fade(int frame)
    {
        bool isCovered = m_color.A >= 1;
        Fade(isCovered ? 0f : 1f, frame);
    }

    public void FadeIn() => FadeIn(FadeFrameDefault);

    /// <summary>Fades in unless the screen is already fully visible.</summary>
    public void FadeIn(int frame)
    {
        if (IsDraw())
            Fade(0f, frame);
    }

    public void FadeOut() => FadeOut(FadeFrameDefault);

    /// <summary>Fades out if the screen is fully visible.</summary>
    public void FadeOut(int frame)
    {
        if (m_color.A == 0)
            Fade(1f, frame);
    }

    public bool IsFadingOut() => m_alpha_add > 0;

    public bool IsBusy() => m_alpha_add != 0;

    public bool IsDraw() => m_color.A > 0;

    /// <summary>Changes the color without a fade.</summary>
    public void SetScreenColor(Color col)
    {
        m_color = col;
        if (!USE_GUI)
            DrawSprite?.Invoke(col);
    }

    public void SetFuncDrawSprite(FuncDrawSprite func) => DrawSprite = func;
}
