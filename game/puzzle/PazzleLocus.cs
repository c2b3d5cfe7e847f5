using System.Numerics;

namespace Velmira;

/// <summary>Trails of light that fly to a position on the screen and trigger a callback there.</summary>
public class PazzleLocus : Component
{
    /// <summary>Targets on the screen. CHARA_C, CHARA_L and CHARA_R are the first, second and third idol.</summary>
    public enum PosType
    {
        TIME, TENSION, CHARA_C, CHARA_L, CHARA_R, CHARA_ALL, COIN, PRESENT_0, PRESENT_1, PRESENT_2, PRESENT_3, VALUE,
    }

    public kx_UiSpriteLocus[] LocusArray = [];

    // Positions and colors of the targets, by PosType.
    public Vector2[] TargetPosArray = [];

    public Color[] TargetColorArray = [];

    /// <summary>The trail that flies to the score.</summary>
    public kx_UiSpriteLocus LocusScore;

    public Vector2 ScorePos;

    /// <summary>
    /// Starts a trail. If all trails are in use or the target is unknown, returns false and never calls the callback.
    /// </summary>
    public bool Play(Vector2 pos, PosType type, Action? callback)
    {
        int target = (int)type;
        if (target >= TargetPosArray.Length)
            return false;
        var color = target < TargetColorArray.Length ? TargetColorArray[target] : new Color(1, 1, 1);
        return Play(pos, TargetPosArray[target], color, callback);
    }

    public bool Play(Vector2 pos, Vector2 aim, Color col, Action? callback)
    {
        var trail = FindIdle();
        if (trail == null)
            return false;

        trail.SetColor(col);
        Launch(trail, pos, aim, callback);
        return true;
    }

    public bool Play(Vector2 pos, Vector2 aim, Action? callback)
    {
        var trail = FindIdle();
        if (trail == null)
            return false;
        Launch(trail, pos, aim, callback);
        return true;
    }

    /// <summary>Starts the score trail. If the last one is still flying, its callback is called immediately.</summary>
    public void PlayScore(Vector2 pos, Action callback)
    {
        LocusScore.SetEndCallback(callback, call_before: true);
        LocusScore.Play(pos, ScorePos);
    }

    public bool IsPlay() => Array.Exists(LocusArray, static trail => trail.IsPlay());

    public bool IsPlayScore() => LocusScore.IsPlay();

    static void Launch(kx_UiSpriteLocus trail, Vector2 pos, Vector2 aim, Action? callback)
    {
        trail.SetEndCallback(callback!, call_before: false);
        trail.Play(pos, aim);
    }

    kx_UiSpriteLocus? FindIdle()
    {
        foreach (var trail in LocusArray)
        {
            if (!trail.IsPlay())
                return trail;
        }

        return null;
    }
}
