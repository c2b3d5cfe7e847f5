using net;
using Velmira.Server;
using Velmira.Tests.Startup;
using vosk;

namespace Velmira.Tests.Play;

/// <summary>
/// Tests every request on a very bad connection. Each request fails four times before it succeeds: the request is lost,
/// its response is lost, the network is down, and the server returns an error. Each retry must send exactly the same
/// request, so that the server handles it only once. Then the screen must continue. The tests are split into one file
/// for each area of the game.
/// </summary>
public sealed partial class LostResponseTests : ExistingPlayerTests
{
    static readonly string ServerError = $$"""{"statusCode":{{SystemErrorCode.SERVER_ERROR}}}""";

    /// <summary>Path of the request that is currently tested.</summary>
    string testedPath = "";

    TestHost Host => game.Host;

    /// <summary>The present screen fails in the response's callback, and the tower screen in a later frame.</summary>
    [Theory]
    [InlineData("present/receive", "items", "Present", "MasseReceiveButton")]
    [InlineData("tower/status", "characterStatus", "TowerMain")]
    public void Invalid_response_shows_an_error_and_restarts_the_game(string path, string listName, string scene, params string[] buttons)
    {
        StartAtHome();
        Host.AllowErrors = true;
        game.Proxy.Fault = new NetworkFault(path, ModifyResponse: PutNullIntoList);

        Open(scene);
        foreach (string button in buttons)
            game.Tap(button);

        Assert.Contains($"{AppErrorCode.LOGIC_ERROR}", game.AnswerDialog("Ok"));
        game.Proxy.Fault = null;
        game.WaitForScene("CoLogo");
        game.TapUntilScene("Title");
        // The restart has loaded the player's data again.
        Assert.Equal(game.Server.GetState(player).Resource.freeJewel, StartupGame.User.Resource.freeJewel);

        // Replaces the list with [null]. Its old content moves to a field that the game ignores.
        string PutNullIntoList(string response) => response.Replace($"\"{listName}\":", $"\"{listName}\":[null],\"ignored\":");
    }

    void StartAtHome()
    {
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
    }

    /// <summary>Tests each request. The player starts at the home screen and must be able to return to it.</summary>
    void TestRequests(Dictionary<string, Action> requests)
    {
        game.Server.ChangeState(player, PreparePlayer);
        StartAtHome();

        foreach (var (path, sendRequest) in requests)
        {
            testedPath = path;
            try
            {
                sendRequest();
                GoHome();
            }
            catch (Exception e)
            {
                throw new InvalidOperationException($"{path}, in \"{Scenes.Active}\": {e.Message}", e);
            }
        }

        GameData.AssertMatchesServer(game.Server.GetState(player));
    }

    /// <summary>Sends the tested request. Four attempts fail for different reasons, then the fifth succeeds.</summary>
    /// <param name="sendRequest">The action of the player that sends the request.</param>
    /// <param name="hasOtherRequests">Whether the action first sends other requests and needs their responses.</param>
    void SendDespiteErrors(Action sendRequest, bool hasOtherRequests = false)
    {
        var requestIsLost = new NetworkFault(testedPath);
        var responseIsLost = new NetworkFault(testedPath, ReachesServer: true);
        var serverReturnsError = new NetworkFault(testedPath, ServerError);

        game.Proxy.Requests.Clear();
        game.Proxy.Fault = requestIsLost;
        if (hasOtherRequests)
            sendRequest();
        else
            SendAndCheckThatPlayerWaits(sendRequest);

        RetryWith(responseIsLost);
        RetryWith(fault: null, isOnline: false);
        RetryWith(serverReturnsError);
        RetryWith(fault: null);

        // All attempts have sent the same request, so the server can recognize it.
        Assert.Single(GetSentRequests().Distinct());

        // Waits for the error message of the previous attempt, then starts the next one under the given conditions.
        void RetryWith(NetworkFault? fault, bool isOnline = true)
        {
            Host.RunUntil(static () => StartupGame.CanTap("Buttons/Retry"));
            game.Proxy.Fault = fault;
            Device.IsOnline = isOnline;
            game.AnswerDialog("Retry");
        }
    }

    /// <summary>Sends the tested request and checks that nothing can be tapped until the response arrives.</summary>
    void SendAndCheckThatPlayerWaits(Action sendRequest)
    {
        Host.HoldResponses = true;
        sendRequest();
        // While responses are held back, frames don't wait for the network, so this can take many.
        Host.RunUntil(() => GetSentRequests().Length > 0, max: 100_000);
        Host.RunFrames(5);

        Assert.Empty(Platform.Walkthrough.GetTappableButtons());
        Host.HoldResponses = false;
    }

    string[] GetSentRequests()
    {
        lock (game.Proxy.Requests)
            return [.. game.Proxy.Requests.Where(request => request.Path == testedPath).Select(static request => request.Body)];
    }

    void Open(string scene)
    {
        Bars.Close();
        NullScene.MoveNextScene(scene);
        game.WaitForScene(scene);
    }

    /// <summary>Returns to the home screen. Every screen must have a way out, which is usually the footer.</summary>
    void GoHome()
    {
        const string Home = "Frame/Buttons/Home";
        // If one of these can be tapped, the player isn't stuck. The test then takes a shortcut to the home screen.
        string[] otherExits = ["ForwardButton", "BackButton", "ButtonBack", "StartButton", "NextButton"];
        Host.RunFrames(30);
        for (int i = 0; Scenes.Active != "Home"; i++)
        {
            Assert.True(i < 100, "The game got stuck.");
            if (StartupGame.CanTap("Buttons/Ok"))
                game.AnswerDialog("Ok");
            else if (StartupGame.CanTap(Home))
                Host.Tap(Home);
            else if (Array.Exists(otherExits, StartupGame.CanTap))
                NullScene.MoveNextRootScene("Home");
            Host.RunFrames(20);
        }

        game.WaitForScene("Home");
    }

    /// <summary>Gives the player everything that the tested requests need.</summary>
    internal static void PreparePlayer(PlayerState state)
    {
        state.Resource.freeJewel = 500;
        state.Resource.payJewel = 0;
        state.Resource.ageageCoin = 100_000;
        state.Resource.stamina = 12;
        foreach (string item in new[] { "itm_vote_ticket", "itm_silver_point", "itm_gold_point" })
            state.Items[item] = 50;

        const string EvolutionRibbon = "crd_73_1002";
        const int MaxLevel = 45;
        AddCard(EvolvingCard, MaxLevel);
        for (int i = 0; i < 5; i++)
            AddCard(EvolutionRibbon);
        AddCard(FavoriteCard);
        AddCard(LessonCard);
        AddCard(TrainedCard, MaxLevel);
        // One is sold to the tower.
        AddCard(SoldCard);
        AddCard(SoldCard);

        AddFriend(40, FriendState.Friends);
        AddFriend(41, FriendState.Sent);
        // One request is accepted, the other one is rejected.
        AddFriend(42, FriendState.Received);
        AddFriend(43, FriendState.Received);

        state.MissionCounters[MissionCondition.Lessons] = 10;
        state.Galleries.Add(new GalleryInfo
        {
            galleryId = "gal_1_01", states = [.. Enumerable.Range(0, IPanels.PanelsPerPicture)], partsStates = CreatePanelStates(IPanels.PanelsPerPicture),
        });
        state.SoundCollections.Add(new SoundCollectionInfo
        {
            soundCollectionId = "snd_001_1", states = [.. Enumerable.Range(0, IPanels.PanelsPerRecord)], partsStates = CreatePanelStates(IPanels.PanelsPerRecord),
        });

        void AddFriend(int id, FriendState relation) => state.Friends[id] = new() { State = relation, StateChangedAt = state.LoginAt };

        // The last panel is new, so that the game has to report it as seen.
        static List<int> CreatePanelStates(int count) => [.. Enumerable.Repeat((int)PanelState.Opened, count - 1), (int)PanelState.New];

        void AddCard(string id, int level = 1) =>
            state.Cards.Add(new CardInfo { uid = ++state.LastCardUid, cardId = id, level = level, luckPoint = 1, attachedCardId = "" });
    }
}
