using net;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>
/// A new player's first evening, ended by force again and again: each time the game has to start without a word of
/// trouble, lead back to where the player was, and have all that the player had, once. VELMIRA_ENDS=200 ends it more often,
/// VELMIRA_SEED=7 draws the same moments again, and VELMIRA_DATA=FOLDER goes on with that save.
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

    const string LessonNote = "crd_91_1002", FirstBonus = "pbn_0001";

    /// <summary>Nobody touches the boards here, so no stage comes to its song: the result follows at once.</summary>
    static readonly string[] evening =
        [.. ReadSteps("Evening.walk").Select(static step => step == "see RhythmAction" ? "see RootPresent" : step), .. ReadSteps("Purchases.walk")];

    internal static void Run()
    {
        int seed = Setting("VELMIRA_SEED", Environment.TickCount), ends = Setting("VELMIRA_ENDS", Ends);
        string? known = Environment.GetEnvironmentVariable("VELMIRA_DATA");
        string save = known ?? Directory.CreateTempSubdirectory("velmira-ends-").FullName;
        Console.WriteLine($"seed {seed}, {save}");
        var chance = new Random(seed);
        Belongings left = Belongings.Left(save);
        bool equipped = false;
        int at = 0;
        for (int end = 1; end <= ends; end++)
        {
            (string[] wayBack, int next) = Continue(left.State, at);
            using var game = new GameRun(save, [.. wayBack, .. evening[next..]]);
            bool played = chance.Next(6) > 0;
            if (played && wayBack.Length > 0)
            {
                game.Await(() => game.Done >= wayBack.Length);
                new Belongings(save).CheckAgainst(left);
            }
            string moment = played ? AwaitMoment(game, save, chance) : AwaitStart(chance);
            game.Kill();
            Belongings now = Belongings.Left(save);
            if (!played)
                now.CheckAgainst(left);
            at = next + game.Done - wayBack.Length;
            Console.WriteLine($"{end}: at \"{game.Step}\", {moment}: {string.Join(' ', now.ChangesSince(left))}");
            left = now;
            if (IsHome(now.State) && (!equipped || Steps(AtHome).Last() < at))
                (left, equipped, at) = (Equip(save), true, 0);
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

    /// <summary>Before the player can do anything.</summary>
    static string AwaitStart(Random chance)
    {
        int time = chance.Next(8000);
        Thread.Sleep(time);
        return $"{time} ms after the start";
    }

    /// <summary>Most ends come just when the server has changed something, and its answer is still on the way or just there.</summary>
    static string AwaitMoment(GameRun game, string save, Random chance)
    {
        if (chance.Next(3) == 0)
        {
            int steps = game.Done + chance.Next(Reach), time = chance.Next(2000);
            game.Await(() => game.Done >= steps);
            Thread.Sleep(time);
            return $"{time} ms later";
        }
        string file = Belongings.FileOf(save) + "-wal";
        int changes = chance.Next(1, 5), delay = chance.Next(40);
        DateTime last = default;
        game.Await(() =>
        {
            DateTime now = File.GetLastWriteTimeUtc(file);
            if (now != last)
                changes--;
            last = now;
            return changes < 0;
        });
        Thread.Sleep(delay);
        return $"{delay} ms after a change";
    }

    /// <summary>What the evening at home needs, however often it was played before.</summary>
    static Belongings Equip(string save)
    {
        Files.Use(save);
        UserPrefs.Instance.Load();
        UserPrefs.Instance.User.AgeRegisterDone = 1;
        UserPrefs.Instance.Save();
        using (var store = new PlayerStore(Belongings.FileOf(save)))
        {
            PlayerRow row = store.Find(PlayerKey.UserId, store.LastUserId())!;
            PlayerState state = RecordJson.Read<PlayerState>(row.State);
            state.Cards.RemoveAll(card => !state.Teams[0].memberUids.Contains(card.uid));
            foreach (CardInfo card in state.Cards)
                (card.level, card.exp, card.luckPoint) = (1, 0, 1);
            for (int i = 0; i < 10; i++)
                state.Cards.Add(new CardInfo { uid = ++state.LastCardUid, cardId = LessonNote, level = 1, luckPoint = 1, attachedCardId = "" });
            state.Resource.ageageCoin = state.Resource.freeJewel = 10_000;
            state.Resource.stamina = 100;
            state.Presents = [new PresentInfo { presentId = ++state.LastPresentId, itemType = 1, itemId = "itm_jewel", count = 1, title = "", message = "", conditionId = "" }];
            state.Profile.boxSize = 0;
            state.Friends.Clear();
            state.Season.Purchases[FirstBonus] = 1;
            store.Change(row with { State = RecordJson.Write(state) });
        }
        return Belongings.Left(save);
    }

    static IEnumerable<string> ReadSteps(string walk) =>
        File.ReadLines(Path.Combine(AppContext.BaseDirectory, walk)).Where(static line => line.Length > 0 && line[0] != '#');

    static int Setting(string name, int usual) =>
        int.TryParse(Environment.GetEnvironmentVariable(name), out int value) ? value : usual;
}
