using Velmira.Tests.Home;

namespace Velmira.Tests.Rewards;

public class NewsTests
{
    const string FirstNotice = "BannerGrid/Banner";

    [Fact]
    public void Leaving_the_news_reports_read_notices()
    {
        using var game = OpenNews();
        int previouslyUnread = CountUnread();

        game.Tap(FirstNotice);
        game.Tap("BackButton");
        game.Tap("OkButton");
        game.WaitForScene("Home");

        Assert.Equal(previouslyUnread - 1, HomeGame.User.NoticeCount);
        Assert.Equal(previouslyUnread - 1, CountUnread());

        static int CountUnread() => HomeGame.User.NoticeInfo.Count(static notice => notice.isRead == 0);
    }

    /// <summary>The page stays open until the server has responded, so the dialog must open on top of it.</summary>
    [Fact]
    public void Connection_error_appears_above_an_open_page()
    {
        using var game = OpenNews();
        game.Tap(FirstNotice);
        game.Host.RunUntil(static () => SceneObject.Find<WebViewManager>().ViewActive);

        game.Proxy.Fault = new NetworkFault("register_notice_state");
        game.Tap("Dialog/inside/top/Close");
        game.Host.RunUntil(static () => HomeGame.CanTap("Buttons/Retry"), description: "the error dialog can be tapped");

        game.Proxy.Fault = null;
        game.Tap("Buttons/Retry");
        game.WaitForScene("Home");
    }

    static HomeGame OpenNews()
    {
        var game = new HomeGame();
        NewsMain.FromTitle = false;
        game.Open("News");
        return game;
    }
}
