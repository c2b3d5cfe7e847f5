using net;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>Benchmarks the real game in its window, with a player who has many cards.</summary>
static class ScreenBench
{
    const int CardCount = 500;

    /// <summary>Measures the performance of each screen.</summary>
    internal static void Run() => RunGame("Screens.walk");

    /// <summary>Measures the accuracy and performance of the rhythm game.</summary>
    internal static void RunSong() => RunGame("Song.walk", static () =>
    {
        var probe = new SceneObject("Probe");
        probe.Add<SongProbe>();
        probe.Keep();
    });

    /// <summary>
    /// Measures the puzzle's performance while idle, during normal play, and with as many effects as possible.
    /// </summary>
    internal static void RunPuzzle() => RunGame("Puzzle.walk", static () => new SceneObject("StageVisit").Add<StageVisit>());

    /// <summary>Logs in a new player and runs the game.</summary>
    /// <param name="walkFile">The file with the taps and measurements.</param>
    /// <param name="addObjects">Adds objects that do what the file can't, such as playing the puzzle.</param>
    static void RunGame(string walkFile, Action? addObjects = null)
    {
        string folder = Directory.CreateTempSubdirectory("velmira-bench-").FullName;
        Files.UseFolder(folder);

        try
        {
            using GameServer server = GameServer.Start(new ServerSettings { DataFolder = folder, ContentFolder = ContentFolder.Root });
            Settings.Host = server.BaseAddress;
            CreatePlayer(server.BaseAddress, Path.Combine(folder, "players.db"));

            Platform.World.Reset();
            addObjects?.Invoke();
            WindowHost.Run("Boot", Path.Combine(AppContext.BaseDirectory, walkFile));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    /// <summary>Creates a player with many cards and saves the account, so that the game uses it.</summary>
    static void CreatePlayer(string serverAddress, string database)
    {
        using var http = new HttpClient();
        var session = new Session(http, serverAddress);
        session.LogIn();
        AddCardsAndSkipTutorial(database, session.AccountId);

        var user = UserPrefs.Instance.User;
        user.UUId = session.Uuid;
        user.AccountId = session.AccountId;
        UserPrefs.Instance.Save();
    }

    static void AddCardsAndSkipTutorial(string database, long player)
    {
        using var store = new PlayerStore(database);
        PlayerRow row = store.Find(PlayerKey.UserId, player)!;
        PlayerState state = RecordJson.Read<PlayerState>(row.State);

        string[] cardIds = [.. File.ReadLines(ContentFolder.Find("Tables/masterCard.tsv")!).Skip(1).Select(line => line.Split('\t')[0])];
        for (int i = 0; i < CardCount; i++)
            state.Cards.Add(new CardInfo { uid = ++state.LastCardUid, cardId = cardIds[i % cardIds.Length], level = 1, luckPoint = 1, attachedCardId = "" });

        state.Profile.boxSize = 2 * CardCount;
        state.Profile.stepId = Tutorial.StepCount;
        state.Resource.ageageCoin = 1_000_000;
        store.Update(row with { State = RecordJson.Write(state) });
    }
}
