namespace Velmira.Tests.Startup;

/// <summary>
/// Tests the scenes for developers. <c>dotnet run --project tests -- DialogTest</c> opens one of them in a window.
/// </summary>
public class DeveloperSceneTests
{
    [Theory]
    [InlineData("LoadingTest", "Ok")]
    [InlineData("DialogTest", "Close")]
    public void Scene_reopens_its_dialog(string scene, string button)
    {
        using var host = new TestHost(scene);
        for (int i = 0; i < 2; i++)
        {
            host.Until(CanPush);
            host.Tap("Buttons/" + button);
            host.Until(() => !CommonDialog.Instance.IsOpen());
        }

        bool CanPush() => StartupGame.CanTap("Buttons/" + button);
    }

    /// <summary>Designers open these scenes without a player or master data.</summary>
    [Theory]
    [InlineData("TutorialCharaSelect")]
    [InlineData("TutorialMenu")]
    public void Tutorial_screen_opens_without_a_player(string scene)
    {
        using var host = new TestHost(scene);
        if (SceneObject.Find<IdolChoice>() is { } idol)
            Assert.NotNull(idol.Picture.Texture);
        for (int i = 0; i < 4; i++)
        {
            host.Frames(60);
            Assert.NotEqual("", host.Text("MofuText"));
            if (StartupGame.CanTap("FullScreenButton"))
                host.Tap("FullScreenButton");
        }
    }

    [Fact]
    public void Dialog_covers_the_bars()
    {
        using var host = new TestHost("HeaderFooterTest");
        host.Until(() => StartupGame.CanTap("Buttons/Close"));
        Assert.False(StartupGame.CanTap("Footer/Frame/Buttons/Home"));
        host.Tap("Buttons/Close");
        host.Until(() => host.LogLines.Contains("CommonDialog Close!!"));
        Assert.Contains("PushButtonId=CLOSE", host.LogLines);
        Assert.True(StartupGame.CanTap("Footer/Frame/Buttons/Home"));
    }

    [Fact]
    public void Web_page_is_shown()
    {
        using var host = new TestHost();
        using var server = new TestServer();
        string previousHost = Settings.Host;
        Settings.Host = server.Address;
        Scenes.Load("WebViewTest");
        host.Until(() => SceneObject.Find<WebViewManager>() is { ViewActive: true });
        Settings.Host = previousHost;
    }
}
