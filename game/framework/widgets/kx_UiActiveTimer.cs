namespace Velmira;

/// <summary>Hides its object some seconds after it was shown, also while time stands.</summary>
public class kx_UiActiveTimer : Component
{
    public float m_active_sec = 3;

    /// <summary>When it was shown; 0 while it does not count.</summary>
    double m_time;

    protected override void OnFrame()
    {
        if (m_time == 0 || Clock.Real - m_time < m_active_sec - kx_ManageFps.TimeTolerance)
            return;
        SetActive(false);
    }

    public void SetActive(bool active)
    {
        kx_UiControl.SetActiveAll(Self, active);
        m_time = active ? Clock.Real : 0;
    }

    /// <summary>Writes on the child "Label".</summary>
    public void SetLabelChild(string text)
    {
        var child = kx_uo.FindChild(Self, "Label", false);
        if (child != null)
            child.Get<Label>().Text = text;
    }
}
