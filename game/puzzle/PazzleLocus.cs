using System.Numerics;

namespace Velmira;

/// <summary>Lights that fly from the board to a place on the screen and do there what they were sent for.</summary>
public class PazzleLocus : Component
{
    /// <summary>The idols' places follow the team: in the middle, left and right.</summary>
    public enum PosType
    {
        TIME, TENSION, CHARA_C, CHARA_L, CHARA_R, CHARA_ALL, COIN, PRESENT_0, PRESENT_1, PRESENT_2, PRESENT_3, VALUE,
    }

    public kx_UiSpriteLocus[] LocusArray = [];

    /// <summary>By <see cref="PosType"/>, as are the colours.</summary>
    public Vector2[] TargetPosArray = [];

    public Color[] TargetColorArray = [];

    /// <summary>The one light that carries the score.</summary>
    public kx_UiSpriteLocus LocusScore;

    public Vector2 ScorePos;

    /// <summary>False when the place is unknown or no light is free; then the callback never runs.</summary>
    public bool Play(Vector2 pos, PosType type, Action? callback)
    {
        int target = (int)type;
        return target < TargetPosArray.Length
            && Play(pos, TargetPosArray[target], target < TargetColorArray.Length ? TargetColorArray[target] : new Color(1, 1, 1), callback);
    }

    public bool Play(Vector2 pos, Vector2 aim, Color col, Action? callback)
    {
        var locus = FindIdle();
        if (locus == null)
            return false;
        locus.SetColor(col);
        Launch(locus, pos, aim, callback);
        return true;
    }

    public bool Play(Vector2 pos, Vector2 aim, Action? callback)
    {
        var locus = FindIdle();
        if (locus == null)
            return false;
        Launch(locus, pos, aim, callback);
        return true;
    }

    /// <summary>An action that still waits for the light runs at once, so none is lost.</summary>
    public void PlayScore(Vector2 pos, Action callback)
    {
        LocusScore.SetEndCallback(callback, true);
        LocusScore.Play(pos, ScorePos);
    }

    public bool IsPlay() => Array.Exists(LocusArray, static locus => locus.IsPlay());

    public bool IsPlayScore() => LocusScore.IsPlay();

    static void Launch(kx_UiSpriteLocus trail, Vector2 pos, Vector2 aim, Action? callback)
    {
        trail.SetEndCallback(callback!, false);
        trail.Play(pos, aim);
    }

    kx_UiSpriteLocus? FindIdle()
    {
        foreach (var locus in LocusArray)
        {
            if (!locus.IsPlay())
                return locus;
        }
        return null;
    }
}
