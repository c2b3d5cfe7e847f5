using System.Numerics;

namespace Velmira.Tests.Startup;

/// <summary>Tests the menu and its smaller screens. Each test starts in the menu.</summary>
public sealed class MenuTests : ExistingPlayerTests
{
    /// <summary>Button in the footer. It can be tapped unless a dialog or a page is open.</summary>
    const string HomeTab = "Footer/Frame/Buttons/Home";

    public MenuTests()
    {
        game.Start();
        OpenMenuFromHome();
    }

    TestHost Host => game.Host;

    static UserData User => StartupGame.User;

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
            Open(button, scene);
            game.Tap(backButton);
            game.WaitForScene("Menu");
        }

        Open("Title", "Title");
    }

    [Fact]
    public void Official_site_opens_in_the_browser()
    {
        game.Tap("OfficialSite");

        Assert.Contains(Host.LogLines, static line => line.StartsWith("Opening http") && line.EndsWith(Settings.OfficialPage));
    }

    [Fact]
    public void Greeting_is_repeated_only_after_a_visit_to_the_home_screen()
    {
        const string Greeting = "VO_EX_016";
        Open("Option", "Option");
        game.Tap("Back");
        game.WaitForScene("Menu");
        Host.RunFrames();
        Assert.Single(Host.PlayedClips, Greeting);

        game.Tap("Back");
        game.WaitForScene("Home");
        OpenMenuFromHome();
        Host.RunFrames();
        Assert.Equal(2, Host.PlayedClips.Count(static clip => clip == Greeting));
    }

    [Fact]
    public void Support_form_receives_the_players_name_and_code()
    {
        game.Tap("Information");

        string nickname = Uri.EscapeDataString(PlayerName);
        string url = $"/support/inquiry.html?app_version={Device.AppVersion}&nickname={nickname}&userid={User.Profile.userCode}&device=";
        Assert.Contains(Host.LogLines, line => line.Contains(url));
    }

    [Fact]
    public void Dragging_across_the_marks_of_a_slider_sets_its_volume()
    {
        Open("Option", "Option");

        Host.Drag(GetTouchPoint("Bgm/mark1"), GetTouchPoint("Bgm/mark5"), frames: 30);

        Assert.Equal(5, User.BGMVolume);
        Assert.Equal("BGM 音量：5", Host.Text("Bgm/caption"));
    }

    [Fact]
    public void Drag_to_another_slider_changes_only_the_first()
    {
        Open("Option", "Option");
        int initialVoiceVolume = User.VoiceVolume;
        Assert.NotEqual(2, initialVoiceVolume);

        Host.Drag(GetTouchPoint("Se/mark2"), GetTouchPoint("Voice/mark2"));

        Assert.Equal(2, User.SEVolume);
        Assert.Equal(initialVoiceVolume, User.VoiceVolume);
    }

    [Fact]
    public void Volumes_take_effect_immediately_and_after_a_restart()
    {
        const float LoudestMark = 5;
        Open("Option", "Option");

        game.Tap("Bgm/mark5");
        game.Tap("Se/mark2");
        game.Tap("Voice/mark0");
        AssertVolumes(bgm: 5 / LoudestMark, soundEffects: 2 / LoudestMark, voice: 0);

        game.Restart();
        OpenMenuFromHome();
        AssertVolumes(bgm: 5 / LoudestMark, soundEffects: 2 / LoudestMark, voice: 0);

        static void AssertVolumes(float bgm, float soundEffects, float voice)
        {
            var sound = kx_uo.GetSound();
            Assert.Equal(bgm, sound.GetMasterVolumeBgm());
            Assert.Equal(soundEffects, sound.GetMasterVolumeSe());
            Assert.Equal(voice, sound.GetMasterVolumeVoice());
        }
    }

    [Fact]
    public void New_name_is_trimmed_and_shown_everywhere()
    {
        // Labels must show such text as it is, although it looks like markup or a format string.
        const string NewName = "[ff0000]{}";
        OpenNameDialog();

        ChangeName($" {NewName} ");

        Assert.Equal(NewName, Host.Text("UI_Pivot/UserName"));
        Assert.Equal(NewName, Host.Text("Header/Frame/Name"));
    }

    [Fact]
    public void Name_dialog_blocks_the_footer_until_the_name_has_changed()
    {
        Open("UserInfo", "UserInfo");
        Assert.True(StartupGame.CanTap(HomeTab));

        game.Tap("NameChange");
        Assert.False(StartupGame.CanTap(HomeTab));

        ChangeName("ゆめみ");
        Host.RunUntil(static () => StartupGame.CanTap(HomeTab));
    }

    [Fact]
    public void Pen_beside_the_name_focuses_the_field()
    {
        OpenNameDialog();

        Host.TapAt(Host.Get("Ui").Get<UiCamera>().ToPixel(Host.Get("Dialog/Pen").WorldPosition));

        Assert.Same(Host.Get("Dialog/InputName").Get<TextInput>(), TextInput.Current);
    }

    [Fact]
    public void Too_long_name_cannot_be_confirmed()
    {
        OpenNameDialog();
        Assert.True(Host.Get("Ui/Dialog/Ok").Active);

        game.Fill("Dialog/InputName", "ながすぎるなまえですよね");
        Host.RunFrames();

        Assert.False(Host.Get("Ui/Dialog/Ok").Active);
    }

    [Fact]
    public void Rejected_name_can_be_corrected()
    {
        const string ValidName = "ゆめみ";
        OpenNameDialog();
        game.Proxy.Fault = new("user/modify_name", $$"""{"state":{{net.TextReviewResult.Rejected}}}""");

        game.Fill("Dialog/InputName", "わるいこ");
        game.Tap("Dialog/Ok");
        string message = game.AnswerDialog("Ok");

        Assert.Equal(WebMasterData.Instance.GetMessage(MessageId.NameRejected), message);
        // The field contains the old name again.
        Host.RunUntil(() => Host.Text("Dialog/InputName") == PlayerName);
        Assert.Equal(PlayerName, Host.Get("Dialog/InputName").Get<TextInput>().Placeholder);

        game.Proxy.Fault = null;
        ChangeName(ValidName);
        Assert.Equal(ValidName, Host.Text("UI_Pivot/UserName"));
    }

    [Fact]
    public void Only_the_first_share_gives_stamina()
    {
        Open("UserInfo", "UserInfo");
        game.Tap("SNS");

        ShareEverywhere();

        Assert.Single(game.Proxy.RequestedPaths, "user/sns_recover_stamina");
        const string HoursMinutesSeconds = "[0-9]{2}:[0-9]{2}:[0-9]{2}$";
        Assert.Matches(HoursMinutesSeconds, Host.Text("SNSRoot/RemainingTime"));
    }

    [Fact]
    public void Post_for_sharing_contains_the_players_name()
    {
        Open("UserInfo", "UserInfo");
        game.Tap("SNS");

        game.Tap("SNSRoot/Post");
        Host.RunFrames(3);

        Assert.Contains(PlayerName, Device.Clipboard);
    }

    [Fact]
    public void Sharing_panel_blocks_the_header_until_it_is_closed()
    {
        Open("UserInfo", "UserInfo");
        Assert.True(StartupGame.CanTap("Stamina/Plus"));

        game.Tap("SNS");
        Assert.False(StartupGame.CanTap("Stamina/Plus"));

        // Sharing updates the header, which must stay blocked.
        ShareEverywhere();
        Assert.False(StartupGame.CanTap("Stamina/Plus"));

        game.Tap("SNSRoot/Close");
        Host.RunUntil(static () => StartupGame.CanTap("Stamina/Plus"));
    }

    [Fact]
    public void Share_dated_in_the_future_does_not_delay_the_next_reward()
    {
        Open("UserInfo", "UserInfo");
        game.Tap("SNS");
        ShareEverywhere();
        Assert.NotEqual("", Host.Text("SNSRoot/RemainingTime"));

        // The clock was a year ahead when the player shared the game, and has since been corrected.
        User.SnsRecoverInfo.recoverAt += (long)TimeSpan.FromDays(365).TotalSeconds;

        Host.RunUntil(() => Host.Text("SNSRoot/RemainingTime") == "");
    }

    /// <param name="keepsEmptyFrame">Whether the player has to close the frame around the page after the error.</param>
    [Theory]
    [InlineData("Agreement", "Agreement", "Terms", false)]
    [InlineData("HowTo", "HowToPlay", "BannerBase", true)]
    public void Web_page_can_be_reopened_after_a_network_error(string button, string scene, string pageButton, bool keepsEmptyFrame)
    {
        Open(button, scene);
        Device.IsOnline = false;
        game.Tap(pageButton);
        game.AnswerDialog("Ok");
        if (keepsEmptyFrame)
            game.Tap("Close");

        Device.IsOnline = true;
        game.Tap(pageButton);
        Host.RunUntil(() => SceneObject.Find<WebViewManager>().ViewActive);
    }

    [Theory]
    [InlineData("Agreement", "Agreement", "Terms")]
    [InlineData("HowTo", "HowToPlay", "BannerBase")]
    public void Open_web_page_blocks_the_footer(string button, string scene, string pageButton)
    {
        Open(button, scene);
        Assert.True(StartupGame.CanTap(HomeTab));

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
        Assert.Equal(WebMasterData.Instance.GetMessage(MessageId.InquiryHint), Host.Text("Message2"));

        game.Tap("Link");
        Host.RunUntil(() => SceneObject.Find<WebViewManager>().ViewActive);

        game.Tap("Back");
        game.WaitForScene("Menu");
    }

    [Fact]
    public void Clearing_the_cache_reloads_every_bundle_and_keeps_the_player()
    {
        Open("Title", "Title");
        // The title ignores taps until its music starts.
        Host.RunUntil(kx_uo.GetSound().IsBgmPlay);
        int initialRequests = CountBundleRequests();

        // The player first decides against it.
        OpenCacheDialogAndAnswer("No");
        OpenCacheDialogAndAnswer("Yes");
        game.Tap("Dialog2/Ok");
        game.WaitForScene("BundleLoading");
        game.WaitForScene("Title");

        Assert.Equal(2 * initialRequests, CountBundleRequests());
        game.TapUntilScene("Home");
        Assert.Equal(PlayerName, User.Profile.name);

        void OpenCacheDialogAndAnswer(string button)
        {
            game.Tap("ButtonTexture1");
            game.Tap("Dialog/" + button);
        }

        int CountBundleRequests() => game.Proxy.RequestedPaths.Count(static path => path.EndsWith(".assetBundle"));
    }

    void OpenMenuFromHome()
    {
        game.TapUntilScene("Home");
        game.Tap("MenuRoot/Menu");
        game.WaitForScene("Menu");
    }

    /// <summary>Taps a button in the menu and waits for its screen.</summary>
    void Open(string button, string scene)
    {
        game.Tap("Menues/" + button);
        game.WaitForScene(scene);
    }

    void OpenNameDialog()
    {
        Open("UserInfo", "UserInfo");
        game.Tap("NameChange");
    }

    /// <summary>Enters a valid name and waits until the dialog closes.</summary>
    void ChangeName(string name)
    {
        game.Fill("Dialog/InputName", name);
        game.Tap("Dialog/Ok");
        Host.RunUntil(() => !Host.Get("Ui/Dialog").Active);
    }

    /// <summary>Taps all buttons on the sharing panel.</summary>
    void ShareEverywhere()
    {
        foreach (string button in new[] { "Post", "Messenger", "Mail" })
        {
            game.Tap("SNSRoot/" + button);
            Host.RunFrames(3);
        }
    }

    Vector2 GetTouchPoint(string path) => TouchMap.FindTouchPoint(Host.Get(path), out _)!.Value;
}
