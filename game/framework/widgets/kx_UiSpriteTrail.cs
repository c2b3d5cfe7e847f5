using System.Numerics;

namespace Velmira;

/// <summary>
/// A sprite that flies to an aim and leaves copies of another one behind, which drift a little further and vanish.
/// Both carry a <see cref="kx_MoveAttenuation"/> and, if wished, a <see cref="TweenScale"/>. The copies are made once.
/// </summary>
public abstract class kx_UiSpriteTrail : Component
{
    /// <summary>Seconds from start to aim.</summary>
    public float MoveSec = 1;

    /// <summary>Seconds from one copy to the next.</summary>
    public float PutSec = 0.15f;

    /// <summary>Seconds that a copy is seen.</summary>
    public float LifeSec = 0.2f;

    /// <summary>Copies that can be seen at once.</summary>
    public int PutMax = 5;

    /// <summary>Copies have the colour of the sprite that flies.</summary>
    public bool SameMainColor = true;

    public Color mainColor = new(1, 1, 1);

    readonly List<kx_MoveAttenuation> copies = [];
    Vector2 m_aim;
    Action? m_end_callback;
    bool m_play;

    /// <summary>Seconds since the last copy.</summary>
    protected float m_put_sec;

    protected abstract SceneObject Main { get; }

    protected abstract SceneObject CopyTemplate { get; }

    protected override void OnCreate()
    {
        Main.SetActive(false);
        for (int i = 0; i < PutMax; i++)
        {
            var copy = CopyTemplate.Clone();
            copy.Name = "locus_" + i;
            copy.SetParent(Self);
            copy.SetActive(false);
            copies.Add(copy.Get<kx_MoveAttenuation>());
        }
    }

    public void Play(Vector2 pos, Vector2 aim) => Play(pos, aim, MoveSec);

    /// <summary>Ignored while the trail is on its way.</summary>
    public void Play(Vector2 pos, Vector2 aim, float sec)
    {
        if (m_play)
            return;
        m_play = true;
        m_aim = aim;
        m_put_sec = 0;
        Launch(Main.Get<kx_MoveAttenuation>(), pos, aim, sec, true);
    }

    public bool IsPlay() => m_play;

    /// <summary>Counts from the next start on.</summary>
    public void SetColor(Color col) => mainColor = col;

    /// <summary>Runs once, when the sprite arrives.</summary>
    /// <param name="call_before">An action that still waits runs now instead of being forgotten.</param>
    public void SetEndCallback(Action callback, bool call_before)
    {
        if (call_before)
            m_end_callback?.Invoke();
        m_end_callback = callback;
    }

    /// <summary>Shows the sprite and starts its scale tween.</summary>
    public static void ActiveSprite(Sprite sprite)
    {
        sprite.Self.SetActive(true);
        sprite.Enabled = true;
        var tween = sprite.Get<TweenScale>();
        if (tween == null)
            return;
        tween.Restart();
    }

    /// <summary>Ends the trail when the sprite has arrived, and hides the copies whose time is over.</summary>
    protected void UpdateArrived()
    {
        if (m_play && !Main.Get<kx_MoveAttenuation>().IsPlay())
        {
            StopMain();
            Once.Run(ref m_end_callback);
        }
        foreach (var copy in copies)
        {
            if (copy.Self.Active && !copy.IsPlay())
                copy.Self.SetActive(false);
        }
    }

    /// <summary>Leaves a copy behind, if one is free. It drifts as far as the sprite flies until the next one.</summary>
    protected void PutCopy()
    {
        var copy = copies.Find(static copy => !copy.Self.Active);
        if (copy == null)
            return;
        var from = new Vector2(Main.Position.X, Main.Position.Y);
        Launch(copy, from, from + (m_aim - from) * (PutSec / MoveSec), LifeSec, SameMainColor);
    }

    protected void StopMain()
    {
        m_play = false;
        Main.SetActive(false);
    }

    protected void HideCopies()
    {
        foreach (var copy in copies)
            copy.Self.SetActive(false);
    }

    void Launch(kx_MoveAttenuation mover, Vector2 from, Vector2 to, float sec, bool useMainColor)
    {
        var sprite = mover.Get<Sprite>();
        mover.Self.Position = new Vector3(from, 0);
        if (useMainColor)
            sprite.Color = mainColor;
        ActiveSprite(sprite);
        mover.Play(to, (int)(sec * 60));
    }
}
