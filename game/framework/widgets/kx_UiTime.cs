using kxpackage;

namespace Velmira;

/// <summary>Shows date and time on its label: those of the time page once it was asked, else the game's.</summary>
public class kx_UiTime : Component
{
    /// <summary>Frames of 1/60 second from one look at the clock to the next.</summary>
    public float UpdateFrame = 30;

    Label m_label;
    float m_frame;

    protected override void OnCreate() => m_label = Get<Label>();

    protected override void OnFixedStep()
    {
        m_frame += kx_ManageFps.GetPassedFrame();
        if (m_frame < UpdateFrame)
            return;
        m_frame -= UpdateFrame;
        if (m_label != null)
            m_label.Text = (DateTimeNist.IsReceived ? DateTimeNist.Now : DateTimeHelper.JstNow()).ToString();
    }
}
