namespace Velmira.Tests.Startup;

/// <summary>The scenes in which developers try the shared pieces: <c>dotnet run --project tests -- DialogTest</c>.</summary>
public class DeveloperSceneTests
{
    [Theory]
    [InlineData("LoadingTest", "Ok")]
    [InlineData("DialogTest", "Close")]
    public void They_open_the_dialog_again_and_again(string scene, string button)
    {
        using var host = new TestHost(scene);
        for (int i = 0; i < 2; i++)
        {
            host.Until(CanPush);
            host.Tap("Buttons/" + button);
            host.Until(() => !CommonDialog.Instance.IsOpen());
        }

        bool CanPush() => StartWorld.CanTap("Buttons/" + button);
    }

    /// <summary>Without a player or tables it still shows what a designer wants to see.</summary>
    [Theory]
    [InlineData("TutorialCharaSelect")]
    [InlineData("TutorialMenu")]
    public void A_screen_of_the_first_run_opens_by_itself(string scene)
    {
        using var host = new TestHost(scene);
        if (SceneObject.Find<IdolChoice>() is { } idol)
            Assert.NotNull(idol.Picture.Texture);
        for (int i = 0; i < 4; i++)
        {
            host.Frames(60);
            Assert.NotEqual("", host.Text("MofuText"));
            if (StartWorld.CanTap("FullScreenButton"))
                host.Tap("FullScreenButton");
        }
    }

    [Fact]
    public void The_bars_lie_below_the_dialog()
    {
        using var host = new TestHost("HeaderFooterTest");
        host.Until(() => StartWorld.CanTap("Buttons/Close"));
        Assert.False(StartWorld.CanTap("Footer/Frame/Buttons/Home"));
        host.Tap("Buttons/Close");
        host.Until(() => host.Logged.Contains("CommonDialog Close!!"));
        Assert.Contains("PushButtonId=CLOSE", host.Logged);
        Assert.True(StartWorld.CanTap("Footer/Frame/Buttons/Home"));
    }

    [Fact]
    public void The_page_shows()
    {
        using var host = new TestHost();
        using var server = new TestServer();
        string before = Settings.Host;
        Settings.Host = server.Address;
        Scenes.Load("WebViewTest");
        host.Until(() => SceneObject.Find<WebViewManager>() is { ViewActive: true });
        Settings.Host = before;
    }
}
