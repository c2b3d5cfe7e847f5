using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>Base class for the stage lists. The ticket of the episode is shown above the list.</summary>
public abstract class StoryStageList : StoryPanel
{
    public EpisodeTicket Ticket;
    public Grid BannerGrid;
    public UiCamera ViewCamera;

    public override void MakeHud()
    {
        Ticket.Show(Episode, isNext: false);
        ScrollViewGrid.Fill(BannerGrid, ViewCamera, Episode.Chapter, (StageRow row, ChapterInfoT chapter) => row.Show(Episode, chapter));

        int lastStage = Episode.Chapter.FindIndex(static chapter => chapter.Stage.id == StoryMain.SelectStageId);
        ScrollViewGrid.ScrollTo(BannerGrid, ViewCamera, Math.Max(lastStage, 0));
    }
}
