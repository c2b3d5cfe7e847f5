using net;

namespace Velmira;

/// <summary>All titles of an event, from highest to lowest. The last row stands for players without a title.</summary>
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
