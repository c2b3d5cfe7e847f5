namespace Velmira;

/// <summary>Plays an animation from a list of sprite names. Times are in seconds.</summary>
public class kx_UiSpriteAnim : Component
{
    public Sprite Sprite;
    public string[] SpriteList = [];

    /// <summary>Duration of one image, in seconds.</summary>
    public float AnimTime = 0.1f;

    /// <summary>Whether to resize the sprite to the size of each image.</summary>
    public bool PixelSnap = true;

    public bool LoopFlag = true;

    float m_timer;
    int m_current;
    bool m_play;

    protected override void OnStart() => Play();

    protected override void OnFrame()
    {
        if (!m_play || AnimTime <= 0)
            return;

        m_timer += Clock.Delta;
        int next = m_current;
        while (m_timer >= AnimTime - kx_ManageFps.TimeTolerance)
        {
            m_timer -= AnimTime;
            next++;
            bool isPastEnd = next >= SpriteList.Length;
            if (isPastEnd && !LoopFlag)
            {
                Stop();
                return;
            }

            if (isPastEnd)
                next = 0;
        }

        if (next != m_current)
            SetSprite(next);
    }

    /// <summary>Plays the animation from the beginning.</summary>
    public void Play()
    {
        if (Sprite == null)
            return;
        Enabled = Sprite.Enabled = m_play = true;
        m_timer = 0;
        SetSprite(0);
    }

    /// <summary>Stops the animation and hides the sprite.</summary>
    public void Stop() => Enabled = Sprite.Enabled = m_play = false;

    public void SetSprite(int num)
    {
        if (num < 0 || num >= SpriteList.Length)
            return;

        Sprite.SpriteName = SpriteList[num];
        if (PixelSnap)
            Sprite.MakePixelPerfect();
        m_current = num;
    }

    public bool IsPlay() => m_play;
}
