namespace Velmira.Tests.Startup;

/// <summary>
/// Tests the scenes that only developers open. <c>dotnet run --project tests -- DialogTest</c> opens one of them in a
/// window.
/// </summary>
public class DeveloperSceneTests
{
    [Theory]
    [InlineData("LoadingTest", "Buttons/Ok")]
    [InlineData("DialogTest", "Buttons/Close")]
    public void Scene_reopens_its_dialog_after_the_button_closes_it(string scene, string button)
    {
        using var host = new TestHost(scene);
        CloseDialog();
        CloseDialog();

        void CloseDialog()
        {
            host.RunUntil(() => StartupGame.CanTap(button));
            host.Tap(button);
            host.RunUntil(() => !CommonDialog.Instance.IsOpen());
        }
    }

    /// <summary>Designers open these scenes without a player or master data.</summary>
    [Theory]
    [InlineData("TutorialCharaSelect")]
    [InlineData("TutorialMenu")]
    public void Tutorial_screen_shows_sample_texts_without_a_player(string scene)
    {
        const int MaxLines = 4;
        using var host = new TestHost(scene);

        for (int line = 0; line < MaxLines; line++)
        {
            host.RunFrames(60);
            Assert.NotEqual("", host.Text("MofuText"));
            // After the last line, the player has to choose something instead.
            if (StartupGame.CanTap("FullScreenButton"))
                host.Tap("FullScreenButton");
        }
    }

    [Fact]
    public void Idol_selection_shows_sample_images_without_a_player()
    {
        using var host = new TestHost("TutorialCharaSelect");

        Assert.All(SceneObject.Find<TutorialCharaSelectMain>().Chara, static idol => Assert.NotNull(idol.Picture.Texture));
    }

    [Fact]
    public void Open_dialog_blocks_the_footer()
    {
        using var host = new TestHost("HeaderFooterTest");
        host.RunUntil(() => StartupGame.CanTap("Buttons/Close"));
        Assert.False(StartupGame.CanTap("Footer/Frame/Buttons/Home"));

        host.Tap("Buttons/Close");
        host.RunUntil(() => host.LogLines.Contains("CommonDialog Close!!"));
        Assert.Contains("PushButtonId=CLOSE", host.LogLines);
        Assert.True(StartupGame.CanTap("Footer/Frame/Buttons/Home"));
    }

    [Fact]
    public void Web_view_scene_shows_a_page()
    {
        using var host = new TestHost();
        using var server = new TestServer();
        string previousHost = Settings.Host;
        Settings.Host = server.Address;

        Scenes.Load("WebViewTest");
        host.RunUntil(() => SceneObject.Find<WebViewManager>() is { ViewActive: true });

        Settings.Host = previousHost;
    }
}
