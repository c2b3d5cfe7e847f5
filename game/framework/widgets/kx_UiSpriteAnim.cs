namespace Velmira;

/// <summary>A flip-book of named pictures that runs by seconds.</summary>
public class kx_UiSpriteAnim : Component
{
    public Sprite Sprite;
    public string[] SpriteList = [];

    /// <summary>Seconds for one picture.</summary>
    public float AnimTime = 0.1f;

    /// <summary>Gives the sprite the size of each picture.</summary>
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
        for (; m_timer >= AnimTime - kx_ManageFps.TimeTolerance; m_timer -= AnimTime)
        {
            if (++next < SpriteList.Length)
                continue;
            if (!LoopFlag)
            {
                Stop();
                return;
            }
            next = 0;
        }
        if (next != m_current)
            SetSprite(next);
    }

    /// <summary>From the first picture.</summary>
    public void Play()
    {
        if (Sprite == null)
            return;
        Enabled = Sprite.Enabled = m_play = true;
        m_timer = 0;
        SetSprite(0);
    }

    /// <summary>Hides the picture.</summary>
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
