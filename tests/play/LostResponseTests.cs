using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

/// <summary>
/// Every request that the screens send, by touch, on the worst of all lines: it never arrives, then its answer gets lost,
/// then the network is gone, then the server stumbles, and only then it succeeds. Meanwhile the player taps on. The server
/// must hear the same request every time, so that it acts once, and the screen must go on. Each area has a file of its own.
/// </summary>
public sealed partial class LostResponseTests : ExistingPlayerTests
{
    const string ServerError = "{\"statusCode\":100000}";

    /// <summary>The request on trial.</summary>
    string testedPath = "";

    TestHost Host => game.Host;

    /// <summary>At once, or in the steps that follow.</summary>
    [Theory]
    [InlineData("present/receive", "items", "Present", "MasseReceiveButton")]
    [InlineData("tower/status", "characterStatus", "TowerMain")]
    public void An_invalid_response_shows_an_error_and_restarts_the_game(string path, string list, string scene, params string[] buttons)
    {
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
        Host.AllowErrors = true;
        game.Wire.Fault = new NetworkFault(path, Change: answer => answer.Replace($"\"{list}\":", $"\"{list}\":[null],\"others\":"));
        Open(scene);
        foreach (string button in buttons)
            game.Tap(button);
        Assert.Contains("1001", game.AnswerDialog("Ok"));
        game.Wire.Fault = null;
        game.WaitForScene("CoLogo");
        game.TapUntilScene("Title");
        Assert.Equal(game.Server.GetState(player).Resource.freeJewel, StartupGame.User.Resource.freeJewel);
    }

    /// <summary>From home to home again, for each request.</summary>
    void TestRequests(Dictionary<string, Action> requests)
    {
        game.Server.Change(player, PreparePlayer);
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
        foreach (var (path, act) in requests)
        {
            testedPath = path;
            try
            {
                act();
                GoHome();
            }
            catch (Exception e)
            {
                throw new InvalidOperationException($"{path}, in \"{Scenes.Active}\": {e.Message}", e);
            }
        }
        RandomTapTests.AssertMatchesServer(game.Server.GetState(player));
    }

    /// <summary>Does what sends the request, four times in vain.</summary>
    /// <param name="hasOtherRequests">Other requests must be answered before.</param>
    void LoseResponses(Action act, bool hasOtherRequests = false)
    {
        game.Wire.Sent.Clear();
        game.Wire.Fault = new NetworkFault(testedPath);
        Host.HoldAnswers = !hasOtherRequests;
        act();
        if (!hasOtherRequests)
        {
            Host.Until(() => GetSentRequests().Length > 0, 100_000);
            Host.Frames(5);
            Assert.Empty(Platform.Walk.Buttons());
            Host.HoldAnswers = false;
        }
        foreach (var (fault, online) in ((NetworkFault?, bool)[])[(new(testedPath, Arrives: true), true), (null, false), (new(testedPath, ServerError), true), (null, true)])
        {
            Host.Until(static () => StartupGame.CanTap("Buttons/Retry"));
            (game.Wire.Fault, Device.IsOnline) = (fault, online);
            game.AnswerDialog("Retry");
        }
        Assert.Single(GetSentRequests().Distinct());
    }

    string[] GetSentRequests()
    {
        lock (game.Wire.Sent)
            return [.. game.Wire.Sent.Where(request => request.Path == testedPath).Select(static request => request.Body)];
    }

    void Open(string scene)
    {
        Bars.Close();
        NullScene.MoveNextScene(scene);
        game.WaitForScene(scene);
    }

    /// <summary>The screen must have a way out; most have the tab bar.</summary>
    void GoHome()
    {
        const string Home = "Frame/Buttons/Home";
        string[] otherWays = ["ForwardButton", "BackButton", "ButtonBack", "StartButton", "NextButton"];
        Host.Frames(30);
        for (int i = 0; Scenes.Active != "Home"; i++)
        {
            Assert.True(i < 100, "There is no way out.");
            if (StartupGame.CanTap("Buttons/Ok"))
                game.AnswerDialog("Ok");
            else if (StartupGame.CanTap(Home))
                Host.Tap(Home);
            else if (Array.Exists(otherWays, StartupGame.CanTap))
                NullScene.MoveNextRootScene("Home");
            Host.Frames(20);
        }
        game.WaitForScene("Home");
    }

    internal static void PreparePlayer(PlayerState state)
    {
        (state.Resource.freeJewel, state.Resource.payJewel, state.Resource.ageageCoin, state.Resource.stamina) = (500, 0, 100_000, 12);
        foreach (string item in new[] { "itm_vote_ticket", "itm_silver_point", "itm_gold_point" })
            state.Items[item] = 50;
        foreach (string card in new[] { "crd_32_0007", "crd_11_0007", "crd_11_0008", "crd_32_0009", "crd_11_0009", "crd_11_0009" })
            state.Cards.Add(new CardInfo { uid = ++state.LastCardUid, cardId = card, level = card[4] == '3' ? 45 : 1, luckPoint = 1, attachedCardId = "" });
        for (int i = 0; i < 5; i++)
            state.Cards.Add(new CardInfo { uid = ++state.LastCardUid, cardId = "crd_73_1002", level = 1, luckPoint = 1, attachedCardId = "" });
        foreach (var (id, relation) in new[] { (40, FriendState.Friends), (41, FriendState.Sent), (42, FriendState.Received), (43, FriendState.Received) })
            state.Friends[id] = new() { State = relation, Since = state.LoginAt };
        state.Done[MissionCondition.Lessons] = 10;
        state.Galleries.Add(new GalleryInfo { galleryId = "gal_1_01", states = [.. Enumerable.Range(0, 9)], partsStates = [2, 2, 2, 2, 2, 2, 2, 2, 1] });
        state.SoundCollections.Add(new SoundCollectionInfo
        {
            soundCollectionId = "snd_001_1", states = [.. Enumerable.Range(0, 16)], partsStates = [.. Enumerable.Repeat(2, 15), 1],
        });
    }
}
