using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostAnswerTests
{
    [Fact]
    public void Pages() => Walk(new()
    {
        ["information/detail"] = () =>
        {
            NewsMain.FromTitle = false;
            Open("News");
            LosePage(() => Host.Tap(SceneObject.Find<NewsMain>().BannerGrid.Self.Child(0)));
            world.Tap("OkButton");
            world.See("Home");
        },
        ["information/vote_detail"] = () =>
        {
            Open("Vote");
            LosePage(() => world.Tap("ButtonDetail"));
        },
        ["information/gacha_ratio"] = () =>
        {
            Open("GachaMenu");
            LosePage(() => world.Tap("PayBannerBase/pages/Rates"));
        },
        ["information/event_reward"] = () =>
        {
            StoryMain.BeginWith("evt_0002");
            Open("StorySelect");
            LosePage(() => world.Tap("ScoreEvent/reward"));
        },
        ["html"] = () =>
        {
            Open("Shop");
            world.Tap("MenuRoot/Stones");
            LosePage(() => world.Tap("ButtonSettlement"));
        },
    });

    void LosePage(Action open)
    {
        Host.Frames(30);
        world.Wire.Fault = new NetworkFault(lost);
        open();
        world.Answer("Ok");
        world.Wire.Fault = null;
    }
}
