namespace Velmira;

/// <summary>Draws the screen fade on a sprite slightly larger than the screen.</summary>
public class kx_UiFade : Component
{
    const int Margin = 64;

    public Sprite m_sprite;

    protected override void OnCreate()
    {
        if (m_sprite == null)
            m_sprite = Get<Sprite>();
        m_sprite.Width = Screen.Width + Margin;
        m_sprite.Height = Screen.Height + Margin;
        kx_uo.GetFade().SetFuncDrawSprite(DrawSprite);
    }

    public void DrawSprite(Color col)
    {
        m_sprite.Color = col;
        m_sprite.Enabled = col.A > 0;
    }

    public void ChangeDepth(int depth) => m_sprite.Depth = depth;
}
