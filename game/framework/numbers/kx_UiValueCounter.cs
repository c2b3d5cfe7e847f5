namespace Velmira;

/// <summary>Displays the value of this object's counter as text.</summary>
public class kx_UiValueCounter : Component
{
    Label m_label;

    protected override void OnCreate()
    {
        m_label = Get<Label>();
        Get<kx_ManageValueCounter>().SetCallDrawLabel(DrawLabel);
    }

    public void DrawLabel(string text) => m_label.Text = text;
}
