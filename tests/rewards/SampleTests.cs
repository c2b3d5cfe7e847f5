using Velmira.Tests.Startup;

namespace Velmira.Tests.Rewards;

/// <summary>Tests the sample data that screens show without a login.</summary>
public sealed class SampleTests
{
    [Fact]
    public void Sample_missions_can_be_received()
    {
        using var host = new TestHost("TestSystem", "MissionPanel");
        var data = SceneObject.Find<MissionPanelData>();
        Assert.All(data.MissionList, static type =>
        {
            Assert.Equal(9, type.Panel.Single().Cell.Count);
            Assert.Single(type.Complete);
        });
        for (int i = 0; Scenes.Active != "Home"; i++)
        {
            Assert.True(i < 1000, "The missions cannot be left.");
            if (Array.Find(["Receive/Ok", "CompleteReward/Ok", "BackButton"], StartupGame.CanTap) is { } button)
                host.Tap(button);
            host.RunFrames(15);
        }

        var missions = data.MissionList.SelectMany(static type => type.Panel[0].Cell.Concat(type.Complete));
        Assert.DoesNotContain(missions, static mission => mission.State == MissionPanelData.StateT.Clear);
    }

    [Fact]
    public void News_shows_seven_samples_with_one_new()
    {
        using var host = new TestHost("News");
        var rows = SceneObject.Find<NewsMain>().BannerGrid.Self.GetAll<NewsRow>(includeHidden: true);
        Assert.Equal(7, rows.Length);
        Assert.Equal(rows[0], Assert.Single(rows, static row => row.New.Active));
        Assert.Equal("2016/6/2 16:49", rows[0].Date.Text);
        Assert.Equal("2016/3/25 6:09", rows[^1].Date.Text);
    }
}
