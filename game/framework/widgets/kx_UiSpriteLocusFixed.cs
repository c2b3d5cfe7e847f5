using System.Numerics;

namespace Velmira;

/// <summary>A sprite trail that can start automatically and is updated in fixed steps.</summary>
public class kx_UiSpriteLocusFixed : kx_UiSpriteTrail
{
    /// <summary>The moving sprite.</summary>
    public Sprite Sprite;

    /// <summary>Template for the copies that trail behind the moving sprite.</summary>
    public Sprite SpriteLocus;

    /// <summary>Target position for <see cref="Play()"/>.</summary>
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

        PlaceCopy();
        m_put_sec = 0;
    }

    protected override void OnFrame() => HandleArrivals();

    /// <summary>Starts the trail at the sprite's current position.</summary>
    public void Play() => Play(new Vector2(Main.Position.X, Main.Position.Y), MovePos);

    /// <summary>
    /// Hides the sprite and its copies immediately. The end callback isn't called, but stays set for the next time.
    /// </summary>
    public void EraseAll()
    {
        HideCopies();
        HideMainSprite();
    }
}
