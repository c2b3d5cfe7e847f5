using Velmira.Tests.Stage;

namespace Velmira.Tests.Startup;

/// <summary>
/// Tests the first start: the player accepts the terms, enters a name, chooses an idol and plays three tutorial stages.
/// </summary>
public sealed class FirstRunTests : IDisposable
{
    const string PlayerName = "ゆめみ";

    readonly StartupGame game = new();

    static UserData User => StartupGame.User;

    public void Dispose() => game.Dispose();

    [Fact]
    public void Tutorial_continues_after_a_restart_at_every_step()
    {
        const int StageCount = net.Tutorial.StepCount;
        game.Start();
        game.TapUntilScene("Title");
        Assert.False(game.Host.Get("UserID_Obj").Active);
        Register(PlayerName);

        RestartAndTapUntil("TutorialCharaSelect");
        Assert.Contains(PlayerName, game.Host.Text("MofuText"));
        ChooseIdol(2);
        Assert.Contains("VO_0002_10", game.Host.PlayedClips);
        Assert.Equal("crd_31_0002", CharacterData.Instance.Team.Deck[0].CardId);
        string code = User.Profile.userCode;

        for (int stage = 1; stage <= StageCount; stage++)
        {
            RestartAndTapUntil("TutorialMenu");
            SkipMofusLines();
            var openStages = Enumerable.Range(1, StageCount).Where(i => StartupGame.CanTap($"Banner{i}"));
            Assert.Equal([stage], openStages);
            game.Tap($"Banner{stage}");
            PlayStage(stage);
        }

        game.TapUntilScene("Home");

        RestartAndTapUntil("Home");
        Assert.Equal(code, User.Profile.userCode);
        Assert.Equal(PlayerName, User.Profile.name);
        Assert.Equal(StageCount, User.Profile.stepId);
    }

    [Theory]
    [InlineData("account/create")]
    [InlineData("account/login")]
    public void Registration_with_a_lost_response_can_be_retried(string path)
    {
        game.Start();
        game.TapUntilScene("Title");
        OpenNameInput();
        LoseResponse(path);

        EnterName(PlayerName);
        RetryAfterError();
        game.WaitForScene("TutorialCharaSelect");
        ChooseIdol(1);

        AssertCreatedOnce();
    }

    [Theory]
    [InlineData("user/modify_step")]
    [InlineData("user/profile")]
    public void Idol_choice_with_a_lost_response_can_be_retried(string path)
    {
        game.Start();
        game.TapUntilScene("Title");
        LoseResponse(path);
        Register(PlayerName);

        TapIdol(1);
        RetryAfterError();
        game.WaitForScene("TutorialMenu");

        AssertCreatedOnce();
    }

    [Fact]
    public void Account_whose_response_was_lost_is_restored_from_the_games_own_server()
    {
        RegisterAndRestartWithoutResponse(hasOwnServer: true);

        // The player doesn't have to register again.
        game.TapUntilScene("TutorialCharaSelect");

        AssertHasTheOnlyAccount();
        Assert.Contains(PlayerName, game.Host.Text("MofuText"));
    }

    [Fact]
    public void Account_whose_response_was_lost_is_reused_when_the_player_registers_again()
    {
        const string NewName = "ほのか";
        RegisterAndRestartWithoutResponse(hasOwnServer: false);

        Register(NewName);

        AssertHasTheOnlyAccount();
        Assert.Contains(NewName, game.Host.Text("MofuText"));
    }

    [Fact]
    public void Terms_can_be_read_after_a_network_error()
    {
        game.Start();
        game.TapUntilScene("UserPolicy");
        Device.IsOnline = false;
        game.Tap("AgreementButton");
        Assert.Contains("せつぞくをたしかめて", game.AnswerDialog("Ok"));
        game.WaitForScene("CoLogo");

        Device.IsOnline = true;
        game.TapUntilScene("Title");
        game.TapUntilScene("UserPolicy");
        game.Tap("PolicyCard/PolicyButton");
        game.Host.RunUntil(() => SceneObject.Find<WebViewManager>().ViewActive);
        Assert.False(StartupGame.CanTap("AgreementCheckButton"), "The page should block the buttons behind it.");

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
        game.Host.RunUntil(() => game.Host.Text("InputName") == "");

        game.Proxy.Fault = null;
        EnterName(PlayerName);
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

    /// <summary>The server processes the request, but its response gets lost.</summary>
    void LoseResponse(string path) => game.Proxy.Fault = new(path, ReachesServer: true);

    void RetryAfterError()
    {
        game.Host.RunUntil(() => CommonDialog.Instance.IsOpen());
        game.Proxy.Fault = null;
        game.AnswerDialog("Retry");
    }

    /// <summary>The game is closed before the response to the registration arrives.</summary>
    void RegisterAndRestartWithoutResponse(bool hasOwnServer)
    {
        game.Start();
        game.TapUntilScene("Title");
        OpenNameInput();
        LoseResponse("account/create");
        EnterName(PlayerName);
        game.Host.RunUntil(() => CommonDialog.Instance.IsOpen());

        game.Proxy.Fault = null;
        game.HasEmbeddedServer = hasOwnServer;
        game.Restart();
        game.TapUntilScene("Title");
    }

    void AssertHasTheOnlyAccount()
    {
        Assert.Equal(Server.World.FirstUserId, User.AccountId);
        Assert.Equal(User.AccountId, game.Server.GetLastPlayer()!.Value.AccountId);
    }

    /// <summary>Checks that the retry hasn't created a second account or more cards.</summary>
    void AssertCreatedOnce()
    {
        using var nextPlayer = TestClient.CreateNewPlayer(game.Server);
        Assert.Equal(User.AccountId + 1, nextPlayer.AccountId);
        Assert.Equal(nextPlayer.GetProfile().cards.Count, User.CardInfo.Count);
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
        SkipMofusLines();
        game.Tap($"Chara{number}/Collider");
        game.Tap("Buttons/Ok");
        // Skip the idol's greeting and Mofu's last line.
        game.Tap("FullScreenButton");
        game.Tap("FullScreenButton");
    }

    /// <summary>Taps until the mascot has said everything. The buttons can't be tapped before.</summary>
    void SkipMofusLines()
    {
        while (game.Host.Get("FullScreenButton").Active)
            game.Tap("FullScreenButton");
    }

    void ChooseIdol(int number)
    {
        TapIdol(number);
        game.WaitForScene("TutorialMenu");
    }
}
