using net;
using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>The ticket that stands for an episode.</summary>
public sealed class EpisodeTicket : Component
{
    const string EventCharmSprite = "stage_charm_event_07";

    /// <summary>By the number of the charm.</summary>
    static readonly string[] CharmSprites =
    [
        "", "stage_charm_lovery_01", "stage_charm_pop_02", "stage_charm_cool_03", "stage_charm_premium_04",
        "stage_charm_natural_05", "stage_charm_celeb_06",
    ];

    public RowPicture Picture;
    public Sprite Frame, Charm;

    /// <summary>Tells when a side story is open.</summary>
    public Label OpenText;

    /// <summary>How many stages of a main episode are open.</summary>
    public Label Progress;

    public Sprite Complete;

    /// <summary>Marks an event.</summary>
    public SceneObject Event;

    /// <summary>Marks the episode that goes on.</summary>
    public SceneObject Next;

    public void Show(EpisodeInfoT episode, bool isNext)
    {
        bool isMain = episode.Category == StageCategory.Main, isSide = episode.Category == StageCategory.Side, isEvent = episode.Category == StageCategory.Event;
        var stage = episode.Chapter[0].Stage;
        Picture.Path = isEvent ? HomeEvent.GetEventTimeRangeBannerPath(episode.Event, HomeEvent.BannerTypeT.Select) : episode.BannerImage;
        Frame.SpriteName = !isSide ? "ADV_panel_00" : stage.condition_week != 0 ? "ADV_panel_02" : "ADV_panel_01";
        Charm.SpriteName = isEvent ? EventCharmSprite : CharmSprites.ElementAtOrDefault(stage.charm1) ?? "";
        Charm.Self.SetActive(Charm.SpriteName != "");
        Charm.Get<AnimPlayer>().Enabled = isEvent;
        OpenText.Self.SetActive(isSide);
        OpenText.Text = episode.OpenText;
        Progress.Self.SetActive(isMain);
        Progress.Text = $"{episode.ChapterOpenCnt}/{episode.ChapterMax}";
        Complete.Self.SetActive(isMain && episode.Complete);
        Complete.SpriteName = GetCompleteSprite(episode);
        Event.SetActive(isEvent);
        Next.SetActive(isNext);
    }

    static string GetCompleteSprite(EpisodeInfoT episode)
    {
        const int RankS = 4;
        return episode.Chapter.TrueForAll(static chapter => chapter.ClearRank == RankS) ? "ADV_Perfect"
            : episode.Chapter.TrueForAll(static chapter => chapter.GalleryState is 1 or 2) ? "ADV_finish2"
            : "ADV_finish";
    }
}
