/*
 * Run starts one process per season, and PrintSeason writes a StageResult line for each play to
 * standard output. Run parses these lines, groups them by stage and player, and prints a table.
 * Since the output carries the data, any other text that a season prints would be parsed as a
 * result. Within a season, PlayerSimulation advances the player day by day, and Play runs the
 * puzzle scene frame by frame for each newly reached stage. SkillBench shares CreateHost,
 * GetPlayer and Play.
 */
using net;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>
/// Simulates seasons of a beginner, an ordinary player and a good player. They play each stage several times on the day
/// on which they reach it, with the cards that they have drawn and trained until then.
/// </summary>
static class StageBench
{
    /// <summary>First argument of the processes that this benchmark starts.</summary>
    internal const string PlayCommand = "play-stages";

    /// <summary>Number of seasons, in which the players draw different cards.</summary>
    const int Seasons = 10;

    /// <summary>
    /// Ten seasons give at most 30 plays per stage and player, and fewer if the stage isn't reached
    /// in some of them.
    /// </summary>
    const int PlaysPerSeason = 3;
    /// <summary>
    /// Indexed by the number of rank scores reached: 0 is "-", 2 is "B" and 4 is "S".
    /// </summary>
    const string RankLetters = "-CBAS";

    /// <summary>
    /// The name links a play to its player in the output of the processes and in GetPlayer, so it
    /// has to be unique. RhythmScore is a fixed amount that Play adds when the rhythm game is
    /// reached.
    /// </summary>
    internal static readonly PlayerKind[] Players =
    [
        new("beginner", ThinkTime: 2.8f, PieceTime: 0.22f, NoticedChainFraction: 0.35f, MaxChainLength: 4, FeverTapTime: 1.1f, RhythmScore: 4000),
        new("ordinary", ThinkTime: 1.2f, PieceTime: 0.14f, NoticedChainFraction: 0.6f, MaxChainLength: 6, FeverTapTime: 0.8f, RhythmScore: 10000),
        new("good", ThinkTime: 0.8f, PieceTime: 0.1f, NoticedChainFraction: 0.85f, MaxChainLength: 8, FeverTapTime: 0.6f, RhythmScore: 17000),
    ];

    /// <param name="stageId">The stage to print, or null for all.</param>
    internal static void Run(string? stageId = null)
    {
        var seasons = Simulations.Run(Enumerable.Range(1, Seasons).Select(static luck => (string[])[PlayCommand, $"{luck}"]));
        var lines = seasons.SelectMany(static output => output.Split('\n', StringSplitOptions.RemoveEmptyEntries));
        // The queries above are lazy. ToLookup runs them, so the processes start here, and the
        // table begins only when all of them have ended successfully.
        ILookup<(string Stage, string Player), StageResult> results = lines.Select(StageResult.Parse).ToLookup(static play => (play.StageId, play.Player));

        Console.WriteLine("stage        player    day  untouched   wins   score  rank  rank S  rhythm game");
        List<MasterStage> stages = new MasterData(Path.Combine(ContentFolder.Root, "Tables"), DateTime.Today).List.masterStage;
        foreach (MasterStage stage in stages.Where(row => stageId == null || row.id == stageId))
        {
            foreach (PlayerKind player in Players)
            {
                // Skips stages that the player reached in no season, because PrintResults can't
                // take the minimum or median of an empty list.
                if (results.Contains((stage.id, player.Name)))
                    PrintResults(stage, player, [.. results[(stage.id, player.Name)]]);
            }
        }
    }

    internal static PlayerKind GetPlayer(string name) =>
        Array.Find(Players, player => player.Name == name) ?? throw new ArgumentException($"There is no player called {name}");

    /// <summary>Starts the game with the current tables.</summary>
    internal static TestHost CreateHost()
    {
        var host = new TestHost();
        WebMasterData.Instance.ApplyTables(new MasterData(Path.Combine(ContentFolder.Root, "Tables"), DateTime.Today).List);
        // Set directly, because no login takes place here.
        Logined.Instance.IsLogined = true;
        return host;
    }

    static void PrintResults(MasterStage stage, PlayerKind player, List<StageResult> plays)
    {
        int[] scores = [.. plays.Select(static play => play.Score).Order()];
        // With an even number of plays this is the upper of the two middle scores, such as the
        // 16th of 30.
        int medianScore = scores[scores.Length / 2];
        // Counts the thresholds that the median reaches. If it reaches three of them, the letter
        // is "A".
        int rank = stage.RankScores().Count(rankScore => medianScore >= rankScore);

        Console.WriteLine(
            $"{stage.id}  {player.Name,-8}  {plays.Min(static play => play.Day),3}  {FormatPercentage(play => play.UntouchedScore >= stage.clear_like_point),9}  "
            + $"{FormatPercentage(play => play.Score >= stage.clear_like_point)} {medianScore,7}  {RankLetters[rank],4}  "
            + $"{FormatPercentage(play => play.Score >= stage.rank_s_like_point)}  {FormatPercentage(static play => play.HasRhythmGame),11}");

        // Integer division rounds down, so 20 of 30 plays are shown as 66 %.
        string FormatPercentage(Func<StageResult, bool> which) => $"{plays.Count(which) * 100 / plays.Count,4} %";
    }

    /// <summary>Simulates a season of each player, and prints a line for each play of a new stage.</summary>
    internal static void PrintSeason(int luck)
    {
        using TestHost host = CreateHost();
        foreach (PlayerKind kind in Players)
        {
            // Starts empty for each kind of player, so that all of them play a stage when they
            // reach it themselves.
            HashSet<string> reachedStages = [];
            foreach ((int day, Player player) in PlayerSimulation.GetSeason(luck))
            {
                // Comes before the check for new stages, so that these are played with the cards
                // and progress of the same day.
                PlayerSimulation.PlayDay(host, kind, player, day);
                // Add returns false for a known stage, so each stage is played on one day only. It
                // has to stay behind IsReached, or stages would be recorded before they are
                // reached.
                foreach (MasterStage stage in player.Master.Stages.Where(stage => IsReached(player, stage) && reachedStages.Add(stage.id)))
                    PrintPlays(host, kind, player, stage, day + 1, luck);
            }
        }
    }

    /// <summary>
    /// A main stage counts once it is cleared, any other as soon as it is open.
    /// </summary>
    static bool IsReached(Player player, MasterStage stage) =>
        stage.category == StageCategory.Main ? Stages.IsCleared(player, stage.id) : Stages.IsOpen(player, stage);

    static void PrintPlays(TestHost host, PlayerKind kind, Player player, MasterStage stage, int day, int luck)
    {
        // One team serves all plays of the stage, so they differ only by their seed.
        CardOwner.ChooseTeam(player, stage);
        // Seeds don't overlap between seasons: luck 1 uses 3 to 5, and luck 2 uses 6 to 8.
        for (int i = 0; i < PlaysPerSeason; i++)
        {
            (int score, bool hasRhythmGame) = Play(host, stage, kind, seed: (luck * PlaysPerSeason) + i);
            // The score from the team's power alone, without any points from the puzzle. It is
            // calculated after Play, which sets up PazzleData for this stage and team.
            int untouchedScore = (int)(CharacterData.Instance.Team.Power * PazzleData.SpattackRate);
            Console.WriteLine(new StageResult(stage.id, kind.Name, day, untouchedScore, score, hasRhythmGame));
        }
    }

    /// <summary>
    /// Plays a stage with the team that is set in <see cref="CharacterData"/>. Calculates the score in the same way as the
    /// server.
    /// </summary>
    internal static (int Score, bool HasRhythmGame) Play(TestHost host, MasterStage stage, PlayerKind player, int seed)
    {
        // The game's generator and the simulated player's own Random both start from the seed, so
        // that a play can be repeated.
        Rng.Seed(seed);
        // The scene takes its stage, start response and team from static fields, so all of them
        // are set before it is loaded.
        PazzleEntrance.StoryId = PazzleManager.StoryId = stage.id;
        PazzleEntrance.ServerParam = CreateStartResponse(stage, seed);
        PazzleData.SetupMasterStage(stage);

        var team = CharacterData.Instance.Team;
        PazzleData.SetupCardSpattack(team.Deck, stage.id);
        PazzleData.FriendPiece = team.Friends;

        Scenes.Load("PazzleGame");
        host.RunFrames(2);
        // Each step of the player is followed by one frame. The value of the step isn't needed.
        foreach (int _ in new StagePlayer(player, new Random(seed)).Play())
            host.RunFrames();

        var result = host.Get("RootResult");
        // The score is read only after the result appears.
        host.RunUntil(() => result.IsShown, 1000);
        bool hasRhythmGame = SceneObject.Find<PazzleTensionGauge>().CheckBonusMode();
        int score = SceneObject.Find<PazzleScore>().Score + (hasRhythmGame ? player.RhythmScore : 0);
        // The rhythm score is added before the rate applies. With 20,000 points, an ordinary
        // player in the rhythm game and a rate of 1.5, the result is (20,000 + 10,000) * 1.5 =
        // 45,000.
        return ((int)(score * PazzleData.SpattackRate), hasRhythmGame);
    }

    /// <summary>
    /// Builds the start response locally, so that a stage can be played without a request to a
    /// server.
    /// </summary>
    internal static ResponseStoryPuzzleStart CreateStartResponse(MasterStage stage, int seed)
    {
        RewardInfo[] gifts =
        [
            new() { itemType = stage.gift1_type, itemId = stage.gift1_id, rarity = stage.gift1_rarity },
            new() { itemType = stage.gift2_type, itemId = stage.gift2_id, rarity = stage.gift2_rarity },
            new() { itemType = stage.gift3_type, itemId = stage.gift3_id, rarity = stage.gift3_rarity },
            new() { itemType = stage.gift4_type, itemId = stage.gift4_id, rarity = stage.gift4_rarity },
            new() { itemType = stage.gift5_type, itemId = stage.gift5_id, rarity = stage.gift5_rarity },
        ];
        // Decides which three of the five gifts become friend rewards below. The same seed gives
        // the same choice.
        new Random(seed).Shuffle(gifts);

        // Find returns null for a stage without matching gather rules, which leads to an empty
        // list of items.
        var gatherRules = WebMasterData.Instance.Master.masterEventGatherRanking.Find(row => row.event_id == stage.event_id);
        var gatherItems = (gatherRules?.Items() ?? []).Select(static item => item.Id);

        return new ResponseStoryPuzzleStart
        {
            gameId = "",
            supporters = [.. Enumerable.Range(0, 3).Select(static _ => new OtherProfileInfo { name = "", leaderCardId = "crd_31_0001" })],
            friendRewards = [.. gifts.Take(3)],
            doramaReward = new() { itemType = stage.dorama_gift_type, itemId = stage.dorama_gift_id, rarity = stage.dorama_gift_rarity },
            perfectReward = new() { itemType = stage.perfect_gift_type, itemId = stage.perfect_gift_id, rarity = stage.perfect_gift_rarity },
            gatherItems = [.. gatherItems.Where(static id => id != "")],
        };
    }
}
