using System.Numerics;

namespace Velmira;

/// <summary>Slides the picture of the camera on its object over the screen.</summary>
public class kx_CameraViewAnime : Component
{
    /// <summary>Where the lower left of the picture goes, in fractions of the screen.</summary>
    public Vector2 AimViewPos;

    /// <summary>In 1/60 second; 0 moves nothing.</summary>
    public float MoveSpeed;

    public bool PlayDefault;

    UiCamera m_camera;
    Rect m_default_view;
    bool m_play_move;

    protected override void OnCreate()
    {
        m_camera = Get<UiCamera>();
        m_default_view = m_camera.View;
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
        m_camera.View = start_view;
        m_play_move = MoveSpeed != 0;
    }

    public void Stop() => m_play_move = false;

    public void Reset() => m_camera.View = m_default_view;

    public bool IsBusy() => m_play_move;

    public Rect GetDefaultView() => m_default_view;

    /// <summary>One step; true when it has arrived.</summary>
    public bool MoveView()
    {
        var view = m_camera.View;
        var (x, y) = (view.X, view.Y);
        float speed = MoveSpeed * kx_ManageFps.GetPassedFrame();
        bool arrived = kx_u.ApproachValue(ref x, AimViewPos.X, speed) & kx_u.ApproachValue(ref y, AimViewPos.Y, speed);
        m_camera.View = view with { X = x, Y = y };
        return arrived || MoveSpeed == 0;
    }
}
