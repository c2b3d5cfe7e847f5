using System.Text.Json.Nodes;
using net;
using vosk;

namespace Velmira.Tests;

public sealed class FirstRunTests : IDisposable
{
    readonly TestServer server = new();

    public void Dispose() => server.Dispose();

    /// <summary>Sends the same requests as the game on the first two days. Each step checks the responses.</summary>
    [Fact]
    public void New_player_reaches_the_home_screen_and_returns_the_next_day()
    {
        using var client = new TestClient(() => server.Address);
        FindServer(client);
        LoadTables(client);

        Assert.Equal(TextReviewResult.Accepted, client.CreateAccount(" あかり ").state);
        client.LogIn();
        ChooseFirstIdol(client);
        for (int step = 1; step <= Tutorial.StepCount; step++)
            PlayTutorialStage(client, step);
        OpenHomeForTheFirstTime(client);

        server.Clock.Now += TimeSpan.FromDays(1);
        // This error makes the game log in again.
        Assert.Equal(SystemErrorCode.INVALID_LOGIN_DIFFERENT_DAY, client.PostForStatus(new RequestUserHome()));

        server.Restart();
        LoadTables(client);
        client.LogIn();
        OpenHomeOnTheSecondDay(client);
        NoErrors.In(server.Errors);
    }

    void FindServer(TestClient client)
    {
        JsonNode configuration = JsonNode.Parse(client.Get("/web/config/config_android.json?t=11700000000"))!;
        Assert.Equal("ok", (string?)configuration["service"]);
        Assert.Equal(server.Address, (string?)configuration["servers"]![0]!["url"]);
    }

    static void LoadTables(TestClient client)
    {
        var boot = client.Post<ResponseAccountBoot>(new RequestAccountBoot());
        Assert.True(boot.resVersion >= 1);
        Assert.True(boot.masterVersion >= 1);
        Assert.NotEmpty(client.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterMessage);
    }

    static void ChooseFirstIdol(TestClient client)
    {
        const string CardSet = "tutorial_card_set_2", FirstCardOfSet = "crd_31_0002";
        client.Post<ResponseUserModifyStep>(new RequestUserModifyStep { initCardSetId = CardSet });

        ResponseUserProfile player = client.GetProfile();
        Assert.Equal("あかり", player.profile.name);
        Assert.Equal(0, player.profile.stepId);
        Assert.Equal(FirstCardOfSet, player.cards.Single(card => card.uid == player.profile.leaderCardUid).cardId);
    }

    static void PlayTutorialStage(TestClient client, int step)
    {
        var start = client.Post<ResponseStoryPuzzleStart>(
            new RequestStoryPuzzleStart { teamId = 1, storyId = $"stg_50_000{step}", skillItems = [] });
        var result = client.Post<ResponseStoryPuzzleResult>(
            new RequestStoryPuzzleResult { gameId = start.gameId, likePoint = 15_000, endState = EndState.Finished, rewards = [] });
        Assert.Equal(StoryState.Cleared, result.state);
        Assert.Empty(result.rankUpRewards);
        // The game would announce cleared missions, but their screen isn't available yet.
        Assert.DoesNotContain(result.missions, static mission => mission.state == MissionState.Cleared);
        // The server has already advanced the tutorial, in case the game is closed before it sends the next request.
        Assert.Equal(step, client.GetProfile().profile.stepId);

        client.Post<ResponseUserModifyStep>(new RequestUserModifyStep { stepId = step, initCardSetId = "" });
        client.Post<ResponseUserRegisterChapterState>(new RequestUserRegisterChapterState { chapterIds = [] });
    }

    static void OpenHomeForTheFirstTime(TestClient client)
    {
        var home = client.Post<ResponseUserHome>(new RequestUserHome());
        Assert.Single(home.loginBonus);
        Assert.Equal(home.loginBonus.Count, home.presentCount);
        Assert.Contains(home.stories, story => story is { storyId: "stg_01_0001", state: StoryState.New });
        Assert.Contains(home.chapters, chapter => chapter is { chapterId: "scc_01_0001", state: ChapterState.Open });
        Assert.NotEmpty(client.Post<ResponseFriendGetList>(new RequestFriendGetList()).friends);
    }

    static void OpenHomeOnTheSecondDay(TestClient client)
    {
        Assert.Equal(Tutorial.StepCount, client.GetProfile().profile.stepId);
        var home = client.Post<ResponseUserHome>(new RequestUserHome());
        Assert.Equal(2, home.serialLoginCount);
        Assert.Equal(2, home.loginBonus[0].loginCount);

        // The game shows the login bonuses only once.
        Assert.Empty(client.Post<ResponseUserHome>(new RequestUserHome()).loginBonus);
    }
}
