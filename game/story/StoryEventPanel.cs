using net;

namespace Velmira;

/// <summary>What the panels of all kinds of events have in common.</summary>
public abstract class StoryEventPanel : StoryPanel
{
    public Picture Banner;

    /// <summary>Tells when the event begins or ends, or that it is over.</summary>
    public Label Time;

    /// <summary>Leads to the event's stages.</summary>
    public SceneObject Challenge;

    /// <summary>What the stage behind that button costs; null where a list of stages follows.</summary>
    public SceneObject? Stamina;

    /// <summary>Tell of what a player can still do: they go when the event is over.</summary>
    public SceneObject[] Guides = [];

    /// <summary>How many pieces of the event's item the player has.</summary>
    public SceneObject ItemCount;

    protected MasterEvent Event => Episode.Event;

    protected HomeEvent.TimeRangeT TimeRange { get; private set; }

    protected bool IsOpen => TimeRange == HomeEvent.TimeRangeT.Open;

    protected bool IsOver => TimeRange > HomeEvent.TimeRangeT.Open;

    /// <summary>The message that tells of its end.</summary>
    protected virtual int OverMessageId => MessageId.EventFinished;

    public override void MakeHud()
    {
        TimeRange = HomeEvent.GetEventTimeRange(Event);
        bool hasScore = UserPrefs.Instance.User.EventScoresInfo.Exists(score => score.eventId == Event.id);
        Log.Line($"EventId={Event.id}" + (hasScore ? $" Score={Episode.Score}" : ": No Find EventScoresInfo!"));
        Banner.Texture = CommonResourceLoad.LoadTextureBanner(HomeEvent.GetEventTimeRangeBannerPath(Event, HomeEvent.BannerTypeT.Detail));
        Time.Text = IsOpen ? "あと" + StoryMain.GetLeftTime(Event.close_at)
            : IsOver ? WebMasterData.Instance.GetMessage(OverMessageId)
            : WebMasterData.Instance.GetMessage(MessageId.EventStartsIn) + StoryMain.GetLeftTime(Event.open_at);
        Challenge.SetActive(IsOpen);
        if (Stamina != null)
            Set(Stamina, IsOpen, $"{Episode.Chapter[0].Stage.stamina}");
        foreach (var guide in Guides)
            guide.SetActive(!IsOver);
        Set(ItemCount, !string.IsNullOrEmpty(Event.banner_item_id),
            $"{UserPrefs.Instance.User.ItemInfo.Find(item => item.itemId == Event.banner_item_id)?.count ?? 0}");
    }
}
