using System.Numerics;

namespace Velmira;

/// <summary>Detects the flicks that switch between idols.</summary>
public class HomeInputFlick : Component
{
    public enum DirT
    {
        Left,
        Right,
        Up,
        Down,
    }

    /// <summary>Minimum length of a flick, in pixels.</summary>
    public float ReactionDist = 100;

    /// <summary>Minimum duration of a flick, in seconds.</summary>
    public float ReactionTime = 0.1f;

    HomeData Data;
    bool Exec;
    bool TouchStart;
    Vector2 TouchStartPos;
    float TouchTime;
    bool FlickOk;
    DirT FlickDir;

    /// <summary>Enables or disables flicks. They stay disabled if the team has only one idol.</summary>
    public void SetEnable(bool enable)
    {
        Exec = enable && Data.IsCharaDeckOk && Data.CharaDeckMemberCnt >= 2;
        TouchStart = FlickOk = false;
    }

    /// <summary>Returns true once after each flick.</summary>
    public bool IsFlick()
    {
        if (!Exec || !FlickOk)
            return false;
        FlickOk = false;
        return true;
    }

    public DirT GetFlickDir() => FlickDir;

    public Vector2 GetFlickStartPos() => TouchStartPos;

    protected override void OnCreate() => Data = Get<HomeData>();

    protected override void OnFrame()
    {
        if (!Exec || Input.Touches.Length == 0)
            return;

        var touch = Input.Touches[0];
        if (touch.Phase == TouchPhase.Began)
        {
            TouchStart = true;
            TouchTime = 0;
            TouchStartPos = touch.Position;
        }
        else if (TouchStart)
        {
            ContinueTouch(touch);
        }
    }

    void ContinueTouch(Touch touch)
    {
        switch (touch.Phase)
        {
            case TouchPhase.Moved or TouchPhase.Stationary:
                TouchTime += Clock.Delta;
                break;
            case TouchPhase.Ended:
                TouchStart = false;
                DetectFlick(touch.Position - TouchStartPos);
                break;
            case TouchPhase.Canceled:
                TouchStart = false;
                break;
        }
    }

    void DetectFlick(Vector2 offset)
    {
        // A very short touch is a tap, even if it moves far.
        bool isTap = TouchTime <= ReactionTime;
        if (isTap || offset.Length() <= ReactionDist)
            return;

        FlickOk = true;
        // Exactly diagonal flicks count as horizontal.
        if (Math.Abs(offset.Y) > Math.Abs(offset.X))
            FlickDir = offset.Y > 0 ? DirT.Up : DirT.Down;
        else
            FlickDir = offset.X >= 0 ? DirT.Right : DirT.Left;
    }
}
