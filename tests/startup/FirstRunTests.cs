using Velmira.Tests.Stage;

namespace Velmira.Tests.Startup;

public sealed class FirstRunTests : IDisposable
{
    readonly StartWorld world = new();

    static UserData User => StartWorld.User;

    public void Dispose() => world.Dispose();

    [Fact]
    public void A_new_player_comes_home_even_when_closing_the_game_at_every_step()
    {
        world.Start();
        world.TouchTo("Title");
        Assert.False(world.Host.Get("UserID_Obj").Active);
        Register("ゆめみ");

        Reopen("TutorialCharaSelect");
        Assert.Contains("ゆめみ", world.Host.Text("MofuText"));
        ChooseIdol(2);
        Assert.Contains("VO_0002_10", world.Host.Played);
        Assert.Equal("crd_31_0002", CharacterData.Instance.Team.Deck[0].CardId);
        string code = User.Profile.userCode;

        for (int stage = 1; stage <= 3; stage++)
        {
            Reopen("TutorialMenu");
            while (world.Host.Get("FullScreenButton").Active)
                world.Tap("FullScreenButton");
            Assert.Equal([stage], Enumerable.Range(1, 3).Where(i => StartWorld.CanTap($"Banner{i}")));
            world.Tap($"Banner{stage}");
            PlayStage(stage);
        }
        world.TouchTo("Home");

        Reopen("Home");
        Assert.Equal((code, "ゆめみ", 3), (User.Profile.userCode, User.Profile.name, User.Profile.stepId));
    }

    /// <summary>The server does everything that it is asked, but the player sees nothing of it at first.</summary>
    [Theory]
    [InlineData("account/create")]
    [InlineData("account/login")]
    [InlineData("user/modify_step")]
    [InlineData("user/profile")]
    public void What_got_lost_on_the_way_back_is_not_done_twice(string path)
    {
        world.Start();
        world.TouchTo("Title");
        world.Wire.Fault = new(path, Arrives: true);
        bool early = path.StartsWith("account");
        if (early)
        {
            GoToRegister();
            TypeName("ゆめみ");
            Retry();
            world.See("TutorialCharaSelect");
            ChooseIdol(1);
        }
        else
        {
            Register("ゆめみ");
            TapIdol(1);
            Retry();
        }
        world.See("TutorialMenu");
        using var next = TestClient.NewPlayer(world.Server);
        Assert.Equal((User.AccountId + 1, User.CardInfo.Count), (next.AccountId, next.Profile().cards.Count));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_game_that_ended_before_it_heard_of_its_account_finds_it_again(bool serverIsOwn)
    {
        world.Start();
        world.TouchTo("Title");
        world.Wire.Fault = new("account/create", Arrives: true);
        GoToRegister();
        TypeName("ゆめみ");
        world.Host.Until(() => CommonDialog.Instance.IsOpen());
        world.Wire.Fault = null;

        world.ServerIsOwn = serverIsOwn;
        world.Restart();
        world.TouchTo("Title");
        if (serverIsOwn)
            world.TouchTo("TutorialCharaSelect");
        else
            Register("ほのか");
        Assert.Contains(serverIsOwn ? "ゆめみ" : "ほのか", world.Host.Text("MofuText"));
        Assert.Equal(world.Server.LastPlayer()!.Value.AccountId, User.AccountId);
        Assert.Equal(Server.World.FirstUserId, User.AccountId);
    }

    [Fact]
    public void Terms_that_cannot_be_read_lead_back_to_the_start()
    {
        world.Start();
        world.TouchTo("UserPolicy");
        Device.Online = false;
        world.Tap("AgreementButton");
        Assert.Contains("電波のよいところ", world.Answer("Ok"));
        world.See("CoLogo");
        Device.Online = true;
        world.TouchTo("Title");
        world.TouchTo("UserPolicy");
        world.Tap("PolicyCard/PolicyButton");
        world.Host.Until(() => SceneObject.Find<WebViewManager>().ViewActive);
        Assert.False(StartWorld.CanTap("AgreementCheckButton"));
        world.Tap("CloseButton");
        Assert.True(StartWorld.CanTap("AgreementCheckButton"));
    }

    [Fact]
    public void A_refused_name_can_be_changed()
    {
        world.Start();
        world.TouchTo("Title");
        GoToRegister();
        world.Wire.Fault = new("account/create", """{"state":2}""");
        TypeName("だめなこ");
        Assert.Contains("べつのなまえ", world.Answer("Ok"));
        world.Wire.Fault = null;
        world.Host.Until(() => world.Host.Text("InputName") == "");
        TypeName("ゆめみ");
        world.See("TutorialCharaSelect");
    }

    /// <summary>Reads the explanations and plays. The next stage opens whether this one was cleared or not.</summary>
    void PlayStage(int stage)
    {
        var steps = new StageSteps(world);
        steps.ChooseTeam();
        Assert.Equal($"stg_50_000{stage}", PazzleEntrance.StoryId);
        Assert.False(StartWorld.CanTap("ItemGrid/ItemBase"));
        world.Tap("StartButton");
        world.See("TutorialPazzle");
        while (!StartWorld.CanTap("ButtonFinish"))
            world.Tap("ButtonNext");
        world.Tap("ButtonFinish");
        steps.AwaitPuzzle();
        StageSteps.End(stage == 2 ? 0 : 20_000);
        steps.Leave("TutorialMenu");
    }

    void Retry()
    {
        world.Host.Until(() => CommonDialog.Instance.IsOpen());
        world.Wire.Fault = null;
        world.Answer("Retry");
    }

    /// <summary>Closes the game; the title leads back to where the player was.</summary>
    void Reopen(string scene)
    {
        world.Restart();
        world.TouchTo("Title");
        world.TouchTo(scene);
    }

    void GoToRegister()
    {
        world.TouchTo("UserPolicy");
        world.Tap("AgreementCheckButton");
        Assert.False(StartWorld.CanTap("AgreeButton"));
        world.Tap("PolicyCheckButton");
        world.Tap("AgreeButton");
        world.TouchTo("RegisterName");
    }

    /// <summary>The last word is left to the input method.</summary>
    void TypeName(string name)
    {
        world.Host.Tap("InputName");
        Input.Feed(new InputEvent(InputKind.Compose, Text: name));
        world.Tap("DecideButton");
    }

    void Register(string name)
    {
        GoToRegister();
        TypeName(name);
        world.See("TutorialCharaSelect");
    }

    void TapIdol(int number)
    {
        while (world.Host.Get("FullScreenButton").Active)
            world.Tap("FullScreenButton");
        world.Tap($"Chara{number}/Collider");
        world.Tap("Buttons/Ok");
        world.Tap("FullScreenButton");
        world.Tap("FullScreenButton");
    }

    void ChooseIdol(int number)
    {
        TapIdol(number);
        world.See("TutorialMenu");
    }
}
