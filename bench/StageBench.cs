using net;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>
/// Simulates every stage except the tutorial many times and prints the results for a beginner, an ordinary player and a
/// good player. The player called "lessons" is a beginner who trains the cards more.
/// </summary>
static class StageBench
{
    const int Rounds = 15;
    const string RankLetters = "-CBAS";

    /// <summary>
    /// The main stage that typical players of event and side stages have reached, in the middle of all main stages.
    /// </summary>
    const int TypicalProgress = 8;

    internal static readonly PlayerKind[] Players =
    [
        new("beginner", ThinkTime: 2.8f, PieceTime: 0.22f, NoticedChainFraction: 0.35f, MaxChainLength: 4, FeverTapTime: 1.1f, Training: 2, RhythmScore: 4000),
        new("lessons", ThinkTime: 2.8f, PieceTime: 0.22f, NoticedChainFraction: 0.35f, MaxChainLength: 4, FeverTapTime: 1.1f, Training: 5, RhythmScore: 4000),
        new("ordinary", ThinkTime: 1.2f, PieceTime: 0.14f, NoticedChainFraction: 0.6f, MaxChainLength: 6, FeverTapTime: 0.8f, Training: 7.5f, RhythmScore: 10000),
        new("good", ThinkTime: 0.8f, PieceTime: 0.1f, NoticedChainFraction: 0.85f, MaxChainLength: 8, FeverTapTime: 0.6f, Training: 9.3f, RhythmScore: 17000),
    ];

    /// <param name="stageId">The stage to simulate, or null for all.</param>
    internal static void Run(string? stageId = null)
    {
        using var host = CreateHost();

        Console.WriteLine("stage        player     wins   score  rank  rank S  rhythm game");
        foreach (var stage in WebMasterData.Instance.Master.masterStage.Where(row => stageId == null ? row.category != StageCategory.Tutorial : row.id == stageId))
        {
            foreach (var player in Players)
                PrintResults(stage, player, [.. Enumerable.Range(1, Rounds).Select(seed => Play(host, stage, player, seed))]);
        }
    }

    internal static PlayerKind GetPlayer(string name) =>
        Array.Find(Players, player => player.Name == name) ?? throw new ArgumentException($"There is no player called {name}");

    /// <summary>Starts the game with the current tables.</summary>
    internal static TestHost CreateHost()
    {
        var host = new TestHost();
        WebMasterData.Instance.ApplyTables(new MasterData(Path.Combine(ContentFolder.Root, "Tables"), DateTime.Today).List);
        Logined.Instance.IsLogined = true;
        return host;
    }

    static void PrintResults(MasterStage stage, PlayerKind player, List<(int Score, bool HasRhythmGame)> plays)
    {
        int[] scores = [.. plays.Select(static play => play.Score).Order()];
        int medianScore = scores[Rounds / 2];
        int rank = stage.RankScores().Count(rankScore => medianScore >= rankScore);

        Console.WriteLine(
            $"{stage.id}  {player.Name,-8} {FormatPercentage(play => play.Score >= stage.clear_like_point)} {medianScore,7}  {RankLetters[rank],4}  "
            + $"{FormatPercentage(play => play.Score >= stage.rank_s_like_point)}  {FormatPercentage(static play => play.HasRhythmGame),11}");

        string FormatPercentage(Func<(int Score, bool HasRhythmGame), bool> which) => $"{plays.Count(which) * 100 / Rounds,4} %";
    }

    /// <summary>Plays a stage and calculates the score in the same way as the server.</summary>
    internal static (int Score, bool HasRhythmGame) Play(TestHost host, MasterStage stage, PlayerKind player, int seed)
    {
        // Only main stages are numbered in the order in which players reach them.
        int progress = stage.category == StageCategory.Main ? stage.stage_index : TypicalProgress;
        SetTeam(progress, player);
        return PlayWithCurrentTeam(host, stage, player, seed);
    }

    /// <summary>Plays a stage with the team that is set in <see cref="CharacterData"/>.</summary>
    internal static (int Score, bool HasRhythmGame) PlayWithCurrentTeam(TestHost host, MasterStage stage, PlayerKind player, int seed)
    {
        Rng.Seed(seed);
        PazzleEntrance.StoryId = PazzleManager.StoryId = stage.id;
        PazzleEntrance.ServerParam = CreateStartResponse(stage, seed);
        PazzleData.SetupMasterStage(stage);

        var team = CharacterData.Instance.Team;
        PazzleData.SetupCardSpattack(team.Deck, stage.id);
        PazzleData.FriendPiece = team.Friends;

        Scenes.Load("PazzleGame");
        host.RunFrames(2);
        foreach (int _ in new StagePlayer(player, new Random(seed)).Play())
            host.RunFrames();

        var result = host.Get("RootResult");
        host.RunUntil(() => result.IsShown, 1000);
        bool hasRhythmGame = SceneObject.Find<PazzleTensionGauge>().CheckBonusMode();
        int score = SceneObject.Find<PazzleScore>().Score + (hasRhythmGame ? player.RhythmScore : 0);
        return ((int)(score * PazzleData.SpattackRate), hasRhythmGame);
    }

    /// <summary>
    /// Sets a typical team. Early teams consist of the starting card and two common cards, later ones of SR cards from the
    /// first gachas.
    /// </summary>
    /// <param name="progress">The main stage that the player has reached.</param>
    internal static void SetTeam(int progress, PlayerKind player)
    {
        string[] cards = progress <= 4 ? ["crd_31_0001", "crd_11_0009", "crd_11_0006"] : ["crd_31_0001", "crd_31_0003", "crd_31_0009"];

        // Cards gain fewer levels in each stage, because higher ones need more notes and coins.
        int level = 1 + (int)(player.Training * Math.Sqrt(progress - 1));
        CharacterData.Instance.RecvServer(new ResponseUserProfile
        {
            cards = [.. cards.Select((id, i) => new CardInfo { uid = i + 1, cardId = id, level = level, luckPoint = 1, attachedCardId = "" })],
            teams = [new TeamInfo { teamId = 1, name = "", memberUids = [1, 2, 3] }],
            mainTeamId = 1,
            cardHistory = [],
        });
    }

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
        new Random(seed).Shuffle(gifts);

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
