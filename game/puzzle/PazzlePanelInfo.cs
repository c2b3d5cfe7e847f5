namespace Velmira;

/// <summary>The bars around the stage: clock, score with its ranks, coins, present boxes, pause.</summary>
public class PazzlePanelInfo : Component
{
    public kx_ManageValueCounter Score, Money;
    public Label LabelGameSec;

    /// <summary>A box and its count belong together.</summary>
    public Sprite[] PresentBox = [];

    public Label[] PresentBoxCnt = [];
    public Button ButtonPause;
    public AnimPlayer AnimPartition, AnimFeverFrame;

    /// <summary>For the ranks C, B, A and S.</summary>
    public SceneObject[] RankIcon = [];

    /// <summary>Five bands; each lies over the next one.</summary>
    public Sprite[] RankGauge = [];

    /// <summary>The score that the rank gauge shows.</summary>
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

    /// <summary>A number is still counting.</summary>
    public bool IsBusy() => Score.IsBusy() || Money.IsBusy();

    /// <param name="kind">Number of the box's picture.</param>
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

    /// <summary>Shows the rank that the score has reached, and how much of the way to the next one is done.</summary>
    public void SetRankGauge(int score)
    {
        int[] marks = PazzleData.RankScore;
        int top = marks.Length - 1, rank = marks.Sum() == 0 ? 0 : top;
        while (rank > 0 && score < marks[rank])
            rank--;
        int span = rank < top ? marks[rank + 1] - marks[rank] : 1;
        float fill = span > 0 ? kx_u.Clamp((float)(score - marks[rank]) / span, 0, 1) : 0;
        for (int i = 0; i < RankIcon.Length; i++)
            RankIcon[i].SetActive(i == rank - 1);
        for (int i = 0; i < RankGauge.Length; i++)
        {
            RankGauge[i].Self.SetActive(i == rank || i == rank + 1);
            RankGauge[i].Width = i == rank && i < top ? (int)((1 - fill) * gaugeWidth) : gaugeWidth;
        }
    }
}
