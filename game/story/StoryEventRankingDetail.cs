using net;

namespace Velmira;

/// <summary>List of all titles of an event, highest first.</summary>
public class StoryEventRankingDetail : StoryPanel
{
    public Grid BannerGrid;
    public UiCamera ViewCamera;

    public override void MakeHud()
    {
        List<PointReward?> rewards = [.. Enumerable.Reverse(Episode.EventReward), null];
        ScrollViewGrid.Fill(BannerGrid, ViewCamera, rewards, static (TitleRow row, PointReward? reward) => row.Show(reward));
    }
}
