namespace Velmira;

/// <summary>Hides its object a few seconds after it appears, even during a pause.</summary>
public class kx_UiActiveTimer : Component
{
    public float m_active_sec = 3;

    /// <summary>Time when the object was shown. 0 if the timer isn't running.</summary>
    double m_time;

    protected override void OnFrame()
    {
        if (m_time != 0 && Clock.Real - m_time >= m_active_sec - kx_ManageFps.TimeTolerance)
            SetActive(false);
    }

    public void SetActive(bool active)
    {
        kx_UiControl.SetActiveAll(Self, active);
        m_time = active ? Clock.Real : 0;
    }

    /// <summary>Sets the text of the child "Label".</summary>
    public void SetLabelChild(string text)
    {
        var child = kx_uo.FindChild(Self, "Label", reflexive: false);
        if (child != null)
            child.Get<Label>().Text = text;
    }
}
