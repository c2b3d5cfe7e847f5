using net;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>
/// Plays through a new player's first session and repeatedly kills the game at random moments. After each restart,
/// there must be no error message, the player must be able to continue, and nothing may be lost or credited twice.
/// VELMIRA_ENDS sets the number of kills. VELMIRA_SEED sets the random seed, for example to repeat an earlier run.
/// VELMIRA_DATA sets the folder of an existing save.
/// </summary>
static class KillBench
{
    const int DefaultKillCount = 50;

    /// <summary>
    /// Maximum number of steps before the game is killed. This covers about two sections of the script.
    /// </summary>
    const int MaxStepsAhead = 30;

    // Sections of the script start with HomeStep (home screen) or StageStep (tutorial stage).
    const string HomeStep = "touch Home ", StageStep = "scene PazzleEntrance";

    /// <summary>
    /// Taps these buttons until the home screen opens. Doesn't include the buttons of error dialogs, so that errors are
    /// detected.
    /// </summary>
    const string ReturnHomeStep = HomeStep + "Button_OK OkButton Receive/Ok RewardRoot/Close ForwardButton HelloButtons/Forward BackButton";

    const string LessonNoteCard = "crd_91_1002", FirstPurchaseBonus = "pbn_0001";

    // Nobody plays the puzzles here, so the tension is too low for the rhythm game. Expect the result screen instead.
    static readonly string[] ScriptSteps =
        [.. ReadSteps("Evening.walk").Select(static step => step == "see RhythmAction" ? "see RootPresent" : step), .. ReadSteps("Purchases.walk")];

    internal static void Run()
    {
        int seed = GetSetting("VELMIRA_SEED", Environment.TickCount);
        int killCount = GetSetting("VELMIRA_ENDS", DefaultKillCount);
        string? existingSave = Environment.GetEnvironmentVariable("VELMIRA_DATA");
        string save = existingSave ?? Directory.CreateTempSubdirectory("velmira-ends-").FullName;
        Console.WriteLine($"seed {seed}, {save}");

        var random = new Random(seed);
        PlayerSnapshot before = PlayerSnapshot.ReadAfterKill(save);
        bool isPrepared = false;
        int scriptPosition = 0;

        for (int kill = 1; kill <= killCount; kill++)
        {
            // Return to where the player was, then continue with the script.
            (string[] resumeSteps, int nextStep) = GetResumeSteps(before.State, scriptPosition);
            using var game = new GameRun(save, [.. resumeSteps, .. ScriptSteps[nextStep..]]);

            bool isKilledDuringStartup = random.Next(6) == 0;
            if (!isKilledDuringStartup && resumeSteps.Length > 0)
            {
                // The last kill must not have lost or repeated anything.
                game.WaitUntil(() => game.CompletedSteps >= resumeSteps.Length);
                new PlayerSnapshot(save).AssertSameAs(before);
            }

            string killTime = isKilledDuringStartup ? WaitDuringStartup(random) : WaitForRandomMoment(game, save, random);
            game.Kill();

            PlayerSnapshot after = PlayerSnapshot.ReadAfterKill(save);
            if (isKilledDuringStartup)
                after.AssertSameAs(before);

            int completedScriptSteps = game.CompletedSteps - resumeSteps.Length;
            scriptPosition = nextStep + completedScriptSteps;
            Console.WriteLine($"{kill}: at \"{game.CurrentStep}\", {killTime}: {string.Join(' ', after.GetChangesSince(before))}");
            before = after;

            bool isScriptCompleted = FindSteps(HomeStep).Last() < scriptPosition;
            if (HasFinishedTutorial(after.State) && (!isPrepared || isScriptCompleted))
            {
                before = PreparePlayer(save);
                isPrepared = true;
                scriptPosition = 0;
            }
        }

        if (existingSave == null)
            Directory.Delete(save, recursive: true);
    }

    /// <summary>
    /// Returns the steps that lead back to where the player was, and the index of the step to continue with.
    /// </summary>
    /// <param name="scriptPosition">Index of the step that the game was killed at.</param>
    static (string[] ResumeSteps, int NextStep) GetResumeSteps(PlayerState player, int scriptPosition)
    {
        bool hasAccount = player.Profile.userId != 0;
        if (!hasAccount)
            return ([], 0);

        bool hasChosenIdols = player.Cards.Count > 0;
        if (!hasChosenIdols)
            return (["touch Title", "touch TutorialCharaSelect"], Array.IndexOf(ScriptSteps, "scene TutorialCharaSelect"));

        if (!HasFinishedTutorial(player))
        {
            int clearedStages = player.Profile.stepId;
            return (["touch Title", "touch TutorialMenu", "wait 0.7", $"touch PazzleEntrance FullScreenButton Banner{clearedStages + 1}"],
                FindSteps(StageStep).ElementAt(clearedStages));
        }

        int[] homeSteps = [.. FindSteps(HomeStep)];
        int next = homeSteps.Where(i => i >= scriptPosition).FirstOrDefault(homeSteps[0]);
        return (["touch Title", ReturnHomeStep], next);
    }

    static bool HasFinishedTutorial(PlayerState player) => player.Profile.stepId >= Tutorial.StepCount;

    static IEnumerable<int> FindSteps(string prefix) =>
        Enumerable.Range(0, ScriptSteps.Length).Where(i => ScriptSteps[i].StartsWith(prefix, StringComparison.Ordinal));

    /// <summary>Waits for a random time during startup. Returns a description for the log.</summary>
    static string WaitDuringStartup(Random random)
    {
        int time = random.Next(8000);
        Thread.Sleep(time);
        return $"{time} ms after the start";
    }

    /// <summary>
    /// Waits for a random moment. In most cases, that's right after the server has saved a change, when the game may
    /// not have received the response yet. Returns a description for the log.
    /// </summary>
    static string WaitForRandomMoment(GameRun game, string save, Random random) =>
        random.Next(3) == 0 ? WaitForRandomStep(game, random) : WaitForRandomChange(game, save, random);

    /// <summary>
    /// Waits until the script has reached a random step, and a moment longer. Returns how much longer, for the log.
    /// </summary>
    static string WaitForRandomStep(GameRun game, Random random)
    {
        int stepCount = game.CompletedSteps + random.Next(MaxStepsAhead);
        int delay = random.Next(2000);
        game.WaitUntil(() => game.CompletedSteps >= stepCount);
        Thread.Sleep(delay);
        return $"{delay} ms later";
    }

    /// <summary>
    /// Waits until the server has written to its database a few times. Returns a description for the log.
    /// </summary>
    static string WaitForRandomChange(GameRun game, string save, Random random)
    {
        string file = PlayerSnapshot.GetDatabasePath(save) + "-wal";
        int remainingChanges = random.Next(1, 5);
        int delay = random.Next(40);
        DateTime lastWriteTime = File.GetLastWriteTimeUtc(file);

        game.WaitUntil(() =>
        {
            DateTime writeTime = File.GetLastWriteTimeUtc(file);
            if (writeTime != lastWriteTime)
                remainingChanges--;
            lastWriteTime = writeTime;
            return remainingChanges == 0;
        });

        Thread.Sleep(delay);
        return $"{delay} ms after a change";
    }

    /// <summary>
    /// Resets the player's cards, currencies and presents, so that the steps after the tutorial can be repeated.
    /// </summary>
    static PlayerSnapshot PreparePlayer(string save)
    {
        // Without this, the shop would ask for the player's age, and the purse would soon be empty.
        Files.UseFolder(save);
        Purse.Money = Purse.Limit;
        UserPrefs.Instance.Load();
        UserPrefs.Instance.User.AgeRegisterDone = 1;
        UserPrefs.Instance.Save();

        using (var store = new PlayerStore(PlayerSnapshot.GetDatabasePath(save)))
        {
            PlayerRow row = store.Find(PlayerKey.UserId, store.GetLastUserId())!;
            PlayerState state = RecordJson.Read<PlayerState>(row.State);

            state.Cards.RemoveAll(card => !state.Teams[0].memberUids.Contains(card.uid));
            foreach (CardInfo card in state.Cards)
            {
                card.level = 1;
                card.exp = 0;
                card.luckPoint = 1;
            }

            for (int i = 0; i < 10; i++)
                state.Cards.Add(new CardInfo { uid = ++state.LastCardUid, cardId = LessonNoteCard, level = 1, luckPoint = 1, attachedCardId = "" });

            state.Resource.ageageCoin = state.Resource.freeJewel = 10_000;
            state.Resource.stamina = 100;
            state.Presents =
            [
                new PresentInfo
                {
                    presentId = ++state.LastPresentId, itemType = ItemKind.Item, itemId = ItemIds.Stones, count = 1,
                    title = "", message = "", conditionId = "",
                },
            ];

            state.Profile.boxSize = 0;
            state.Friends.Clear();
            state.Season.Purchases[FirstPurchaseBonus] = 1;
            store.Update(row with { State = RecordJson.Write(state) });
        }

        return PlayerSnapshot.ReadAfterKill(save);
    }

    static IEnumerable<string> ReadSteps(string walk) =>
        File.ReadLines(Path.Combine(AppContext.BaseDirectory, walk)).Where(static line => line.Length > 0 && line[0] != '#');

    static int GetSetting(string name, int defaultValue) =>
        int.TryParse(Environment.GetEnvironmentVariable(name), out int value) ? value : defaultValue;
}
