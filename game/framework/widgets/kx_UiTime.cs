using kxpackage;

namespace Velmira;

/// <summary>
/// Displays the date and time on a label. Uses the game's clock until <see cref="DateTimeNist"/> has received the time.
/// </summary>
public class kx_UiTime : Component
{
    /// <summary>Number of frames of 1/60 second between updates.</summary>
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
        var time = DateTimeNist.IsReceived ? DateTimeNist.Now : DateTimeHelper.JstNow();
        if (m_label != null)
            m_label.Text = time.ToString();
    }
}
