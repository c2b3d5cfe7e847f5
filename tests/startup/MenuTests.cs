namespace Velmira.Tests.Startup;

public sealed class MenuTests : IDisposable
{
    const string Tab = "Footer/Frame/Buttons/Home";

    readonly StartWorld world = new();

    public MenuTests()
    {
        using (var player = TestClient.AfterTutorial(world.Server))
            StartWorld.Know(player);
        world.Start();
        OpenMenu();
    }

    TestHost Host => world.Host;

    static UserData User => StartWorld.User;

    public void Dispose() => world.Dispose();

    [Fact]
    public void Every_button_leads_to_its_screen_and_back()
    {
        foreach (var (button, scene, back) in new[]
        {
            ("Gallery", "Gallery", "ButtonBack"), ("Music", "SoundCollection", "ButtonBack"), ("Friend", "FriendMenu", "BackButton"),
            ("UserInfo", "UserInfo", "Back"), ("HowTo", "HowToPlay", "Back"), ("Option", "Option", "Back"),
            ("TakeOver", "TakeOver", "PassFrame/Back"), ("Agreement", "Agreement", "Back"),
        })
        {
            world.Tap("Menues/" + button);
            world.See(scene);
            world.Tap(back);
            world.See("Menu");
        }
        Assert.Single(Host.Played, "VO_EX_016");

        world.Tap("Information");
        world.Tap("OfficialSite");
        Assert.Contains($"/support/inquiry.html?app_version={Device.AppVersion}&nickname=%E3%81%82%E3%81%8B%E3%82%8A&userid={User.Profile.userCode}&device=", string.Join('\n', Host.Logged));
        world.Tap("Back");
        world.See("Home");
        world.Tap("MenuRoot/Menu");
        world.See("Menu");
        Host.Frames();
        Assert.Equal(2, Host.Played.Count(static clip => clip == "VO_EX_016"));
        world.Tap("Menues/Title");
        world.See("Title");
    }

    [Fact]
    public void A_drag_sets_the_volume_of_its_slider_and_the_device_keeps_it()
    {
        world.Tap("Menues/Option");
        world.See("Option");
        Host.Drag(PlaceOf("Se/mark2"), PlaceOf("Voice/mark2"));
        Host.Drag(PlaceOf("Bgm/mark1"), PlaceOf("Bgm/mark5"), 30);
        Assert.Equal((5, 2, 3), (User.BGMVolume, User.SEVolume, User.VoiceVolume));
        world.Tap("Voice/mark0");
        Assert.Equal("BGM 音量：5", Host.Text("Bgm/caption"));
        Assert.Equal((1, 0.4f, 0), Volumes());

        world.Restart();
        OpenMenu();
        Assert.Equal((1, 0.4f, 0), Volumes());

        static (float, float, float) Volumes()
        {
            var sound = kx_uo.GetSound();
            return (sound.GetMasterVolumeBgm(), sound.GetMasterVolumeSe(), sound.GetMasterVolumeVoice());
        }
    }

    [Fact]
    public void The_name_is_changed_everywhere_unless_the_server_refuses_it()
    {
        world.Tap("Menues/UserInfo");
        world.See("UserInfo");
        Assert.True(StartWorld.CanTap(Tab));
        world.Tap("NameChange");
        Assert.False(StartWorld.CanTap(Tab));
        world.Wire.Fault = new("user/modify_name", """{"state":2}""");
        world.Fill("Dialog/InputName", "わるいこ");
        world.Tap("Dialog/Ok");
        Assert.Contains("べつのなまえ", world.Answer("Ok"));
        world.Wire.Fault = null;
        Host.Until(() => Host.Text("Dialog/InputName") == "あかり");
        Assert.Equal("あかり", Host.Get("Dialog/InputName").Get<TextInput>().Placeholder);

        world.Fill("Dialog/InputName", "ながすぎるなまえですよね");
        Host.Frames();
        Assert.False(Host.Get("Ui/Dialog/Ok").Active);
        world.Fill("Dialog/InputName", " [ff0000]{} ");
        world.Tap("Dialog/Ok");
        Host.Until(() => !Host.Get("Ui/Dialog").Active);
        Assert.Equal(("[ff0000]{}", "[ff0000]{}"), (Host.Text("UI_Pivot/UserName"), Host.Text("Header/Frame/Name")));
        Host.Until(static () => StartWorld.CanTap(Tab));
    }

    [Fact]
    public void Only_the_first_share_of_a_while_gives_stamina()
    {
        world.Tap("Menues/UserInfo");
        world.See("UserInfo");
        world.Tap("SNS");
        foreach (string way in new[] { "Post", "Messenger", "Mail" })
        {
            world.Tap("SNSRoot/" + way);
            Host.Frames(3);
        }
        Assert.Single(world.Wire.RequestedPaths, "user/sns_recover_stamina");
        Assert.Contains("あかり", Device.Clipboard);
        Assert.Matches("[0-9]{2}:[0-9]{2}:[0-9]{2}$", Host.Text("SNSRoot/RemainingTime"));
        Assert.False(StartWorld.CanTap("Stamina/Plus"));
        world.Tap("SNSRoot/Close");
        Host.Until(static () => StartWorld.CanTap("Stamina/Plus"));

        // The clock was a year ahead, and has been put right.
        User.SnsRecoverInfo.recoverAt += 365 * 86400;
        Host.Until(() => Host.Text("SNSRoot/RemainingTime") == "");
    }

    [Theory]
    [InlineData("Agreement", "Terms")]
    [InlineData("HowTo", "BannerBase")]
    public void Pages_cover_the_bars_and_can_be_tried_again_without_a_network(string button, string page)
    {
        world.Tap("Menues/" + button);
        Host.Until(() => Scenes.Active != "Menu");
        Device.Online = false;
        world.Tap(page);
        world.Answer("Ok");
        Device.Online = true;
        if (!StartWorld.CanTap(page))
            world.Tap("Close");
        world.Tap(page);
        Host.Until(() => SceneObject.Find<WebViewManager>().ViewActive);
        Assert.False(StartWorld.CanTap(Tab));
        world.Tap("Close");
        Host.Until(static () => StartWorld.CanTap(Tab));
    }

    [Fact]
    public void The_inquiry_screen_shows_a_page_and_leads_back()
    {
        NullScene.MoveNextScene("Inquiry");
        world.See("Inquiry");
        Assert.Contains("ユーザーID", Host.Text("Message2"));
        world.Tap("Link");
        Host.Until(() => SceneObject.Find<WebViewManager>().ViewActive);
        world.Tap("Back");
        world.See("Menu");
    }

    [Fact]
    public void Reading_the_data_again_fetches_every_bundle_and_keeps_the_player()
    {
        world.Tap("Menues/Title");
        world.See("Title");
        Host.Until(kx_uo.GetSound().IsBgmPlay);
        int before = Bundles();
        world.Tap("ButtonTexture1");
        world.Tap("Dialog/No");
        world.Tap("ButtonTexture1");
        world.Tap("Dialog/Yes");
        world.Tap("Dialog2/Ok");
        world.See("BundleLoading");
        world.See("Title");
        Assert.Equal(2 * before, Bundles());
        world.TouchTo("Home");
        Assert.Equal("あかり", User.Profile.name);
    }

    int Bundles() => world.Wire.RequestedPaths.Count(static path => path.EndsWith(".assetBundle"));

    void OpenMenu()
    {
        world.TouchTo("Home");
        world.Tap("MenuRoot/Menu");
        world.See("Menu");
    }

    System.Numerics.Vector2 PlaceOf(string path) => TouchMap.PlaceOn(Host.Get(path), out _)!.Value;
}
