namespace Velmira;

/// <summary>The panels around the board: time, score, rank, coins, presents and the pause button.</summary>
public class PazzlePanelInfo : Component
{
    public kx_ManageValueCounter Score, Money;
    public Label LabelGameSec;

    public Sprite[] PresentBox = [];
    public Label[] PresentBoxCnt = [];
    public Button ButtonPause;
    public AnimPlayer AnimPartition, AnimFeverFrame;

    /// <summary>Icons for ranks C, B, A and S.</summary>
    public SceneObject[] RankIcon = [];

    /// <summary>Five overlapping gauges, from no rank to rank S. Each one covers the next.</summary>
    public Sprite[] RankGauge = [];

    /// <summary>Starts at −1, so that the first frame updates the rank gauge.</summary>
    int shownScore = -1;

    int gaugeWidth;

    protected override void OnStart()
    {
        gaugeWidth = RankGauge[0].Width;
        foreach (var box in PresentBox)
            box.Self.SetActive(false);
        foreach (var count in PresentBoxCnt)
            count.Self.SetActive(false);
    }

    protected override void OnFrame()
    {
        if (Score.GetValue() == shownScore)
            return;
        shownScore = Score.GetValue();
        SetRankGauge(shownScore);
    }

    public void UpdateLabelScore(int val) => Score.SetValue(val);

    public void UpdateLabelMoney(int val) => Money.SetValue(val);

    public void UpdateLabelGameSec(int sec) => LabelGameSec.Text = sec.ToString();

    /// <summary>Whether a number is still counting up.</summary>
    public bool IsBusy() => Score.IsBusy() || Money.IsBusy();

    /// <summary>Shows one of the present boxes.</summary>
    /// <param name="kind">Number at the end of the sprite's name.</param>
    /// <param name="cnt">Number shown next to the box, or 0 to hide it.</param>
    public void DspOnPresentBox(int idx, int kind, int cnt)
    {
        if (idx >= PresentBox.Length)
            return;

        PresentBox[idx].SpriteName = "PZL_info_box_" + kind;
        PresentBox[idx].Self.SetActive(true);
        PresentBoxCnt[idx].Text = cnt.ToString();
        PresentBoxCnt[idx].Self.SetActive(cnt >= 1);
    }

    public void PlayFeverAnim(bool is_start)
    {
        AnimFeverFrame.Self.SetActive(true);
        AnimPartition.Play(is_start ? "p_partition_out" : "p_partition_in");
        AnimFeverFrame.Play(is_start ? "p_fever_frame_in" : "p_fever_frame_out");
    }

    /// <summary>Shows the current rank and the progress toward the next one.</summary>
    public void SetRankGauge(int score)
    {
        int[] thresholds = PazzleData.RankScore;
        int rank = GetRank(score, thresholds);
        int nextRank = rank + 1;

        // The lowest rank, 0, has a gauge but no icon.
        int iconIndex = rank - 1;
        for (int i = 0; i < RankIcon.Length; i++)
            RankIcon[i].SetActive(i == iconIndex);

        for (int i = 0; i < RankGauge.Length; i++)
        {
            RankGauge[i].Self.SetActive(i == rank || i == nextRank);
            RankGauge[i].Width = gaugeWidth;
        }

        bool hasNextRank = nextRank < thresholds.Length;
        if (hasNextRank)
        {
            // The gauge of the current rank shrinks and uncovers the next one.
            float uncoveredPart = GetProgress(score, thresholds[rank], thresholds[nextRank]);
            RankGauge[rank].Width = (int)((1 - uncoveredPart) * gaugeWidth);
        }
    }

    static int GetRank(int score, int[] thresholds)
    {
        bool hasRanks = thresholds.Sum() != 0;
        int rank = hasRanks ? thresholds.Length - 1 : 0;
        while (rank > 0 && score < thresholds[rank])
            rank--;
        return rank;
    }

    /// <summary>Returns the progress between two thresholds, from 0 to 1.</summary>
    static float GetProgress(int score, int from, int to)
    {
        if (to <= from)
            return 0;
        return kx_u.Clamp((float)(score - from) / (to - from), 0, 1);
    }
}
