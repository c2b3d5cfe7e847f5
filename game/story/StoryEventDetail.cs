namespace Velmira;

/// <summary>Panel of a simple event, in which players collect points for rewards.</summary>
public class StoryEventDetail : StoryEventPanel
{
    public Picture Ground;

    /// <summary>Background for events that have none of their own.</summary>
    public Texture DefaultGround;

    public Label Caption;
    public RewardLadder Rewards;
    public RewardWay Way;

    /// <summary>Tells players how many points they get for clearing a stage.</summary>
    public SceneObject PointHint;

    protected override int EventEndedMessageId => MessageId.EventClosed;

    public override void MakeHud()
    {
        base.MakeHud();
        Ground.Texture = LoadGround() ?? DefaultGround;
        Caption.Text = WebMasterData.Instance.GetMessage(MessageId.EventReward);
        Rewards.Self.SetActive(Episode.EventReward.Count > 0);
        Rewards.Show(Episode, IsOpen);
        Way.Show(Episode, IsOver);
        ShowPointHint();
    }

    Texture? LoadGround() =>
        string.IsNullOrEmpty(Event.detail_image_path) ? null : CommonResourceLoad.LoadTextureBanner(Event.detail_image_path);

    void ShowPointHint()
    {
        var points = Episode.Chapter.ConvertAll(chapter => Episode.GetStagePoints(chapter.Stage));
        int min = points.Min();
        int max = points.Max();

        string range = min == max ? $"{max}" : $"{min}〜{max}";
        Set(PointHint, isVisible: max > 0, $"ステージクリアで [emphasis]{range}{Episode.RewardUnit}[-]！");
    }
}
