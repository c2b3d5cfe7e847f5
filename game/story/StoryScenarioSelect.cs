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
            (banner, episode) => EpisodeTicket.Set(banner, episode, episode == next));
    }

    /// <summary>Heads the list of an episode's stages with its ticket.</summary>
    public void PlaceTicket(SceneObject place, StoryScenarioData.EpisodeInfoT episode)
    {
        if (place.ChildCount == 0)
            BannerGrid.Self.Child(0).Clone().SetParent(place);
        var ticket = place.Child(0);
        ticket.Position = default;
        ticket.Get<Collider>().Enabled = false;
        ticket.SetActive(true);
        EpisodeTicket.Set(ticket, episode, isNext: false);
    }
}
