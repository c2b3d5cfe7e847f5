namespace Velmira.Tests.Protocol;

/// <summary>Tests the scene in which developers log in by account ID.</summary>
public sealed class SceneLoginTestTests : IDisposable
{
    readonly TestServer server = new(isDeveloper: true);
    readonly string previousHost = Settings.Host;
    readonly TestHost host;

    public SceneLoginTestTests()
    {
        Settings.Host = server.Address;
        host = new TestHost("TestSystem", "LoginTest");
    }

    public void Dispose()
    {
        host.Dispose();
        Settings.Host = previousHost;
        server.Dispose();
    }

    [Fact]
    public void Developer_logs_in_by_account_id()
    {
        // The first button logs in the first account.
        using var player = TestClient.CreateNewPlayer(server, "ルナ");

        host.Tap("Players/First");
        host.RunUntil(() => host.Get("LoggedIn").IsShown);

        Assert.Contains($"LoginID : {player.AccountId}\nUserID : {player.AccountId}\nName : ルナ\n", host.Text("Save/info"));
    }

    [Fact]
    public void Developer_can_delete_the_save()
    {
        // The buttons can only be tapped after the fade-in.
        host.RunFrames(60);
        host.Tap("Store");
        Assert.True(UserPrefs.Instance.IsSaveData());

        host.Tap("Delete");

        Assert.False(UserPrefs.Instance.IsSaveData());
        Assert.Contains("Name : \n", host.Text("Save/info"));
    }
}
