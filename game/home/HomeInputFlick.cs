using System.Numerics;

namespace Velmira;

/// <summary>Recognises flicks, by which the player goes from idol to idol.</summary>
public class HomeInputFlick : Component
{
    public enum DirT
    {
        Left,
        Right,
        Up,
        Down,
    }

    /// <summary>Pixels that a flick must exceed.</summary>
    public float ReactionDist = 100;

    /// <summary>Seconds that it must exceed.</summary>
    public float ReactionTime = 0.1f;

    HomeData Data;
    bool Exec;
    bool TouchStart;
    Vector2 TouchStartPos;
    float TouchTime;
    bool FlickOk;
    DirT FlickDir;

    /// <summary>On for a team of two or three only. A touch that has begun is forgotten.</summary>
    public void SetEnable(bool enable)
    {
        Exec = enable && Data.IsCharaDeckOk && Data.CharaDeckMemberCnt >= 2;
        TouchStart = FlickOk = false;
    }

    /// <summary>Each flick is told once.</summary>
    public bool IsFlick()
    {
        bool flicked = Exec && FlickOk;
        FlickOk &= !Exec;
        return flicked;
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
        else if (TouchStart && touch.Phase is TouchPhase.Moved or TouchPhase.Stationary)
        {
            TouchTime += Clock.Delta;
        }
        else if (TouchStart)
        {
            TouchStart = false;
            if (touch.Phase == TouchPhase.Ended)
                DetectFlick(touch.Position - TouchStartPos);
        }
    }

    void DetectFlick(Vector2 offset)
    {
        if (TouchTime <= ReactionTime || offset.Length() <= ReactionDist)
            return;
        FlickOk = true;
        // At 45 degrees a flick still goes sideways.
        if (Math.Abs(offset.Y) > Math.Abs(offset.X))
            FlickDir = offset.Y > 0 ? DirT.Up : DirT.Down;
        else
            FlickDir = offset.X >= 0 ? DirT.Right : DirT.Left;
    }
}
