namespace Velmira;

/// <summary>Panel of a simple event, in which players collect points for rewards.</summary>
public class StoryEventDetail : StoryEventPanel
{
    public Label Caption;
    public RewardLadder Rewards;
    public RewardWay Way;

    protected override int EventEndedMessageId => MessageId.EventClosed;

    public override void MakeHud()
    {
        base.MakeHud();
        Caption.Text = WebMasterData.Instance.GetMessage(MessageId.EventReward);
        Rewards.Self.SetActive(Episode.EventReward.Count > 0);
        Rewards.Show(Episode, IsOpen);
        Way.Show(Episode, IsOver);
    }
}
