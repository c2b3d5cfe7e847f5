using System.Collections;
using System.Numerics;
using net;

namespace Velmira;

/// <summary>How far a score reaches on the rank scale of a stage. An idol's face stands at the edge.</summary>
public class ClearGaugeController : Component
{
    const float ScreenRight = 320;

    /// <summary>Covers what is still to reach; its sprite has the width of the whole gauge.</summary>
    public SceneObject GaugeMask;

    public SceneObject CharaFace;
    public float pieceOffset;

    /// <summary>The reached part, 0 to 1. Every rank takes a quarter, however far its threshold lies.</summary>
    public float CalcGauge(MasterStage stage, int score)
    {
        int[] marks = [0, stage.rank_c_like_point, stage.rank_b_like_point, stage.rank_a_like_point, stage.rank_s_like_point];
        for (int i = 1; i < marks.Length; i++)
        {
            if (score < marks[i])
                return (i - 1 + (float)(score - marks[i - 1]) / (marks[i] - marks[i - 1])) / 4;
        }
        return 1;
    }

    /// <summary>Shows the score at once.</summary>
    public void SetClearScore(MasterStage stage, int score)
    {
        if (HasRanks(stage))
            ShowProgress(CalcGauge(stage, score));
    }

    /// <summary>Fills up to the score.</summary>
    public void GaugeAnimation(MasterStage stage, int score, float time)
    {
        if (HasRanks(stage))
            StartRoutine(FillGauge(CalcGauge(stage, score), time));
    }

    IEnumerator FillGauge(float target, float time)
    {
        for (float elapsed = 0; elapsed <= time; elapsed += Clock.Delta)
        {
            ShowProgress(time > 0 ? target * kx_u.Clamp(elapsed / time, 0, 1) : target);
            yield return null;
        }
        ShowProgress(target);
    }

    static bool HasRanks(MasterStage stage) =>
        stage.rank_c_like_point != 0 || stage.rank_b_like_point != 0 || stage.rank_a_like_point != 0 || stage.rank_s_like_point != 0;

    void ShowProgress(float progress)
    {
        float rest = 1 - progress;
        int width = GaugeMask.Get<Sprite>().Width, face = CharaFace.Get<Sprite>().Width;
        GaugeMask.Scale = new Vector3(rest, 1, 1);
        float x = pieceOffset + GaugeMask.Position.X - (rest * width + face / 2);
        CharaFace.Position = new Vector3(Math.Min(x, ScreenRight - face), CharaFace.Position.Y, 0);
    }
}
