namespace Velmira;

/// <summary>
/// Plays an animation from all images in the sprite's atlas whose names start with a prefix. Times are in frames of
/// 1/60 second.
/// </summary>
public class kx_UiSpriteAnimFixed : Component
{
    /// <summary>Duration of one image, in frames.</summary>
    public float FrameRate = 10;

    public string NamePrefix = "";

    /// <summary>Whether to resize the sprite to the size of each image.</summary>
    public bool PixelSnap = true;

    public bool LoopFlag = true;

    /// <summary>Whether to play each time the object is shown.</summary>
    public bool PlayDefault = true;

    /// <summary>Whether to hide the object after the last image.</summary>
    public bool StopDisable;

    readonly List<string> m_list_sprite = [];
    Sprite m_sprite;
    float m_frame;
    int m_current;
    bool m_play;

    protected override void OnCreate()
    {
        m_sprite = Get<Sprite>();
        if (m_sprite == null || m_sprite.Atlas == null)
            return;

        foreach (var sprite in m_sprite.Atlas.Sprites)
        {
            if (sprite.Name.StartsWith(NamePrefix, StringComparison.Ordinal))
                m_list_sprite.Add(sprite.Name);
        }

        m_list_sprite.Sort(StringComparer.Ordinal);
    }

    protected override void OnEnable()
    {
        if (PlayDefault)
            Play();
    }

    protected override void OnFixedStep()
    {
        if (!m_play)
            return;

        m_frame += kx_ManageFps.GetPassedFrame();
        float framesPerImage = FrameRate;
        if (m_frame < framesPerImage)
            return;

        float maxCarriedOver = framesPerImage / 2;
        m_frame = kx_u.Clamp(m_frame - framesPerImage, 0, maxCarriedOver);

        if (m_current + 1 < m_list_sprite.Count)
            SetSprite(m_current + 1);
        else if (LoopFlag)
            SetSprite(0);
        else
            Stop();
    }

    /// <param name="restart">Whether to play from the beginning.</param>
    public void Play(bool restart = true)
    {
        if (m_sprite == null)
            return;

        m_play = true;
        if (!restart)
            return;

        m_frame = 0;
        SetSprite(0);
    }

    public void Stop()
    {
        m_play = false;
        if (StopDisable)
            Self.SetActive(false);
    }

    public void SetSprite(int num)
    {
        if (num < 0 || num >= m_list_sprite.Count)
            return;

        m_sprite.SpriteName = m_list_sprite[num];
        if (PixelSnap)
            m_sprite.MakePixelPerfect();
        m_current = num;
    }

    public bool IsPlay() => m_play;
}
