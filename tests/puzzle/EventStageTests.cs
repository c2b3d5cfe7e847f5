using net;

namespace Velmira.Tests.Puzzle;

/// <summary>Tests the settings that events add to their stages.</summary>
public sealed class EventStageTests : IDisposable
{
    readonly TestHost host = new();

    public void Dispose() => host.Dispose();

    [Theory]
    [InlineData(EventKind.Ranking)]
    [InlineData(EventKind.Songs)]
    [InlineData(EventKind.ScoreAttack)]
    [InlineData(EventKind.Ornaments)]
    [InlineData(EventKind.Gathering)]
    public void An_event_sets_the_type_of_its_stages(int eventKind)
    {
        var stage = CreateStage(CreateTables(eventKind));
        Assert.Equal(eventKind == EventKind.Songs, stage.IsSoundCollection);
        Assert.Equal(eventKind == EventKind.ScoreAttack, stage.HighScoreGatherEvent.Active);
        Assert.Equal(eventKind == EventKind.Ornaments, stage.IsCollection);
        Assert.Equal(eventKind == EventKind.Gathering, stage.GatherEvent.Active);
    }

    /// <param name="levelStates">
    /// For each level of the song: 1 if it is complete, 0 if it isn't, and "-" if it hasn't been started.
    /// </param>
    [Theory]
    [InlineData("1 0 -", "20,21,22")]
    [InlineData("1 1 1", "30,31,32")]
    [InlineData("- 1 1", "10,11,12")]
    public void The_first_incomplete_level_of_a_song_is_played(string levelStates, string expectedScores)
    {
        string[] states = levelStates.Split(' ');
        List<SoundCollectionInfo> startedLevels = [];
        for (int i = 0; i < states.Length; i++)
        {
            if (states[i] != "-")
                startedLevels.Add(new() { soundCollectionId = $"snd_001_{i + 1}", soundCollectionState = int.Parse(states[i]) });
        }

        UserPrefs.Instance.User.SoundCollectionInfo = startedLevels;
        var stage = CreateStage(CreateTables(EventKind.Songs));
        Assert.Equal(expectedScores, string.Join(',', stage.SoundCollectionScore));
    }

    [Theory]
    [InlineData("")]
    [InlineData("snd")]
    [InlineData("snd_999_1")]
    public void A_song_event_stage_without_a_song_is_a_normal_stage(string songId)
    {
        var tables = CreateTables(EventKind.Songs);
        tables.masterStage[0].gift1_id = songId;
        Assert.False(CreateStage(tables).IsSoundCollection);
    }

    [Fact]
    public void Missing_images_and_senders_leave_empty_entries()
    {
        var gather = CreateStage(CreateTables(EventKind.Gathering)).GatherEvent;
        Assert.Equal(["a", "nowhere", "c"], gather.ItemId);
        Assert.Equal([10, 20, 40], gather.ItemPoint);
        Assert.Equal(["pic_a", "", "pic_c"], gather.ItemPieceName);
        Assert.Equal(["from a", "second", ""], gather.SenderMessage);
        Assert.Equal([10000, 20000, 30000], gather.FailureItem.Select(static tier => tier.MaxLikePoint));
        Assert.Equal(["pic_a", "", "", "", ""], gather.FailurePieceName);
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
        PazzleManager.StoryId = "stg_1";
        return new SceneObject("stage").Add<PazzleManager>();
    }

    static ResponseMasterGetList CreateTables(int eventKind) => new()
    {
        masterStage = [new() { id = "stg_1", event_id = "evt_1", gift1_id = "snd_001_1" }],
        masterEvent = [new() { id = "evt_1", active_flag = eventKind, data_type = DataType.InUse }],
        masterSoundCollection =
        [
            .. new[] { 3, 1, 2 }.Select(static level => new MasterSoundCollection
            {
                id = $"snd_001_{level}", level = level, condition1 = level * 10, condition2 = (level * 10) + 1, condition3 = (level * 10) + 2,
            }),
        ],
        masterEventCollectionReward = [new() { id = "tree", event_id = "evt_1" }],
        masterEventScoreAttack = [new() { id = "cup", event_id = "evt_1", event_type = ScoreAttackType.WithItems }],
        masterEventGatherRanking =
        [
            new()
            {
                id = "gather", event_id = "evt_1", event_type = GatherType.ByTime,
                item1_id = "a", item1_point = 10, item1_sender_id = "sender_of_a", item2_id = "nowhere", item2_point = 20,
                item4_id = "c", item4_point = 40,
            },
        ],
        masterEventGatherRankingFailureItem =
        [
            .. new[] { 30000, 10000, 20000 }.Select(static score => new MasterEventGatherRankingFailureItem
            {
                event_gather_ranking_id = "gather", max_like_point = score, item1_id = "a", data_type = DataType.InUse,
            }),
        ],
        masterItem = [new() { id = "a", image_path = "pic_a" }, new() { id = "c", image_path = "pic_c" }],
        masterPuzzleConfig =
        [
            new() { event_id = "evt_1", name = "sender_of_a", value1 = "from a", value2 = "face" },
            new() { event_id = "evt_1", name = "sender_2", value1 = "second", value2 = "face" },
        ],
    };
}
