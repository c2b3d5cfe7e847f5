using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>Fills the ticket that stands for an episode.</summary>
static class EpisodeTicket
{
    const string EventCharm = "stage_charm_event_07";

    /// <summary>By the number of the charm.</summary>
    static readonly string[] Charms =
    [
        "", "stage_charm_lovery_01", "stage_charm_pop_02", "stage_charm_cool_03", "stage_charm_premium_04",
        "stage_charm_natural_05", "stage_charm_celeb_06",
    ];

    public static void Set(SceneObject ticket, EpisodeInfoT episode, bool isNext)
    {
        bool main = episode.Category == MainStory, side = episode.Category == SideStory, played = episode.Category == EventStory;
        ticket.Child(0).Get<RowPicture>().Path =
            played ? HomeEvent.GetEventTimeRangeBannerPath(episode.Event, HomeEvent.BannerTypeT.Select) : episode.BannerImage;

        ticket.Child(1).SetActive(side);
        ticket.Child(1).Get<Label>().Text = episode.OpenText;
        ticket.Child(2).Get<Sprite>().SpriteName =
            !side ? "ADV_panel_00" : episode.Chapter[0].Stage.condition_week != 0 ? "ADV_panel_02" : "ADV_panel_01";

        string charm = played ? EventCharm : Charms.ElementAtOrDefault(episode.Chapter[0].Stage.charm1) ?? "";
        ticket.Child(3).SetActive(charm != "");
        ticket.Child(3).Get<Sprite>().SpriteName = charm;
        ticket.Child(3).Get<AnimPlayer>().Enabled = played;

        var complete = ticket.Child(4).Child(2);
        complete.SetActive(main && episode.Complete);
        complete.Get<Sprite>().SpriteName = CompleteMark(episode);
        ticket.Child(5).SetActive(played);
        ticket.Child(6).SetActive(main);
        ticket.Child(6).Get<Label>().Text = $"{episode.ChapterOpenCnt}/{episode.ChapterMax}";
        ticket.Child(7).SetActive(isNext);
    }

    static string CompleteMark(EpisodeInfoT episode)
    {
        const int RankS = 4;
        return episode.Chapter.TrueForAll(static chapter => chapter.ClearRank == RankS) ? "ADV_Perfect"
            : episode.Chapter.TrueForAll(static chapter => chapter.GalleryState is 1 or 2) ? "ADV_finish2"
            : "ADV_finish";
    }
}
