using System.Collections;
using System.Numerics;

namespace Velmira;

/// <summary>Transition in which a curtain moves across the screen while the panels behind it change.</summary>
public class CommonSceneChangeFade : Component
{
    static readonly Vector3 OffscreenPosition = new(900, 0, 0);

    static CommonSceneChangeFade? _Instance;

    public SceneObject Curtain;

    /// <summary>
    /// Blocks touches until the curtain covers the screen. Otherwise, a late tap could open a dialog on the old panel,
    /// which would still be open when the player returns to that panel.
    /// </summary>
    public SceneObject Guard;

    float InTime = 1;
    float StopTime = 1;
    float OutTime = 1;
    Action? m_center_stop_callback;

    public static CommonSceneChangeFade Instance =>
        SharedObject.Get(ref _Instance, static fade => fade.Curtain.SetActive(false));

    public bool IsMove { get; private set; }

    /// <summary>Whether the curtain covers the whole screen.</summary>
    public bool IsCenterStop { get; private set; }

    /// <param name="center_stop_callback">Called once, when the curtain covers the screen.</param>
    public void StartMove(float in_time, float stop_time, float out_time, Action? center_stop_callback)
    {
        InTime = in_time;
        StopTime = stop_time;
        OutTime = out_time;
        m_center_stop_callback = center_stop_callback;
        StopRoutines();
        StartRoutine(PlayTransition());
    }

    IEnumerator PlayTransition()
    {
        Curtain.SetActive(true);
        Guard.SetActive(true);
        IsMove = true;
        IsCenterStop = false;

        Slide(-OffscreenPosition, Vector3.Zero, InTime);
        yield return Wait.Seconds(InTime);

        Guard.SetActive(false);
        IsCenterStop = true;
        Once.Run(ref m_center_stop_callback);
        yield return Wait.Seconds(StopTime);

        IsCenterStop = false;
        Slide(Vector3.Zero, OffscreenPosition, OutTime);
        yield return Wait.Seconds(OutTime);

        Curtain.SetActive(false);
        IsMove = false;
    }

    void Slide(Vector3 from, Vector3 to, float seconds)
    {
        var tween = Curtain.Get<TweenPosition>();
        tween.From = from;
        tween.To = to;
        tween.Duration = seconds;
        tween.Restart();
    }
}
