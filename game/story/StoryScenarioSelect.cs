using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>The list of all episodes.</summary>
public class StoryScenarioSelect : StoryPanel
{
    public Grid BannerGrid;
    public UiCamera ViewCamera;

    public override void MakeHud()
    {
        var next = Main.Data.NextEpisode;
        ScrollViewGrid.Fill(BannerGrid, ViewCamera, Main.Data.EpisodeList,
            (EpisodeTicket ticket, EpisodeInfoT episode) => ticket.Show(episode, episode == next));
        ScrollViewGrid.ScrollTo(BannerGrid, ViewCamera, Main.EpisodeIndex);
    }
}
