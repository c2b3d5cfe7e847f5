using System.Diagnostics;
using System.Globalization;
using net;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>
/// A new player's first evening, ended by force again and again: each time the game has to start without a word of
/// trouble, lead back to where the player was, and have all that the player had, once. VELMIRA_ENDS=200 ends it more often,
/// VELMIRA_SEED=7 at the same steps as before, and VELMIRA_DATA=FOLDER goes on with that save.
/// </summary>
static class EndsBench
{
    const int Ends = 50;

    /// <summary>Steps within which a game is ended: about two parts of the evening.</summary>
    const int Reach = 30;

    /// <summary>Each part of the evening at home begins with this step, and each practice stage with the other.</summary>
    const string AtHome = "touch Home ", AtStage = "scene PazzleEntrance";

    /// <summary>What stands between title and home. A dialog that tells of trouble is not closed.</summary>
    const string GoHome = AtHome + "Button_OK OkButton Receive/Ok RewardRoot/Close ForwardButton HelloButtons/Forward BackButton";

    static readonly string[] evening = [.. ReadSteps("Evening.walk"), .. ReadSteps("Purchases.walk")];

    internal static void Run()
    {
        int seed = Setting("VELMIRA_SEED", Environment.TickCount), ends = Setting("VELMIRA_ENDS", Ends);
        string? known = Environment.GetEnvironmentVariable("VELMIRA_DATA");
        string save = known ?? Directory.CreateTempSubdirectory("velmira-ends-").FullName;
        Console.WriteLine($"seed {seed}, {save}");
        var chance = new Random(seed);
        Belongings left = Belongings.Left(save);
        int at = 0;
        for (int end = 1; end <= ends; end++)
        {
            (string[] wayBack, int next) = Continue(left.State, at);
            string[] steps = [.. wayBack, .. evening[next..]];
            int count = chance.Next(Math.Min(Reach, steps.Length));
            long began = Stopwatch.GetTimestamp();
            using var game = new GameRun(save, steps);
            if (wayBack.Length > 0 && count >= wayBack.Length)
            {
                game.Await(wayBack.Length);
                new Belongings(save).CheckAgainst(left);
            }
            game.Await(count);
            AwaitMoment(chance, save);
            double seconds = Stopwatch.GetElapsedTime(began).TotalSeconds;
            game.Kill();
            Belongings now = Belongings.Left(save);
            if (count < wayBack.Length)
                now.CheckAgainst(left);
            Console.WriteLine(FormattableString.Invariant(
                $"{end}: {seconds:0.0} s, after \"{(count == 0 ? "start" : steps[count - 1])}\"; new: {string.Join(", ", now.ChangesSince(left))}"));
            at = next + count - wayBack.Length;
            left = now;
            if (IsHome(left.State) && left.State.Profile.boxSize == 0)
                left = GiveMuch(save);
        }
        if (known == null)
            Directory.Delete(save, recursive: true);
    }

    /// <summary>Where the player was, how the game leads back there, and with which step the evening goes on.</summary>
    static (string[] WayBack, int Next) Continue(PlayerState player, int at)
    {
        int step = player.Profile.stepId;
        if (player.Profile.userId == 0)
            return ([], 0);
        if (player.Cards.Count == 0)
            return (["touch Title", "touch TutorialCharaSelect"], Array.IndexOf(evening, "scene TutorialCharaSelect"));
        if (!IsHome(player))
            return (["touch Title", "touch TutorialMenu", "wait 0.7", $"touch PazzleEntrance FullScreenButton Banner{step + 1}"],
                Steps(AtStage).ElementAt(step));
        return (["touch Title", GoHome], Steps(AtHome).Where(i => i >= at).Concat(Steps(AtHome)).First());
    }

    static bool IsHome(PlayerState player) => player.Profile.stepId >= Stages.LastTutorialStep;

    static IEnumerable<int> Steps(string beginning) =>
        Enumerable.Range(0, evening.Length).Where(i => evening[i].StartsWith(beginning, StringComparison.Ordinal));

    /// <summary>Half of the ends come just when the server has changed something, so that its answer is on the way.</summary>
    static void AwaitMoment(Random chance, string save)
    {
        string changes = Path.Combine(save, "server", "players.db-wal");
        DateTime last = File.GetLastWriteTimeUtc(changes);
        bool atChange = chance.Next(2) == 0;
        for (long began = Stopwatch.GetTimestamp(); atChange && File.GetLastWriteTimeUtc(changes) == last; Thread.Sleep(1))
            if (Stopwatch.GetElapsedTime(began).TotalSeconds > 3)
                return;
        Thread.Sleep(chance.Next(atChange ? 40 : 3000));
    }

    /// <summary>Enough for any number of evenings.</summary>
    static Belongings GiveMuch(string save)
    {
        Files.Use(save);
        UserPrefs.Instance.Load();
        UserPrefs.Instance.User.AgeRegisterDone = 1;
        UserPrefs.Instance.Save();
        using (var store = new PlayerStore(Belongings.FileOf(save)))
        {
            PlayerRow row = store.Find(PlayerKey.UserId, store.LastUserId())!;
            PlayerState state = RecordJson.Read<PlayerState>(row.State);
            for (int i = 0; i < 200; i++)
                state.Cards.Add(new CardInfo { uid = ++state.LastCardUid, cardId = "crd_91_1002", level = 1, luckPoint = 1, attachedCardId = "" });
            state.Profile.boxSize = 500;
            state.Resource.ageageCoin = state.Resource.freeJewel = 100_000;
            state.Resource.stamina = 1000;
            state.Season.Purchases["pbn_0001"] = 1;
            store.Change(row with { State = RecordJson.Write(state) });
        }
        return new Belongings(save);
    }

    static IEnumerable<string> ReadSteps(string walk) =>
        File.ReadLines(Path.Combine(AppContext.BaseDirectory, walk)).Where(static line => line.Length > 0 && line[0] != '#');

    static int Setting(string name, int usual) =>
        int.TryParse(Environment.GetEnvironmentVariable(name), CultureInfo.InvariantCulture, out int value) ? value : usual;
}
