namespace Velmira;

/// <summary>Displays the frame rate measured by the <see cref="kx_ManageFps"/> on the same object.</summary>
public class kx_UiFps : Component
{
    Label m_label;
    bool m_draw = true;

    protected override void OnCreate()
    {
        m_label = Get<Label>();
        Get<kx_ManageFps>().SetFuncDrawLabel(DrawLabel);
    }

    public void DrawLabel(string text)
    {
        if (m_draw)
            m_label.Text = text;
    }

    public void SetDrawFlag(bool enable)
    {
        if (!enable)
            m_label.Text = " ";
        m_label.Enabled = m_draw = enable;
    }
}
