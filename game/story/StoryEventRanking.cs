namespace Velmira;

/// <summary>A ranking event: all points are added up, and they bring titles.</summary>
public class StoryEventRanking : StoryEventPanel
{
    const string Unit = "いいね♥";

    /// <summary>The player's title, and the one that comes next.</summary>
    public TitleRow Title, NextTitle;

    public Sprite NextIcon;

    /// <summary>The player's points, and how many the next title still takes.</summary>
    public Label Points, Missing;

    public RewardWay Way;

    /// <summary>Stands in the place of the title while the result is made up.</summary>
    public Label Counting;

    /// <summary>Shown when the event is over.</summary>
    public SceneObject Over;

    public Label ThanksText, WaitText;

    public override void MakeHud()
    {
        base.MakeHud();
        int score = Episode.Score;
        var next = Episode.EventReward.Find(reward => reward.Point > score);
        Title.Show(Episode.EventReward.FindLast(reward => reward.Point <= score));
        Points.Text = $"{score:N0}{Unit}";
        Missing.Text = next == null ? "MAX!" : $"{next.Point - score:N0}{Unit}";
        NextTitle.Self.SetActive(next != null && !IsOver);
        // Alone the player's title stands in the middle.
        Title.Self.Position = Title.Self.Position with { X = NextTitle.Self.Active ? -NextTitle.Self.Position.X : 0 };
        if (next != null)
        {
            NextTitle.Show(next);
            Common.SetIconAtlas(NextIcon, next.Item.Type, next.Item.Id);
        }
        Way.Show(Episode, IsOver);
        ShowOverState();
    }

    void ShowOverState()
    {
        Over.SetActive(IsOver);
        Counting.Self.SetActive(IsOver);
        Title.Title.Self.SetActive(!IsOver);
        if (!IsOver)
            return;
        Way.Self.SetActive(false);
        Counting.Text = Title.Reward.Text = Points.Text = Missing.Text = WebMasterData.Instance.GetMessage(MessageId.Counting);
        ThanksText.Text = WebMasterData.Instance.GetMessage(MessageId.EventThanks);
        WaitText.Text = WebMasterData.Instance.GetMessage(MessageId.EventResultsPending);
    }
}
