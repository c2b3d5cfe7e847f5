namespace Velmira;

/// <summary>Lets animation clips change the widgets on the same object and play its sounds.</summary>
public class kx_UiSpriteManage : Component
{
    public AudioClip[] m_se_clip = [];

    /// <summary>Whether to restart the first clip when the animation has ended.</summary>
    public bool m_animation_loop;

    /// <summary>The default sprite for <see cref="ChangeSprite"/>.</summary>
    public string m_sprite = "";

    protected override void OnFrame()
    {
        var player = m_animation_loop ? Get<AnimPlayer>() : null;
        if (player != null && !player.IsPlaying)
            player.Play();
    }

    public void ChangeSprite(string name)
    {
        var sprite = Get<Sprite>();
        if (sprite != null)
            sprite.SpriteName = kx_u.IsSet(name) ? name : m_sprite;
    }

    public void SetSpriteName(string name) => m_sprite = name;

    public void ChangeLabel(string text)
    {
        var label = Get<Label>();
        if (label != null)
            label.Text = text;
    }

    public void PlaySound()
    {
        var source = Get<AudioSource>();
        if (source != null)
            source.Play();
    }

    public void PlaySe(int index)
    {
        var source = Get<AudioSource>();
        if (source == null || index < 0 || index >= m_se_clip.Length)
            return;
        source.Clip = m_se_clip[index];
        source.Play();
    }
}
