using System.Globalization;
using kxpackage;

namespace Velmira;

/// <summary>Shows the game's date and time on its label.</summary>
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
            m_label.Text = DateTimeHelper.JstNow().ToString(CultureInfo.CurrentCulture);
    }
}
