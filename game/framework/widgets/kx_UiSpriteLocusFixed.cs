using System.Numerics;

namespace Velmira;

/// <summary>A trail that can start by itself and counts in fixed steps.</summary>
public class kx_UiSpriteLocusFixed : kx_UiSpriteTrail
{
    /// <summary>The sprite that flies.</summary>
    public Sprite Sprite;

    /// <summary>The sprite whose copies stay behind.</summary>
    public Sprite SpriteLocus;

    /// <summary>Where <see cref="Play()"/> leads.</summary>
    public Vector2 MovePos;

    public bool PlayDefault = true;

    public Color Color => mainColor;

    protected override SceneObject Main => Sprite.Self;

    protected override SceneObject CopyTemplate => SpriteLocus.Self;

    protected override void OnCreate()
    {
        mainColor = Sprite.Color;
        base.OnCreate();
    }

    protected override void OnStart()
    {
        if (PlayDefault)
            Play();
    }

    protected override void OnFixedStep()
    {
        if (!IsPlay())
            return;
        m_put_sec += Clock.FixedDelta;
        if (m_put_sec < PutSec - kx_ManageFps.TimeTolerance)
            return;
        PutCopy();
        m_put_sec = 0;
    }

    protected override void OnFrame() => UpdateArrived();

    /// <summary>From where the sprite is.</summary>
    public void Play() => Play(new Vector2(Main.Position.X, Main.Position.Y), MovePos);

    /// <summary>Hides everything at once; the end action goes on waiting.</summary>
    public void EraseAll()
    {
        HideCopies();
        StopMain();
    }
}
