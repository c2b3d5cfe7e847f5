namespace Velmira;

/// <summary>Panel of an event in which players collect ornaments for a tree and points for rewards.</summary>
public class StoryEventCollection : StoryEventPanel
{
    /// <summary>Button that opens the tree.</summary>
    public SceneObject Board;

    public Label Caption;
    public RewardLadder Rewards;

    /// <summary>Progress toward the next reward, in percent.</summary>
    public Label Progress;

    public Slider Way;

    /// <summary>Number of points that are missing for the next reward.</summary>
    public Label MissingPoints;

    protected override int EventEndedMessageId => MessageId.EventClosed;

    public override void MakeHud()
    {
        base.MakeHud();
        Board.SetActive(TimeRange != HomeEvent.TimeRangeT.End);
        Caption.Text = WebMasterData.Instance.GetMessage(MessageId.EventReward);

        Rewards.Show(Episode, IsOpen);
        foreach (var reward in Episode.EventReward)
            Log.Line($"EventId={Event.id} Reward={reward.Item.Id} Point={reward.Point}");

        var (_, progress) = Episode.GetProgress();
        Progress.Text = "進捗度 " + FormatPercent(progress);
        Way.Value = progress;
        MissingPoints.Text = Episode.EventReward.Count > 0 ? RewardWay.GetText(Episode, IsOver) : "";
    }

    internal static string FormatPercent(float fraction) => $"{(int)(fraction * 100 + 0.5f)}%";
}
