namespace Velmira;

/// <summary>Panel of an event in which players earn titles for their total points.</summary>
public class StoryEventRanking : StoryEventPanel
{
    const string Unit = "いいね♥";

    // The player's current title and the next one.
    public TitleRow Title, NextTitle;

    public Sprite NextIcon;

    // The player's points, and how many more are needed for the next title.
    public Label Points, Missing;

    public RewardWay Way;

    /// <summary>Replaces the title while the final results are being calculated.</summary>
    public Label Counting;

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

        bool showsNextTitle = next != null && !IsOver;
        NextTitle.Self.SetActive(showsNextTitle);

        // Center the player's title if there is no next one beside it.
        Title.Self.Position = Title.Self.Position with { X = showsNextTitle ? -NextTitle.Self.Position.X : 0 };
        if (next != null)
        {
            NextTitle.Show(next);
            Common.SetIconAtlas(NextIcon, next.Item.Type, next.Item.Id);
        }

        Way.Show(Episode, IsOver);

        // After the event, a message replaces the image of the player's title.
        var titleImage = Title.Title;
        titleImage.Self.SetActive(!IsOver);
        Counting.Self.SetActive(IsOver);
        Over.SetActive(IsOver);
        if (IsOver)
            ShowResultsPending();
    }

    void ShowResultsPending()
    {
        Way.Self.SetActive(false);
        string countingText = WebMasterData.Instance.GetMessage(MessageId.Counting);
        foreach (var label in (Label[])[Counting, Title.Reward, Points, Missing])
            label.Text = countingText;
        ThanksText.Text = WebMasterData.Instance.GetMessage(MessageId.EventThanks);
        WaitText.Text = WebMasterData.Instance.GetMessage(MessageId.EventResultsPending);
    }
}
