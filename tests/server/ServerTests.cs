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

    protected ServerTests() => client = TestClient.CreatePlayerAfterTutorial(server);

    public void Dispose()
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

    /// <summary>Creates another player who is a friend of the client's player.</summary>
    private protected TestClient CreateFriend()
    {
        TestClient friend = TestClient.CreatePlayerAfterTutorial(server, "もふ");
        friend.Post<ResponseFriendRequest>(new RequestFriendRequest { targetUserId = client.AccountId });
        client.Post<ResponseFriendAccept>(new RequestFriendAccept { targetUserId = friend.AccountId });
        return friend;
    }
}
