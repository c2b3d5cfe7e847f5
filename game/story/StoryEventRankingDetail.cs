using net;

namespace Velmira;

/// <summary>The titles of a ranking event, the highest first.</summary>
public class StoryEventRankingDetail : StoryPanel
{
    public Grid BannerGrid;
    public UiCamera ViewCamera;

    public override void MakeHud()
    {
        List<MasterEventReward?> rows = [.. Enumerable.Reverse(Episode.EventReward), null];
        ScrollViewGrid.Fill(BannerGrid, ViewCamera, rows, static (row, reward) =>
        {
            StoryEventRanking.SetTitlePicture(row.Child(1), reward);
            row.Child(2).Get<Label>().Text = StoryEventRanking.RewardText(reward);
        });
    }
}
