using net;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>Measures the real game in its window, with a player who has many cards.</summary>
static class ScreenBench
{
    const int CardCount = 500;

    /// <summary>Measures the performance of each screen.</summary>
    internal static void Run() => Play("Screens.walk");

    /// <summary>Measures the accuracy and performance of the rhythm game.</summary>
    internal static void RunSong() => Play("Song.walk", static () =>
    {
        var probe = new SceneObject("Probe");
        probe.Add<SongProbe>();
        probe.Keep();
    });

    /// <summary>
    /// Measures the puzzle's performance while idle, during normal play, and with as many effects as possible.
    /// </summary>
    internal static void RunPuzzle() => Play("Puzzle.walk", static () => new SceneObject("StageVisit").Add<StageVisit>());

    static void Play(string walk, Action? prepare = null)
    {
        string folder = Directory.CreateTempSubdirectory("velmira-bench-").FullName;
        Files.UseFolder(folder);
        try
        {
            using GameServer server = GameServer.Start(new ServerSettings { DataFolder = folder, ContentFolder = ContentFolder.Root });
            Settings.Host = server.BaseAddress;
            using var http = new HttpClient();
            var player = new Session(http, server.BaseAddress);
            player.LogIn();
            GiveCards(Path.Combine(folder, "players.db"), player.Account);
            var user = UserPrefs.Instance.User;
            user.UUId = player.Uuid;
            user.AccountId = player.Account;
            UserPrefs.Instance.Save();
            Platform.World.Reset();
            prepare?.Invoke();
            WindowHost.Run("Boot", Path.Combine(AppContext.BaseDirectory, walk));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    static void GiveCards(string file, long player)
    {
        using var store = new PlayerStore(file);
        PlayerRow row = store.Find(PlayerKey.UserId, player)!;
        PlayerState state = RecordJson.Read<PlayerState>(row.State);
        string[] kinds = [.. File.ReadLines(ContentFolder.Find("Tables/masterCard.tsv")!).Skip(1).Select(line => line.Split('\t')[0])];
        for (int i = 0; i < CardCount; i++)
            state.Cards.Add(new CardInfo { uid = ++state.LastCardUid, cardId = kinds[i % kinds.Length], level = 1, luckPoint = 1, attachedCardId = "" });
        state.Profile.boxSize = 2 * CardCount;
        state.Profile.stepId = Tutorial.StepCount;
        state.Resource.ageageCoin = 1_000_000;
        store.Update(row with { State = RecordJson.Write(state) });
    }
}
