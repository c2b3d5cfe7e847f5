using System.Numerics;

namespace Velmira;

/// <summary>
/// Moves a sprite to a target position. It leaves copies of another sprite behind, which move a little further and
/// disappear. Both sprites need a <see cref="kx_MoveAttenuation"/> and can have a <see cref="TweenScale"/>.
/// </summary>
public abstract class kx_UiSpriteTrail : Component
{
    /// <summary>Duration of the movement, in seconds.</summary>
    public float MoveSec = 1;

    /// <summary>Seconds between copies.</summary>
    public float PutSec = 0.15f;

    /// <summary>Seconds until a copy disappears.</summary>
    public float LifeSec = 0.2f;

    /// <summary>Maximum number of visible copies.</summary>
    public int PutMax = 5;

    /// <summary>Whether copies have the color of the moving sprite.</summary>
    public bool SameMainColor = true;

    public Color mainColor = new(1, 1, 1);

    readonly List<kx_MoveAttenuation> copies = [];
    Vector2 m_aim;
    Action? m_end_callback;
    bool m_play;

    /// <summary>Seconds since the last copy was placed.</summary>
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

    /// <summary>Starts the movement. Does nothing if the sprite is already moving.</summary>
    public void Play(Vector2 pos, Vector2 aim, float sec)
    {
        if (m_play)
            return;

        m_play = true;
        m_aim = aim;
        m_put_sec = 0;
        Launch(Main.Get<kx_MoveAttenuation>(), pos, aim, sec, useMainColor: true);
    }

    public bool IsPlay() => m_play;

    /// <summary>Sets the color of new copies. The moving sprite changes its color the next time it starts.</summary>
    public void SetColor(Color col) => mainColor = col;

    /// <summary>Sets a callback that runs once, when the sprite arrives.</summary>
    /// <param name="call_before">Whether to call the previous callback now instead of discarding it.</param>
    public void SetEndCallback(Action callback, bool call_before)
    {
        if (call_before)
            m_end_callback?.Invoke();
        m_end_callback = callback;
    }

    /// <summary>Shows the sprite and restarts its scale animation.</summary>
    public static void ActiveSprite(Sprite sprite)
    {
        sprite.Self.SetActive(true);
        sprite.Enabled = true;
        var tween = sprite.Get<TweenScale>();
        if (tween != null)
            tween.Restart();
    }

    /// <summary>Ends the trail if the sprite has arrived, and hides expired copies.</summary>
    protected void HandleArrivals()
    {
        if (m_play && !Main.Get<kx_MoveAttenuation>().IsPlay())
        {
            HideMainSprite();
            Once.Run(ref m_end_callback);
        }

        foreach (var copy in copies)
        {
            if (copy.Self.Active && !copy.IsPlay())
                copy.Self.SetActive(false);
        }
    }

    /// <summary>Leaves a copy behind if one is available. The copy moves a little further toward the target.</summary>
    protected void PlaceCopy()
    {
        var copy = copies.Find(static copy => !copy.Self.Active);
        if (copy == null)
            return;

        var from = new Vector2(Main.Position.X, Main.Position.Y);
        var drift = (m_aim - from) * (PutSec / MoveSec);
        Launch(copy, from, from + drift, LifeSec, SameMainColor);
    }

    protected void HideMainSprite()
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
