namespace Velmira.Tests.Rewards;

/// <summary>
/// Developers can open a screen directly, without a login. It then shows sample data instead of the player's.
/// </summary>
public sealed class SampleTests
{
    [Fact]
    public void Sample_missions_can_be_received()
    {
        using var host = new TestHost("TestSystem", "MissionPanel");
        var tabs = SceneObject.Find<MissionPanelData>().MissionList;
        // Each tab has a full panel and a reward for completing it.
        Assert.All(tabs, static tab =>
        {
            Assert.Equal(MissionPanelMain.CELL_MAX, tab.Panel.Single().Cell.Count);
            Assert.Single(tab.Complete);
        });

        // The back button has no effect until all rewards have been received.
        host.TapButtonsUntilScene("Home", "Receive/Ok", "CompleteReward/Ok", "BackButton");

        // Clear means that the reward hasn't been received.
        var missions = tabs.SelectMany(static tab => tab.Panel[0].Cell.Concat(tab.Complete));
        Assert.DoesNotContain(missions, static mission => mission.State == MissionPanelData.StateT.Clear);
    }

    [Fact]
    public void Only_the_latest_of_seven_sample_notices_is_new()
    {
        using var host = new TestHost("News");

        var rows = SceneObject.Find<NewsMain>().BannerGrid.Self.GetAll<NewsRow>(includeHidden: true);

        Assert.Equal(7, rows.Length);
        var newRow = Assert.Single(rows, static row => row.New.Active);
        Assert.Same(rows[0], newRow);
        // Months, days and hours have no leading zeros.
        Assert.Equal("2016/6/2 16:49", rows[0].Date.Text);
        Assert.Equal("2016/3/25 6:09", rows[^1].Date.Text);
    }
}
