using System.Numerics;

namespace Velmira;

/// <summary>Slides the viewport of this object's camera across the screen.</summary>
public class kx_CameraViewAnime : Component
{
    /// <summary>Target position of the viewport's lower left corner, as fractions of the screen size.</summary>
    public Vector2 AimViewPos;

    /// <summary>Speed in fractions of the screen per 1/60 second. 0 disables the movement.</summary>
    public float MoveSpeed;

    public bool PlayDefault;

    UiCamera camera;
    Rect m_default_view;
    bool m_play_move;

    protected override void OnCreate()
    {
        camera = Get<UiCamera>();
        m_default_view = camera.View;
    }

    protected override void OnStart()
    {
        if (PlayDefault)
            Play();
    }

    protected override void OnFixedStep()
    {
        if (m_play_move)
            m_play_move = !MoveView();
    }

    public void Play() => Play(m_default_view);

    public void Play(Rect start_view)
    {
        camera.View = start_view;
        m_play_move = MoveSpeed != 0;
    }

    public void Stop() => m_play_move = false;

    public void Reset() => camera.View = m_default_view;

    public bool IsBusy() => m_play_move;

    public Rect GetDefaultView() => m_default_view;

    /// <summary>Moves the viewport by one step. Returns true if it has arrived, or if the speed is 0.</summary>
    public bool MoveView()
    {
        var view = camera.View;
        float x = view.X, y = view.Y;
        float speed = MoveSpeed * kx_ManageFps.GetPassedFrame();
        kx_u.ApproachValue(ref x, AimViewPos.X, speed);
        kx_u.ApproachValue(ref y, AimViewPos.Y, speed);
        camera.View = view with { X = x, Y = y };

        bool hasArrived = x == AimViewPos.X && y == AimViewPos.Y;
        return hasArrived || MoveSpeed == 0;
    }
}
