using net;

namespace Velmira.Tests.Puzzle;

/// <summary>Tests the settings that events add to their stages.</summary>
public sealed class EventStageTests : IDisposable
{
    const string Stage = "stg_1", Event = "evt_1", GatherEvent = "gather_1", Song = "snd_001", Choco = "choco";

    readonly TestHost host = new();

    public void Dispose() => host.Dispose();

    [Theory]
    [InlineData(EventKind.Ranking)]
    [InlineData(EventKind.Songs)]
    [InlineData(EventKind.ScoreAttack)]
    [InlineData(EventKind.Ornaments)]
    [InlineData(EventKind.Gathering)]
    public void A_stage_only_uses_the_rules_of_its_own_event(int eventKind)
    {
        var stage = CreateStage(CreateTables(eventKind));

        Assert.Equal(eventKind == EventKind.Songs, stage.IsSoundCollection);
        Assert.Equal(eventKind == EventKind.ScoreAttack, stage.HighScoreGatherEvent.Active);
        Assert.Equal(eventKind == EventKind.Ornaments, stage.IsCollection);
        Assert.Equal(eventKind == EventKind.Gathering, stage.GatherEvent.Active);
    }

    [Theory]
    [InlineData(new[] { 1 }, new[] { 2 }, 2)]
    // If all levels are complete, the last one is played again.
    [InlineData(new[] { 1, 2, 3 }, new int[0], 3)]
    [InlineData(new[] { 2, 3 }, new int[0], 1)]
    public void The_first_incomplete_level_of_a_song_is_played(int[] completedLevels, int[] startedLevels, int expectedLevel)
    {
        UserPrefs.Instance.User.SoundCollectionInfo =
        [
            .. completedLevels.Select(static level => CreateProgress(level, PanelsState.Complete)),
            .. startedLevels.Select(static level => CreateProgress(level, PanelsState.Collecting)),
        ];

        var stage = CreateStage(CreateTables(EventKind.Songs));

        Assert.Equal(GetScores(expectedLevel), stage.SoundCollectionScore);

        static SoundCollectionInfo CreateProgress(int level, PanelsState state) =>
            new() { soundCollectionId = $"{Song}_{level}", soundCollectionState = (int)state };
    }

    [Theory]
    [InlineData("")]
    [InlineData("snd")]
    [InlineData("snd_999_1")]
    public void A_song_event_stage_without_a_known_song_is_a_normal_stage(string songId)
    {
        var tables = CreateTables(EventKind.Songs);
        // In song events, the stage's first gift belongs to the song.
        tables.masterStage[0].gift1_id = songId;

        var stage = CreateStage(tables);

        Assert.False(stage.IsSoundCollection);
    }

    [Fact]
    public void Missing_images_and_senders_of_event_items_become_empty_entries()
    {
        const string ItemWithoutImage = "unknown", ItemWithoutSender = "cake";
        var tables = CreateTables(EventKind.Gathering);
        var row = tables.masterEventGatherRanking[0];
        (row.item1_id, row.item1_point, row.item1_sender_id) = (Choco, 10, "baker");
        (row.item2_id, row.item2_point) = (ItemWithoutImage, 20);
        (row.item4_id, row.item4_point) = (ItemWithoutSender, 40);
        tables.masterItem.Add(new() { id = ItemWithoutSender, image_path = "cake image" });
        tables.masterPuzzleConfig =
        [
            new() { event_id = Event, name = "baker", value1 = "from the baker", value2 = "face" },
            // The sender of the second item, which doesn't specify one.
            new() { event_id = Event, name = "sender_2", value1 = "from sender 2", value2 = "face" },
        ];

        var gather = CreateStage(tables).GatherEvent;

        Assert.Equal([Choco, ItemWithoutImage, ItemWithoutSender], gather.ItemId);
        Assert.Equal([10, 20, 40], gather.ItemPoint);
        Assert.Equal(["choco image", "", "cake image"], gather.ItemPieceName);
        Assert.Equal(["from the baker", "from sender 2", ""], gather.SenderMessage);
    }

    [Fact]
    public void Failure_items_are_sorted_by_score_and_have_images()
    {
        var tables = CreateTables(EventKind.Gathering);
        tables.masterEventGatherRankingFailureItem =
            [CreateFailure(30_000), CreateFailure(10_000), CreateFailure(20_000)];

        var gather = CreateStage(tables).GatherEvent;

        Assert.Equal([10_000, 20_000, 30_000], gather.FailureItem.Select(static tier => tier.MaxLikePoint));
        // Only the first of five possible items is set.
        Assert.Equal(["choco image", "", "", "", ""], gather.FailurePieceName);
    }

    [Fact]
    public void A_gather_stage_works_without_failure_items()
    {
        var tables = CreateTables(EventKind.Gathering);
        tables.masterEventGatherRankingFailureItem = [];

        var gather = CreateStage(tables).GatherEvent;

        Assert.True(gather.Active);
        Assert.Empty(gather.FailurePieceName);
    }

    static PazzleManager CreateStage(ResponseMasterGetList tables)
    {
        MasterTables.Load(tables);
        PazzleManager.StoryId = Stage;
        return new SceneObject("stage").Add<PazzleManager>();
    }

    /// <summary>Returns the scores at which a level of the song gives its three panels.</summary>
    static int[] GetScores(int level) => [level * 100, level * 200, level * 300];

    /// <summary>Creates a stage with an event of the given kind, and the settings for events of all kinds.</summary>
    static ResponseMasterGetList CreateTables(int eventKind) => new()
    {
        masterStage = [new() { id = Stage, event_id = Event, gift1_id = $"{Song}_1" }],
        masterEvent = [new() { id = Event, active_flag = eventKind, data_type = DataType.InUse }],
        // These rows are not sorted by level.
        masterSoundCollection = [CreateLevel(3), CreateLevel(1), CreateLevel(2)],
        masterEventCollectionReward = [new() { id = "tree", event_id = Event }],
        masterEventScoreAttack = [new() { id = "cup", event_id = Event, event_type = ScoreAttackType.WithItems }],
        masterEventGatherRanking = [new() { id = GatherEvent, event_id = Event, event_type = GatherType.ByTime }],
        masterItem = [new() { id = Choco, image_path = "choco image" }],
    };

    static MasterSoundCollection CreateLevel(int level)
    {
        int[] scores = GetScores(level);
        return new() { id = $"{Song}_{level}", level = level, condition1 = scores[0], condition2 = scores[1], condition3 = scores[2] };
    }

    /// <summary>Creates failure items, which are worthless and can replace event items up to a score.</summary>
    static MasterEventGatherRankingFailureItem CreateFailure(int maxScore) =>
        new() { event_gather_ranking_id = GatherEvent, max_like_point = maxScore, item1_id = Choco, data_type = DataType.InUse };
}
