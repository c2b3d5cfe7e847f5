using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostResponseTests
{
    [Fact]
    public void Page_requests_survive_lost_responses() => TestRequests(new()
    {
        ["information/detail"] = () =>
        {
            NewsMain.FromTitle = false;
            Open("News");
            LosePageResponse(() => Host.Tap(SceneObject.Find<NewsMain>().BannerGrid.Self.Child(0)));
            game.Tap("OkButton");
            game.WaitForScene("Home");
        },
        ["information/vote_detail"] = () =>
        {
            Open("Vote");
            LosePageResponse(() => game.Tap("ButtonDetail"));
        },
        ["information/gacha_ratio"] = () =>
        {
            Open("GachaMenu");
            LosePageResponse(() => game.Tap("PayBannerBase/pages/Rates"));
        },
        ["information/event_reward"] = () =>
        {
            StoryMain.SetStartEvent("evt_0002");
            Open("StorySelect");
            LosePageResponse(() => game.Tap("ScoreEvent/reward"));
        },
        ["html"] = () =>
        {
            Open("Shop");
            game.Tap("MenuRoot/Stones");
            LosePageResponse(() => game.Tap("ButtonSettlement"));
        },
    });

    void LosePageResponse(Action openPage)
    {
        Host.RunFrames(30);
        game.Proxy.Fault = new NetworkFault(testedPath);
        openPage();
        game.AnswerDialog("Ok");
        game.Proxy.Fault = null;
    }
}
