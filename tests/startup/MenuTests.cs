namespace Velmira.Tests.Startup;

public sealed class MenuTests : IDisposable
{
    const string HomeTab = "Footer/Frame/Buttons/Home";

    readonly StartupGame game = new();

    public MenuTests()
    {
        using (var player = TestClient.CreatePlayerAfterTutorial(game.Server))
            StartupGame.SaveAccount(player);
        game.Start();
        OpenMenu();
    }

    TestHost Host => game.Host;

    static UserData User => StartupGame.User;

    public void Dispose() => game.Dispose();

    [Fact]
    public void Every_button_opens_its_screen()
    {
        foreach (var (button, scene, backButton) in new[]
        {
            ("Gallery", "Gallery", "ButtonBack"), ("Music", "SoundCollection", "ButtonBack"), ("Friend", "FriendMenu", "BackButton"),
            ("UserInfo", "UserInfo", "Back"), ("HowTo", "HowToPlay", "Back"), ("Option", "Option", "Back"),
            ("TakeOver", "TakeOver", "PassFrame/Back"), ("Agreement", "Agreement", "Back"),
        })
        {
            game.Tap("Menues/" + button);
            game.WaitForScene(scene);
            game.Tap(backButton);
            game.WaitForScene("Menu");
        }
        // The greeting is repeated only after the player has visited the home screen.
        Assert.Single(Host.PlayedClips, "VO_EX_016");

        game.Tap("Information");
        game.Tap("OfficialSite");
        string encodedName = Uri.EscapeDataString("あかり");
        string inquiryUrl = $"/support/inquiry.html?app_version={Device.AppVersion}&nickname={encodedName}&userid={User.Profile.userCode}&device=";
        Assert.Contains(Host.LogLines, line => line.Contains(inquiryUrl));

        game.Tap("Back");
        game.WaitForScene("Home");
        game.Tap("MenuRoot/Menu");
        game.WaitForScene("Menu");
        Host.RunFrames();
        Assert.Equal(2, Host.PlayedClips.Count(static clip => clip == "VO_EX_016"));
        game.Tap("Menues/Title");
        game.WaitForScene("Title");
    }

    [Fact]
    public void Dragging_a_slider_sets_and_saves_its_volume()
    {
        game.Tap("Menues/Option");
        game.WaitForScene("Option");
        Host.Drag(GetTouchPoint("Se/mark2"), GetTouchPoint("Voice/mark2"));
        Host.Drag(GetTouchPoint("Bgm/mark1"), GetTouchPoint("Bgm/mark5"), 30);
        Assert.Equal(5, User.BGMVolume);
        Assert.Equal(2, User.SEVolume);
        Assert.Equal(3, User.VoiceVolume);
        game.Tap("Voice/mark0");
        Assert.Equal("BGM 音量：5", Host.Text("Bgm/caption"));
        Assert.Equal((1, 0.4f, 0), GetVolumes());

        game.Restart();
        OpenMenu();
        Assert.Equal((1, 0.4f, 0), GetVolumes());

        static (float, float, float) GetVolumes()
        {
            var sound = kx_uo.GetSound();
            return (sound.GetMasterVolumeBgm(), sound.GetMasterVolumeSe(), sound.GetMasterVolumeVoice());
        }
    }

    [Fact]
    public void Name_changes_unless_the_server_rejects_it()
    {
        game.Tap("Menues/UserInfo");
        game.WaitForScene("UserInfo");
        Assert.True(StartupGame.CanTap(HomeTab));
        game.Tap("NameChange");
        Assert.False(StartupGame.CanTap(HomeTab));
        game.Proxy.Fault = new("user/modify_name", $$"""{"state":{{net.TextState.Rejected}}}""");
        game.Fill("Dialog/InputName", "わるいこ");
        game.Tap("Dialog/Ok");
        Assert.Contains("べつのなまえ", game.AnswerDialog("Ok"));
        game.Proxy.Fault = null;
        Host.RunUntil(() => Host.Text("Dialog/InputName") == "あかり");
        Assert.Equal("あかり", Host.Get("Dialog/InputName").Get<TextInput>().Placeholder);

        game.Fill("Dialog/InputName", "ながすぎるなまえですよね");
        Host.RunFrames();
        Assert.False(Host.Get("Ui/Dialog/Ok").Active);
        game.Fill("Dialog/InputName", " [ff0000]{} ");
        game.Tap("Dialog/Ok");
        Host.RunUntil(() => !Host.Get("Ui/Dialog").Active);
        Assert.Equal("[ff0000]{}", Host.Text("UI_Pivot/UserName"));
        Assert.Equal("[ff0000]{}", Host.Text("Header/Frame/Name"));
        Host.RunUntil(static () => StartupGame.CanTap(HomeTab));
    }

    [Fact]
    public void Only_the_first_share_gives_stamina()
    {
        game.Tap("Menues/UserInfo");
        game.WaitForScene("UserInfo");
        game.Tap("SNS");
        foreach (string button in new[] { "Post", "Messenger", "Mail" })
        {
            game.Tap("SNSRoot/" + button);
            Host.RunFrames(3);
        }

        Assert.Single(game.Proxy.RequestedPaths, "user/sns_recover_stamina");
        Assert.Contains("あかり", Device.Clipboard);
        Assert.Matches("[0-9]{2}:[0-9]{2}:[0-9]{2}$", Host.Text("SNSRoot/RemainingTime"));
        Assert.False(StartupGame.CanTap("Stamina/Plus"));
        game.Tap("SNSRoot/Close");
        Host.RunUntil(static () => StartupGame.CanTap("Stamina/Plus"));

        // Simulate a clock that was a year ahead when the player shared the game, and has since been corrected.
        User.SnsRecoverInfo.recoverAt += 365 * 86400;
        Host.RunUntil(() => Host.Text("SNSRoot/RemainingTime") == "");
    }

    [Theory]
    [InlineData("Agreement", "Terms")]
    [InlineData("HowTo", "BannerBase")]
    public void Web_page_can_be_reopened_after_a_network_error(string menuButton, string pageButton)
    {
        game.Tap("Menues/" + menuButton);
        Host.RunUntil(() => Scenes.Active != "Menu");
        Device.IsOnline = false;
        game.Tap(pageButton);
        game.AnswerDialog("Ok");
        Device.IsOnline = true;
        if (!StartupGame.CanTap(pageButton))
            game.Tap("Close");
        game.Tap(pageButton);
        Host.RunUntil(() => SceneObject.Find<WebViewManager>().ViewActive);
        Assert.False(StartupGame.CanTap(HomeTab));
        game.Tap("Close");
        Host.RunUntil(static () => StartupGame.CanTap(HomeTab));
    }

    [Fact]
    public void Inquiry_screen_opens_a_page_and_goes_back()
    {
        NullScene.MoveNextScene("Inquiry");
        game.WaitForScene("Inquiry");
        Assert.Contains("ユーザーID", Host.Text("Message2"));
        game.Tap("Link");
        Host.RunUntil(() => SceneObject.Find<WebViewManager>().ViewActive);
        game.Tap("Back");
        game.WaitForScene("Menu");
    }

    [Fact]
    public void Clearing_the_cache_reloads_every_bundle_and_keeps_the_player()
    {
        game.Tap("Menues/Title");
        game.WaitForScene("Title");
        Host.RunUntil(kx_uo.GetSound().IsBgmPlay);
        int initialRequests = CountBundleRequests();
        game.Tap("ButtonTexture1");
        game.Tap("Dialog/No");
        game.Tap("ButtonTexture1");
        game.Tap("Dialog/Yes");
        game.Tap("Dialog2/Ok");
        game.WaitForScene("BundleLoading");
        game.WaitForScene("Title");
        Assert.Equal(2 * initialRequests, CountBundleRequests());
        game.TapUntilScene("Home");
        Assert.Equal("あかり", User.Profile.name);
    }

    int CountBundleRequests() => game.Proxy.RequestedPaths.Count(static path => path.EndsWith(".assetBundle"));

    void OpenMenu()
    {
        game.TapUntilScene("Home");
        game.Tap("MenuRoot/Menu");
        game.WaitForScene("Menu");
    }

    System.Numerics.Vector2 GetTouchPoint(string path) => TouchMap.FindTouchPoint(Host.Get(path), out _)!.Value;
}
