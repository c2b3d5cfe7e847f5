using net;
using Velmira.Server;

namespace Velmira.Tests;

/// <summary>
/// Base class for server tests without the game. The client's player has finished the tutorial. It's noon on the
/// server's first day, and time stands still until a test moves the clock.
/// </summary>
public abstract class ServerTests : IDisposable
{
    /// <summary>Time after which most events and offers repeat.</summary>
    private protected static readonly TimeSpan OneSeason = TimeSpan.FromDays(Calendar.DaysPerSeason);

    private protected readonly TestServer server = new();
    private protected readonly TestClient client;

    protected ServerTests()
    {
        client = TestClient.CreatePlayerAfterTutorial(server);
        Tables = client.Post<ResponseMasterGetList>(new RequestMasterGetList());
    }

    /// <summary>The master data of the server's first season.</summary>
    private protected ResponseMasterGetList Tables { get; }

    public virtual void Dispose()
    {
        NoErrors.In(server.Errors);
        client.Dispose();
        server.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>Moves the clock forward, or back if the time is negative. Then logs in and loads the profile.</summary>
    private protected ResponseUserProfile LogInAfter(TimeSpan time)
    {
        server.Clock.Now += time;
        client.LogIn();
        return client.GetProfile();
    }

    /// <summary>Sets the clock, logs in and loads the profile.</summary>
    private protected ResponseUserProfile LogInAt(DateTimeOffset time) => LogInAfter(time - server.Clock.Now);

    /// <summary>Converts a time from the master data, which is in Japanese time.</summary>
    private protected DateTimeOffset ParseTime(string time) => new(DateTime.Parse(time), server.Clock.Now.Offset);

    private protected int GetSetting(GameSetting setting) => int.Parse(Tables.masterGameConfig.Find(row => row.name == setting.Name)!.value);

    private protected MasterStage GetStage(string id) => Tables.masterStage.Find(row => row.id == id)!;

    private protected ResponseStoryPuzzleStart StartStage(string id) =>
        client.Post<ResponseStoryPuzzleStart>(new RequestStoryPuzzleStart { teamId = 1, storyId = id });

    /// <summary>Finishes a stage that was started with <see cref="StartStage"/>.</summary>
    /// <param name="result">The likes and everything else that the player got in the stage.</param>
    private protected ResponseStoryPuzzleResult FinishStage(ResponseStoryPuzzleStart start, RequestStoryPuzzleResult result)
    {
        result.gameId = start.gameId;
        result.endState = EndState.Finished;
        return client.Post<ResponseStoryPuzzleResult>(result);
    }

    /// <summary>Creates another player who is a friend of the client's player.</summary>
    private protected TestClient CreateFriend()
    {
        TestClient friend = TestClient.CreatePlayerAfterTutorial(server, "もふ");
        friend.Post<ResponseFriendRequest>(new RequestFriendRequest { targetUserId = client.AccountId });
        client.Post<ResponseFriendAccept>(new RequestFriendAccept { targetUserId = friend.AccountId });
        return friend;
    }
}
