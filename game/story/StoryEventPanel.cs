using net;

namespace Velmira;

/// <summary>Base class for the main panels of events.</summary>
public abstract class StoryEventPanel : StoryPanel
{
    public Picture Banner;

    /// <summary>Time until the event starts or ends, or a message if it's over.</summary>
    public Label Time;

    /// <summary>Button that opens the stage or the stage list.</summary>
    public SceneObject Challenge;

    /// <summary>Stamina cost of the stage. Null if <see cref="Challenge"/> opens a stage list.</summary>
    public SceneObject? Stamina;

    /// <summary>Hints that are hidden when the event is over.</summary>
    public SceneObject[] Guides = [];

    /// <summary>Shows how many event items the player has.</summary>
    public SceneObject ItemCount;

    protected MasterEvent Event => Episode.Event;

    protected HomeEvent.TimeRangeT TimeRange { get; private set; }

    protected bool IsOpen => TimeRange == HomeEvent.TimeRangeT.Open;

    protected bool IsOver => TimeRange is HomeEvent.TimeRangeT.Close or HomeEvent.TimeRangeT.End;

    protected virtual int EventEndedMessageId => MessageId.EventFinished;

    public override void MakeHud()
    {
        TimeRange = HomeEvent.GetEventTimeRange(Event);
        bool hasScore = UserPrefs.Instance.User.EventScoresInfo.Exists(score => score.eventId == Event.id);
        Log.Line($"EventId={Event.id}" + (hasScore ? $" Score={Episode.Score}" : ": No Find EventScoresInfo!"));

        Banner.Texture = CommonResourceLoad.LoadTextureBanner(HomeEvent.GetEventTimeRangeBannerPath(Event, HomeEvent.BannerTypeT.Detail));
        Time.Text = GetTimeText();
        Challenge.SetActive(IsOpen);

        if (Stamina != null)
            Set(Stamina, isVisible: IsOpen, $"{Episode.Chapter[0].Stage.stamina}");
        foreach (var guide in Guides)
            guide.SetActive(!IsOver);

        int itemCount = UserPrefs.Instance.User.ItemInfo.Find(item => item.itemId == Event.banner_item_id)?.count ?? 0;
        Set(ItemCount, isVisible: !string.IsNullOrEmpty(Event.banner_item_id), $"{itemCount}");
    }

    string GetTimeText()
    {
        if (IsOpen)
            return "あと" + StoryMain.GetLeftTime(Event.close_at);
        if (IsOver)
            return WebMasterData.Instance.GetMessage(EventEndedMessageId);
        return WebMasterData.Instance.GetMessage(MessageId.EventStartsIn) + StoryMain.GetLeftTime(Event.open_at);
    }
}
