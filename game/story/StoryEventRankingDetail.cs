using net;

namespace Velmira;

/// <summary>The titles of a ranking event, the highest first.</summary>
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
