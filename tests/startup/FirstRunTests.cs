using Velmira.Tests.Stage;

namespace Velmira.Tests.Startup;

public sealed class FirstRunTests : IDisposable
{
    readonly StartupGame game = new();

    static UserData User => StartupGame.User;

    public void Dispose() => game.Dispose();

    [Fact]
    public void Tutorial_continues_after_a_restart_at_every_step()
    {
        game.Start();
        game.TapUntilScene("Title");
        Assert.False(game.Host.Get("UserID_Obj").Active);
        Register("ゆめみ");

        RestartAndTapUntil("TutorialCharaSelect");
        Assert.Contains("ゆめみ", game.Host.Text("MofuText"));
        ChooseIdol(2);
        Assert.Contains("VO_0002_10", game.Host.PlayedClips);
        Assert.Equal("crd_31_0002", CharacterData.Instance.Team.Deck[0].CardId);
        string code = User.Profile.userCode;

        for (int stage = 1; stage <= 3; stage++)
        {
            RestartAndTapUntil("TutorialMenu");
            while (game.Host.Get("FullScreenButton").Active)
                game.Tap("FullScreenButton");
            var openStages = Enumerable.Range(1, 3).Where(i => StartupGame.CanTap($"Banner{i}"));
            Assert.Equal([stage], openStages);
            game.Tap($"Banner{stage}");
            PlayStage(stage);
        }

        game.TapUntilScene("Home");

        RestartAndTapUntil("Home");
        Assert.Equal(code, User.Profile.userCode);
        Assert.Equal("ゆめみ", User.Profile.name);
        Assert.Equal(3, User.Profile.stepId);
    }

    /// <summary>The server processes the request, but its response gets lost.</summary>
    [Theory]
    [InlineData("account/create")]
    [InlineData("account/login")]
    [InlineData("user/modify_step")]
    [InlineData("user/profile")]
    public void Retrying_after_a_lost_response_has_no_effect_on_the_server(string path)
    {
        game.Start();
        game.TapUntilScene("Title");
        game.Proxy.Fault = new(path, ReachesServer: true);
        bool isRegistration = path.StartsWith("account");
        if (isRegistration)
        {
            OpenNameInput();
            EnterName("ゆめみ");
            RetryAfterError();
            game.WaitForScene("TutorialCharaSelect");
            ChooseIdol(1);
        }
        else
        {
            Register("ゆめみ");
            TapIdol(1);
            RetryAfterError();
        }

        game.WaitForScene("TutorialMenu");

        // The next account has the next ID and the same number of cards, so the server hasn't created anything twice.
        using var nextPlayer = TestClient.CreateNewPlayer(game.Server);
        Assert.Equal(User.AccountId + 1, nextPlayer.AccountId);
        Assert.Equal(User.CardInfo.Count, nextPlayer.GetProfile().cards.Count);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Restart_after_a_lost_response_creates_no_second_account(bool hasOwnServer)
    {
        game.Start();
        game.TapUntilScene("Title");
        game.Proxy.Fault = new("account/create", ReachesServer: true);
        OpenNameInput();
        EnterName("ゆめみ");
        game.Host.RunUntil(() => CommonDialog.Instance.IsOpen());
        game.Proxy.Fault = null;

        game.HasEmbeddedServer = hasOwnServer;
        game.Restart();
        game.TapUntilScene("Title");
        if (hasOwnServer)
        {
            // The game has restored the account, so the player doesn't register again.
            game.TapUntilScene("TutorialCharaSelect");
            Assert.Contains("ゆめみ", game.Host.Text("MofuText"));
        }
        else
        {
            Register("ほのか");
            Assert.Contains("ほのか", game.Host.Text("MofuText"));
        }

        Assert.Equal(game.Server.GetLastPlayer()!.Value.AccountId, User.AccountId);
        Assert.Equal(Server.World.FirstUserId, User.AccountId);
    }

    [Fact]
    public void Terms_can_be_read_after_a_network_error()
    {
        game.Start();
        game.TapUntilScene("UserPolicy");
        Device.IsOnline = false;
        game.Tap("AgreementButton");
        Assert.Contains("電波のよいところ", game.AnswerDialog("Ok"));
        game.WaitForScene("CoLogo");
        Device.IsOnline = true;

        game.TapUntilScene("Title");
        game.TapUntilScene("UserPolicy");
        game.Tap("PolicyCard/PolicyButton");
        game.Host.RunUntil(() => SceneObject.Find<WebViewManager>().ViewActive);
        // The page blocks the buttons behind it.
        Assert.False(StartupGame.CanTap("AgreementCheckButton"));
        game.Tap("CloseButton");
        Assert.True(StartupGame.CanTap("AgreementCheckButton"));
    }

    [Fact]
    public void Rejected_name_can_be_changed()
    {
        game.Start();
        game.TapUntilScene("Title");
        OpenNameInput();
        game.Proxy.Fault = new("account/create", $$"""{"state":{{net.TextState.Rejected}}}""");
        EnterName("だめなこ");
        Assert.Contains("べつのなまえ", game.AnswerDialog("Ok"));
        game.Proxy.Fault = null;
        game.Host.RunUntil(() => game.Host.Text("InputName") == "");
        EnterName("ゆめみ");
        game.WaitForScene("TutorialCharaSelect");
    }

    void PlayStage(int stage)
    {
        var steps = new StageSteps(game);
        steps.OpenTeamPanel();
        Assert.Equal($"stg_50_000{stage}", PazzleEntrance.StoryId);
        Assert.False(StartupGame.CanTap("ItemGrid/ItemBase"));
        game.Tap("StartButton");
        game.WaitForScene("TutorialPazzle");
        while (!StartupGame.CanTap("ButtonFinish"))
            game.Tap("ButtonNext");
        game.Tap("ButtonFinish");
        steps.WaitForPuzzle();
        // The third stage must open even if the player fails the second one.
        int score = stage == 2 ? 0 : 20_000;
        StageSteps.EndPuzzle(score);
        steps.FinishResult("TutorialMenu");
    }

    void RetryAfterError()
    {
        game.Host.RunUntil(() => CommonDialog.Instance.IsOpen());
        game.Proxy.Fault = null;
        game.AnswerDialog("Retry");
    }

    void RestartAndTapUntil(string scene)
    {
        game.Restart();
        game.TapUntilScene("Title");
        game.TapUntilScene(scene);
    }

    void OpenNameInput()
    {
        game.TapUntilScene("UserPolicy");
        game.Tap("AgreementCheckButton");
        Assert.False(StartupGame.CanTap("AgreeButton"));
        game.Tap("PolicyCheckButton");
        game.Tap("AgreeButton");
        game.TapUntilScene("RegisterName");
    }

    /// <summary>Types a name and taps the button before the input method has committed the text.</summary>
    void EnterName(string name)
    {
        game.Host.Tap("InputName");
        Input.Enqueue(new InputEvent(InputKind.Compose, Text: name));
        game.Tap("DecideButton");
    }

    void Register(string name)
    {
        OpenNameInput();
        EnterName(name);
        game.WaitForScene("TutorialCharaSelect");
    }

    void TapIdol(int number)
    {
        while (game.Host.Get("FullScreenButton").Active)
            game.Tap("FullScreenButton");
        game.Tap($"Chara{number}/Collider");
        game.Tap("Buttons/Ok");
        game.Tap("FullScreenButton");
        game.Tap("FullScreenButton");
    }

    void ChooseIdol(int number)
    {
        TapIdol(number);
        game.WaitForScene("TutorialMenu");
    }
}
