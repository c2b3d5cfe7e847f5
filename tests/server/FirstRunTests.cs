using System.Text.Json.Nodes;
using net;

namespace Velmira.Tests;

public sealed class FirstRunTests : IDisposable
{
    readonly TestServer server = new();

    public void Dispose() => server.Dispose();

    [Fact]
    public void New_player_reaches_the_home_screen_and_returns_the_next_day()
    {
        using var client = new TestClient(() => server.Address);
        JsonNode configuration = JsonNode.Parse(client.Get("/web/config/config_android.json?t=11700000000"))!;
        Assert.Equal("ok", (string?)configuration["service"]);
        Assert.Equal(server.Address, (string?)configuration["servers"]![0]!["url"]);

        var boot = client.Post<ResponseAccountBoot>(new RequestAccountBoot());
        Assert.True(boot.resVersion >= 1);
        Assert.True(boot.masterVersion >= 1);
        var master = client.Post<ResponseMasterGetList>(new RequestMasterGetList());
        Assert.NotEmpty(master.masterMessage);

        Assert.Equal(TextState.Accepted, client.CreateAccount(" あかり ").state);
        client.LogIn();
        var idolChoice = client.Post<ResponseUserModifyStep>(new RequestUserModifyStep { initCardSetId = "tutorial_card_set_2" });
        Assert.Equal(0, idolChoice.profile.stepId);
        ResponseUserProfile player = client.GetProfile();
        Assert.Equal("あかり", player.profile.name);
        Assert.Equal("crd_31_0002", player.cards.Single(card => card.uid == player.profile.leaderCardUid).cardId);

        for (int step = 1; step <= Tutorial.StepCount; step++)
        {
            var start = client.Post<ResponseStoryPuzzleStart>(
                new RequestStoryPuzzleStart { teamId = 1, storyId = $"stg_50_000{step}", skillItems = [] });
            var result = client.Post<ResponseStoryPuzzleResult>(
                new RequestStoryPuzzleResult { gameId = start.gameId, likePoint = 15_000, endState = EndState.Finished, rewards = [] });
            Assert.Equal(StoryState.Cleared, result.state);
            Assert.Empty(result.rankUpRewards);
            Assert.Equal(step, client.GetProfile().profile.stepId);
            client.Post<ResponseUserModifyStep>(new RequestUserModifyStep { stepId = step, initCardSetId = "" });
            client.Post<ResponseUserRegisterChapterState>(new RequestUserRegisterChapterState { chapterIds = [] });
        }

        var home = client.Post<ResponseUserHome>(new RequestUserHome());
        Assert.NotEmpty(home.loginBonus);
        Assert.Equal(home.loginBonus.Count, home.presentCount);
        Assert.Contains(home.stories, story => story is { storyId: "stg_01_0001", state: StoryState.New });
        Assert.Contains(home.chapters, chapter => chapter is { chapterId: "scc_01_0001", state: ChapterState.Open });
        Assert.NotEmpty(client.Post<ResponseFriendGetList>(new RequestFriendGetList()).friends);

        server.Clock.Now += TimeSpan.FromDays(1);
        Assert.Equal(vosk.SystemErrorCode.INVALID_LOGIN_DIFFERENT_DAY, client.PostForStatus(new RequestUserHome()));
        server.Restart();
        client.Post<ResponseAccountBoot>(new RequestAccountBoot());
        client.LogIn();
        Assert.Equal(Tutorial.StepCount, client.GetProfile().profile.stepId);
        home = client.Post<ResponseUserHome>(new RequestUserHome());
        Assert.Equal((2, 2), (home.serialLoginCount, home.loginBonus[0].loginCount));
        Assert.Empty(client.Post<ResponseUserHome>(new RequestUserHome()).loginBonus);
        NoErrors.In(server.Errors);
    }
}
