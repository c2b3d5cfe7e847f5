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

    public void UpdateLabelScore(int val) => Score.SetValue(val);

    public void UpdateLabelMoney(int val) => Money.SetValue(val);

    public void UpdateLabelGameSec(int sec)
    {
    }

    /// <summary>A number is still counting.</summary>
    public bool IsBusy() => Score.IsBusy() || Money.IsBusy();

    /// <param name="kind">Number of the box's picture.</param>
    public void DspOnPresentBox(int idx, int kind, int cnt)
    {
    }

    public void PlayFeverAnim(bool is_start)
    {
    }

    public void SetRankGauge(int score)
    {
    }
}
