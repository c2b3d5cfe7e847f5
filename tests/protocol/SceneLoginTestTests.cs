namespace Velmira.Tests.Protocol;

public sealed class SceneLoginTestTests
{
    [Fact]
    public void Developer_logs_in_by_account_id_and_deletes_the_save()
    {
        using var server = new TestServer(isDeveloper: true);
        using var player = TestClient.CreateNewPlayer(server, "ルナ");
        string previousHost = Settings.Host;
        Settings.Host = server.Address;
        try
        {
            using var host = new TestHost("TestSystem", "LoginTest");
            host.Tap("Players/First");
            host.RunUntil(() => host.Get("LoggedIn").IsShown);
            Assert.Contains($"LoginID : {player.AccountId}\nUserID : {player.AccountId}\nName : ルナ\n", host.Text("Save/info"));

            // The buttons can only be tapped after the fade-in.
            host.RunFrames(60);
            host.Tap("Store");
            Assert.True(UserPrefs.Instance.IsSaveData());
            host.Tap("Delete");
            Assert.Contains("Name : \n", host.Text("Save/info"));
            Assert.False(UserPrefs.Instance.IsSaveData());
        }
        finally
        {
            Settings.Host = previousHost;
        }
    }
}
