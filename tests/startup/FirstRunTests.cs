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
        Register(PlayerName);

        game.Restart();
        game.TapUntilScene("TutorialCharaSelect");
        ChooseIdol(1);
        string code = User.Profile.userCode;

        for (int stage = 1; stage <= StageCount; stage++)
        {
            game.Restart();
            game.TapUntilScene("TutorialMenu");
            SkipMofusLines();
            var openStages = Enumerable.Range(1, StageCount).Where(i => StartupGame.CanTap($"Banner{i}"));
            Assert.Equal([stage], openStages);
            game.Tap($"Banner{stage}");
            PlayStage(stage);
        }

        game.TapUntilScene("Home");

        game.Restart();
        game.TapUntilScene("Home");
        Assert.Equal(code, User.Profile.userCode);
        Assert.Equal(PlayerName, User.Profile.name);
        Assert.Equal(StageCount, User.Profile.stepId);
    }

    [Fact]
    public void Title_shows_no_user_ID_before_the_registration()
    {
        game.Start();
        game.TapUntilScene("Title");

        Assert.False(game.Host.Get("UserID_Obj").Active);
    }

    [Fact]
    public void Mofu_greets_the_new_player_by_name()
    {
        game.Start();

        Register(PlayerName);

        Assert.Contains(PlayerName, game.Host.Text("MofuText"));
    }

    [Fact]
    public void Chosen_idol_speaks_and_leads_the_team()
    {
        const int Idol = 2;
        const string VoiceLine = "VO_0002_10", Card = "crd_31_0002";
        game.Start();
        Register(PlayerName);

        ChooseIdol(Idol);

        Assert.Contains(VoiceLine, game.Host.PlayedClips);
        Assert.Equal(Card, CharacterData.Instance.Team.Deck[0].CardId);
    }

    [Theory]
    [InlineData("account/create")]
    [InlineData("account/login")]
    public void Registration_with_a_lost_response_can_be_retried(string path)
    {
        game.Start();
        OpenNameInput();
        LoseResponse(path);

        EnterName(PlayerName);
        RetryAfterError();
        game.WaitForScene("TutorialCharaSelect");
        ChooseIdol(1);

        AssertAccountCreatedOnce();
    }

    [Theory]
    [InlineData("user/modify_step")]
    [InlineData("user/profile")]
    public void Idol_choice_with_a_lost_response_can_be_retried(string path)
    {
        game.Start();
        Register(PlayerName);
        LoseResponse(path);

        TapIdol(1);
        RetryAfterError();
        game.WaitForScene("TutorialMenu");

        AssertAccountCreatedOnce();
    }

    [Fact]
    public void Account_created_before_a_crash_is_restored_from_the_embedded_server()
    {
        game.HasEmbeddedServer = true;
        CrashDuringRegistrationAndRestart();

        // The player doesn't have to register again.
        game.TapUntilScene("TutorialCharaSelect");

        AssertHasTheOnlyAccount();
        Assert.Contains(PlayerName, game.Host.Text("MofuText"));
    }

    [Fact]
    public void Account_created_before_a_crash_is_reused_when_the_player_registers_again()
    {
        const string NewName = "ほのか";
        CrashDuringRegistrationAndRestart();

        Register(NewName);

        AssertHasTheOnlyAccount();
        Assert.Contains(NewName, game.Host.Text("MofuText"));
    }

    [Fact]
    public void Network_error_while_opening_the_terms_restarts_the_game()
    {
        game.Start();
        game.TapUntilScene("UserPolicy");
        Device.IsOnline = false;

        game.Tap("AgreementButton");
        string message = game.AnswerDialog("Ok");

        Assert.Equal(WebMasterData.Instance.GetMessage(MessageId.PageUnavailableBody), message);
        game.WaitForScene("CoLogo");

        // The terms can be opened now.
        Device.IsOnline = true;
        game.TapUntilScene("UserPolicy");
        game.Tap("AgreementButton");
        game.Host.RunUntil(() => SceneObject.Find<WebViewManager>().ViewActive);
    }

    [Fact]
    public void Open_privacy_policy_blocks_the_buttons_behind_it()
    {
        game.Start();
        game.TapUntilScene("UserPolicy");
        Assert.True(StartupGame.CanTap("AgreementCheckButton"));

        game.Tap("PolicyCard/PolicyButton");
        game.Host.RunUntil(() => SceneObject.Find<WebViewManager>().ViewActive);
        Assert.False(StartupGame.CanTap("AgreementCheckButton"));

        game.Tap("CloseButton");
        Assert.True(StartupGame.CanTap("AgreementCheckButton"));
    }

    [Fact]
    public void Player_must_accept_both_the_terms_and_the_privacy_policy()
    {
        game.Start();
        game.TapUntilScene("UserPolicy");

        game.Tap("AgreementCheckButton");
        Assert.False(StartupGame.CanTap("AgreeButton"));

        game.Tap("PolicyCheckButton");
        Assert.True(StartupGame.CanTap("AgreeButton"));
    }

    [Fact]
    public void Rejected_name_can_be_changed()
    {
        game.Start();
        OpenNameInput();
        game.Proxy.Fault = new("account/create", $$"""{"state":{{net.TextReviewResult.Rejected}}}""");

        EnterName("だめなこ");
        string message = game.AnswerDialog("Ok");
        Assert.Equal(WebMasterData.Instance.GetMessage(MessageId.NameRejected), message);
        game.Host.RunUntil(() => game.Host.Text("InputName") == "");

        game.Proxy.Fault = null;
        EnterName(PlayerName);
        game.WaitForScene("TutorialCharaSelect");
    }

    /// <summary>Plays a tutorial stage. Checks that the right stage has been opened, without any items to use.</summary>
    void PlayStage(int stage)
    {
        var steps = new StageSteps(game);
        steps.OpenTeamPanel();
        Assert.Equal($"stg_50_000{stage}", PazzleEntrance.StoryId);
        Assert.False(StartupGame.CanTap("ItemGrid/ItemBase"));
        game.Tap("StartButton");

        // Read the instructions.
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

    /// <summary>Until the fault is removed, the server processes this request, but its response gets lost.</summary>
    void LoseResponse(string path) => game.Proxy.Fault = new(path, ReachesServer: true);

    void RetryAfterError()
    {
        game.Host.RunUntil(() => CommonDialog.Instance.IsOpen());
        game.Proxy.Fault = null;
        game.AnswerDialog("Retry");
    }

    /// <summary>
    /// Registers a player, but ends the game before it receives the new account from the server. Then restarts it.
    /// </summary>
    void CrashDuringRegistrationAndRestart()
    {
        game.Start();
        OpenNameInput();
        LoseResponse("account/create");
        EnterName(PlayerName);
        game.Host.RunUntil(() => CommonDialog.Instance.IsOpen());

        game.Proxy.Fault = null;
        game.Restart();
    }

    /// <summary>Checks that the player uses the first and only account on the server.</summary>
    void AssertHasTheOnlyAccount()
    {
        Assert.Equal(Server.World.FirstUserId, User.AccountId);
        Assert.Equal(User.AccountId, game.Server.GetLastPlayer()!.Value.AccountId);
    }

    /// <summary>Checks that the retry hasn't created a second account or more cards.</summary>
    void AssertAccountCreatedOnce()
    {
        using var nextPlayer = TestClient.CreateNewPlayer(game.Server);
        Assert.Equal(User.AccountId + 1, nextPlayer.AccountId);
        Assert.Equal(nextPlayer.GetProfile().cards.Count, User.CardInfo.Count);
    }

    void OpenNameInput()
    {
        game.TapUntilScene("UserPolicy");
        game.Tap("AgreementCheckButton");
        game.Tap("PolicyCheckButton");
        game.Tap("AgreeButton");
        game.TapUntilScene("RegisterName");
    }

    /// <summary>Enters a name. The game must accept it before the input method has committed the text.</summary>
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
