using System.Numerics;

namespace Velmira;

/// <summary>Judges the taps and calculates the score.</summary>
public partial class RhythmPart
{
    /// <summary>Tolerance for rounding errors in the song's time, in frames.</summary>
    const float FrameTolerance = 0.01f;

    const string HitAnimation = "Rhythm_Effect_0";
    const int FinishSoundIndex = 4;

    /// <summary>Indexed by <see cref="SuccessT"/>, from the widest timing window to the narrowest.</summary>
    public SuccessInfoT[] SuccessInfos = [new(), new(), new()];

    /// <summary>Multiplier for the score of every note.</summary>
    public int ScoreRate = 5;

    /// <summary>Score of a lucky star, by type.</summary>
    public int[] LuckyStarScore = new int[(int)LuckyStarT.MAX];

    /// <summary>Combo bonuses in ascending order of combo length.</summary>
    public CombBonusT[] CombBonus = [];

    /// <summary>Finish bonuses in descending order of hit rate. The first is for hitting every note.</summary>
    public FinishBonusT[] FinishBonus = [new()];

    public readonly ScoreT[] Scores = [new(), new(), new()];

    public int GetScore() => NowScene == SceneT.MAX ? 0 : Scores[(int)NowScene].Value;

    public int GetComb() => NowScene == SceneT.MAX ? 0 : Scores[(int)NowScene].Comb;

    /// <summary>Judges a tap. Ignores it if the next note is still too far away.</summary>
    public void PressScreen()
    {
        if (!ExecRhythm || AutoEnable || JudgeIdx >= Notes.Count)
            return;

        var note = Notes[JudgeIdx];
        if (!note.Moved || note.Deleted)
            return;

        // Don't use the note's own timer, because it isn't updated until after the taps have been handled.
        float hitTime = note.StillTime;
        float framesEarly = (hitTime - sound.GetPlayTimeBgm(0)) / Clock.FrameLength;
        if (GetGrade(note, framesEarly) is not { } grade)
            return;

        Judge(note, grade);

        // A note that was hit early continues to the marker and fades out there.
        bool isAtMarker = note.Stilled;
        if (isAtMarker)
            FadeOut(note);

        UpdateDebugLabel(note, isAtMarker ? 0 : framesEarly, grade);
    }

    /// <summary>Counts a missed note and resets the combo.</summary>
    public void PressFailure()
    {
        JudgeCnt++;
        Scores[(int)NowScene].Comb = 0;
    }

    /// <param name="framesEarly">Number of frames until the note reaches the marker.</param>
    /// <returns>Null if the tap is too early to count.</returns>
    SuccessT? GetGrade(ButtonT note, float framesEarly)
    {
        const float MaxFramesLate = 1;
        bool isWaitingAtMarker = note.Stilled;
        // After a slow frame, the note may already be past the marker without having been updated.
        bool isOverdue = framesEarly < -MaxFramesLate;
        bool isTapLate = isWaitingAtMarker || isOverdue;
        if (isTapLate)
            return SuccessT.SMALL;

        for (var grade = SuccessT.BIG; grade >= SuccessT.SMALL; grade--)
        {
            if (framesEarly <= SuccessInfos[(int)grade].ValidFrame + FrameTolerance)
                return grade;
        }

        return null;
    }

    void Judge(ButtonT note, SuccessT grade)
    {
        note.Judged = true;
        CountHit(note, grade);
        JudgeIdx = NextJudgeIdx(JudgeIdx);
    }

    void CountHit(ButtonT note, SuccessT grade)
    {
        var score = Scores[(int)NowScene];
        JudgeCnt++;
        JudgeSuccessCnt++;
        score.Comb++;

        bool isLucky = note.LuckyStar != 0 && score.LuckyStar != LuckyStarT.NORMAL;
        int baseScore = isLucky ? LuckyStarScore[(int)score.LuckyStar] : note.Score;
        int points = CalcPoints(baseScore, grade);
        score.Value += points;

        ShowEffect(Effects[(int)grade]);
        message.DspMetyaIine(points, grade, re_pos: true);
        message.DspIineText(grade);

        if (note.SeIdx >= 0)
            sound.PlayRhythmSe(note.SeIdx);
        if (grade == SuccessT.BIG)
            action.BloomUpIntensity(Notes.Count);
    }

    int CalcPoints(int score, SuccessT grade)
    {
        int points = (int)(score * ScoreRate * SuccessInfos[(int)grade].ScoreRate);
        int combo = Scores[(int)NowScene].Comb;
        var comboBonus = action.CombEnable ? Array.FindLast(CombBonus, bonus => combo >= bonus.Cnt) : null;
        if (comboBonus == null)
            return points;

        kx_u.PRINT($"comb={combo} rate={comboBonus.Rate:F2}");
        return points + (int)(points * comboBonus.Rate);
    }

    void ShowEffect(EffectT effect)
    {
        if (!SuccessEffectMoved)
            MoveEffectsOntoScreen();
        effect.Obj.SetActive(true);
        effect.Anim.Play(HitAnimation);
    }

    void AddFinishBonus()
    {
        int hitPercentage = JudgeCnt == 0 ? 0 : JudgeSuccessCnt * 100 / JudgeCnt;
        int tier = Array.FindIndex(FinishBonus, bonus => hitPercentage >= bonus.Rate);
        if (tier < 0)
            tier = FinishBonus.Length - 1;

        Scores[(int)NowScene].Value += FinishBonus[tier].Score;
        kx_u.PRINT($"AddFinishBonus() rate={hitPercentage}({JudgeSuccessCnt}/{JudgeCnt}) add={FinishBonus[tier].Score}");

        FinishBonusPerfect = tier == RhythmMessage.PerfectTier;
        kx_uo.GetSound().PlayVoice(FinishBonusPerfect ? "VO_PERFECT_0" : "VO_FINISH_0");
        sound.PlaySe(FinishSoundIndex);
        message.DspFinishBonus(tier);
    }
}
