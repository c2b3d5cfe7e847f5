using System.Collections;
using System.Numerics;
using net;

namespace Velmira;

/// <summary>Gauge that shows the rank reached with a score. An idol's face marks the end of the filled part.</summary>
public class ClearGaugeController : Component
{
    const float ScreenRight = 320;
    const int RankCount = 4;

    const string RankLetters = "CBAS";

    /// <summary>Distance of <see cref="NextRank"/> from the center of the gauge.</summary>
    const float NextRankX = 150;

    /// <summary>Covers the unfilled part of the gauge. Its sprite is as wide as the gauge.</summary>
    public SceneObject GaugeMask;

    public SceneObject CharaFace;

    /// <summary>Shows how many more points the next rank requires. Null if the scene file has no such label.</summary>
    public Label? NextRank;

    /// <summary>
    /// Distance from the end of the filled part to the center of the face. If positive, the face is further right.
    /// </summary>
    public float pieceOffset;

    /// <summary>Returns how full the gauge is for the given score, from 0 to 1. Each rank takes up a quarter.</summary>
    public float CalcGauge(MasterStage stage, int score)
    {
        int[] thresholds = GetThresholds(stage);
        int rank = GetRank(thresholds, score);
        if (rank == RankCount)
            return 1;

        int start = thresholds[rank], end = thresholds[rank + 1];
        float progress = (float)(score - start) / (end - start);
        return (rank + progress) / RankCount;
    }

    /// <summary>Shows the given score immediately, without an animation.</summary>
    public void SetClearScore(MasterStage stage, int score)
    {
        if (!HasRanks(stage))
            return;

        ShowProgress(CalcGauge(stage, score));
        ShowNextRank(stage, score);
    }

    /// <summary>Fills the gauge gradually, from 0 to the given score.</summary>
    public void GaugeAnimation(MasterStage stage, int score, float time)
    {
        if (HasRanks(stage))
            StartRoutine(FillGauge(stage, score, time));
    }

    IEnumerator FillGauge(MasterStage stage, int score, float duration)
    {
        float target = CalcGauge(stage, score);
        for (float elapsed = 0; elapsed < duration; elapsed += Clock.Delta)
        {
            ShowProgress(target * (elapsed / duration));
            yield return null;
        }

        ShowProgress(target);
        ShowNextRank(stage, score);
    }

    /// <summary>Returns 0 and the minimum scores for the ranks C, B, A and S.</summary>
    static int[] GetThresholds(MasterStage stage) => [0, .. stage.RankScores()];

    /// <summary>Returns the number of ranks reached, from 0 to <see cref="RankCount"/>.</summary>
    static int GetRank(int[] thresholds, int score)
    {
        int rank = 0;
        while (rank < RankCount && score >= thresholds[rank + 1])
            rank++;
        return rank;
    }

    static bool HasRanks(MasterStage stage) => stage.RankScores().Any(static score => score != 0);

    void ShowProgress(float progress)
    {
        float unfilled = 1 - progress;
        GaugeMask.Scale = new Vector3(unfilled, 1, 1);

        // The mask's position is its right edge, which is the end of the gauge. The face's position is its left edge.
        float gaugeEnd = GaugeMask.Position.X;
        int faceWidth = CharaFace.Get<Sprite>().Width;
        float distanceFromEnd = unfilled * GaugeMask.Get<Sprite>().Width + faceWidth / 2;
        float faceLeft = pieceOffset + gaugeEnd - distanceFromEnd;
        CharaFace.Position = new Vector3(Math.Min(faceLeft, ScreenRight - faceWidth), CharaFace.Position.Y, 0);
    }

    void ShowNextRank(MasterStage stage, int score)
    {
        if (NextRank == null)
            return;

        int[] thresholds = GetThresholds(stage);
        int rank = GetRank(thresholds, score);
        NextRank.Text = rank == RankCount ? "" : $"{RankLetters[rank]}まで、あと♥{thresholds[rank + 1] - score:N0}";

        // Place the text in the half of the gauge without the face, which passes the center at rank B.
        bool isFaceOnLeft = rank < RankCount / 2;
        NextRank.Self.Position = NextRank.Self.Position with { X = isFaceOnLeft ? NextRankX : -NextRankX };
    }
}
