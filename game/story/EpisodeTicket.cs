using net;
using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>A row in the episode list, styled as a ticket.</summary>
public sealed class EpisodeTicket : Component
{
    const string EventCharmSprite = "stage_charm_event_07";

    /// <summary>Sprite names, indexed by the stage's charm ID.</summary>
    static readonly string[] CharmSprites =
    [
        "", "stage_charm_lovery_01", "stage_charm_pop_02", "stage_charm_cool_03", "stage_charm_premium_04",
        "stage_charm_natural_05", "stage_charm_celeb_06",
    ];

    public RowPicture Picture;
    public Sprite Frame, Charm;

    /// <summary>Opening times of a side story.</summary>
    public Label OpenText;

    /// <summary>Number of unlocked stages and total number of stages in a main episode, such as "3/10".</summary>
    public Label Progress;

    public Sprite Complete;

    public SceneObject Event;

    /// <summary>Time until the event closes. Hidden together with its background if the event isn't open.</summary>
    public Label TimeLeft;

    /// <summary>Marks the episode that contains the next stage of the main story.</summary>
    public SceneObject Next;

    public void Show(EpisodeInfoT episode, bool isNext)
    {
        bool isMain = episode.Category == StageCategory.Main;
        bool isSide = episode.Category == StageCategory.Side;
        bool isEvent = episode.Category == StageCategory.Event;

        Picture.Path = isEvent ? HomeEvent.GetEventTimeRangeBannerPath(episode.Event, HomeEvent.BannerTypeT.Select) : episode.BannerImage;
        Frame.SpriteName = GetFrameSprite(episode);
        Charm.SpriteName = GetCharmSprite(episode);
        Charm.Self.SetActive(Charm.SpriteName != "");
        Charm.Get<AnimPlayer>().Enabled = isEvent;

        OpenText.Self.SetActive(isSide);
        OpenText.Text = episode.OpenText;
        Progress.Self.SetActive(isMain);
        Progress.Text = $"{episode.ChapterOpenCnt}/{episode.ChapterMax}";
        Complete.Self.SetActive(isMain && episode.Complete);
        Complete.SpriteName = GetCompletionBadge(episode);
        Event.SetActive(isEvent);
        if (isEvent)
            ShowTimeLeft(episode.Event);
        Next.SetActive(isNext);
    }

    void ShowTimeLeft(MasterEvent gameEvent)
    {
        // An event that the player opened from the home screen stays listed after it has closed.
        bool isOpen = HomeEvent.GetEventTimeRange(gameEvent) == HomeEvent.TimeRangeT.Open;
        TimeLeft.Self.Parent.SetActive(isOpen);
        TimeLeft.Text = "あと" + StoryMain.GetLeftTime(gameEvent.close_at);
    }

    static string GetFrameSprite(EpisodeInfoT episode)
    {
        if (episode.Category != StageCategory.Side)
            return "ADV_panel_00";
        bool isWeeklyQuest = episode.Chapter[0].Stage.condition_week != 0;
        return isWeeklyQuest ? "ADV_panel_02" : "ADV_panel_01";
    }

    static string GetCharmSprite(EpisodeInfoT episode)
    {
        if (episode.Category == StageCategory.Event)
            return EventCharmSprite;
        return CharmSprites.ElementAtOrDefault(episode.Chapter[0].Stage.charm1) ?? "";
    }

    static string GetCompletionBadge(EpisodeInfoT episode)
    {
        if (episode.Chapter.TrueForAll(static chapter => chapter.ClearRank == ClearRank.S))
            return "ADV_Perfect";
        if (episode.Chapter.TrueForAll(static chapter => chapter.IsPictureComplete))
            return "ADV_finish2";
        return "ADV_finish";
    }
}
