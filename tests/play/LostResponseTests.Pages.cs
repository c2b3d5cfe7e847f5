using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostResponseTests
{
    [Fact]
    public void Screens_continue_after_a_page_fails_to_load() => TestRequests(new()
    {
        ["information/detail"] = () =>
        {
            NewsMain.FromTitle = false;
            Open("News");
            FailToOpenPage(() => Host.Tap(SceneObject.Find<NewsMain>().BannerGrid.Self.Child(0)));
            game.Tap("OkButton");
            game.WaitForScene("Home");
        },
        ["information/vote_detail"] = () =>
        {
            Open("Vote");
            FailToOpenPage(() => game.Tap("ButtonDetail"));
        },
        ["information/gacha_ratio"] = () =>
        {
            Open("GachaMenu");
            FailToOpenPage(() => game.Tap("PayBannerBase/pages/Rates"));
        },
        ["information/event_reward"] = () =>
        {
            StoryMain.SetStartEvent(RankingEvent);
            Open("StorySelect");
            FailToOpenPage(() => game.Tap("ScoreEvent/reward"));
        },
        ["html"] = () =>
        {
            Open("Shop");
            game.Tap("MenuRoot/Stones");
            FailToOpenPage(() => game.Tap("ButtonSettlement"));
        },
    });

    /// <summary>Opens a page without a connection and closes the error message.</summary>
    void FailToOpenPage(Action openPage)
    {
        Host.RunFrames(30);
        game.Proxy.Fault = new NetworkFault(testedPath);

        openPage();
        game.AnswerDialog("Ok");

        game.Proxy.Fault = null;
    }
}
