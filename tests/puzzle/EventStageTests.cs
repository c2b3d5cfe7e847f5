using net;

namespace Velmira.Tests.Puzzle;

/// <summary>Settings that events add to their stages.</summary>
public sealed class EventStageTests : IDisposable
{
    readonly TestHost host = new();

    public void Dispose() => host.Dispose();

    [Theory]
    [InlineData(3, true, false, false, false)]
    [InlineData(4, false, false, true, false)]
    [InlineData(5, false, true, false, false)]
    [InlineData(6, false, false, false, true)]
    [InlineData(2, false, false, false, false)]
    public void An_event_sets_the_type_of_its_stages(int kind, bool song, bool ornaments, bool score, bool gather)
    {
        var stage = Open(Event(kind));
        Assert.Equal(
            (song, ornaments, score, gather),
            (stage.IsSoundCollection, stage.IsCollection, stage.HighScoreGatherEvent.Active, stage.GatherEvent.Active));
    }

    [Theory]
    [InlineData("1 0 -", "20,21,22")]
    [InlineData("1 1 1", "30,31,32")]
    [InlineData("- 1 1", "10,11,12")]
    public void The_first_incomplete_level_of_a_song_is_played(string states, string scores)
    {
        string[] levels = states.Split(' ');
        UserPrefs.Instance.User.SoundCollectionInfo =
        [
            .. levels.Select((state, i) => (state, i)).Where(static level => level.state != "-")
                .Select(static level => new SoundCollectionInfo { soundCollectionId = $"snd_001_{level.i + 1}", soundCollectionState = int.Parse(level.state) }),
        ];
        Assert.Equal(scores, string.Join(',', Open(Event(3)).SoundCollectionScore));
    }

    [Theory]
    [InlineData("")]
    [InlineData("snd")]
    [InlineData("snd_999_1")]
    public void A_song_event_stage_without_a_song_is_a_normal_stage(string gift)
    {
        var tables = Event(3);
        tables.masterStage[0].gift1_id = gift;
        Assert.False(Open(tables).IsSoundCollection);
    }

    [Fact]
    public void Missing_images_and_senders_leave_empty_entries()
    {
        var gather = Open(Event(6)).GatherEvent;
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
        var tables = Event(6);
        tables.masterEventGatherRankingFailureItem = [];
        var gather = Open(tables).GatherEvent;
        Assert.True(gather.Active);
        Assert.Empty(gather.FailurePieceName);
    }

    static PazzleManager Open(ResponseMasterGetList tables)
    {
        MasterTables.Load(tables);
        PazzleManager.StoryId = "stg_1";
        return new SceneObject("stage").Add<PazzleManager>();
    }

    static ResponseMasterGetList Event(int kind) => new()
    {
        masterStage = [new() { id = "stg_1", event_id = "evt_1", gift1_id = "snd_001_1" }],
        masterEvent = [new() { id = "evt_1", active_flag = kind, data_type = 1 }],
        masterSoundCollection =
        [
            .. new[] { 3, 1, 2 }.Select(static level => new MasterSoundCollection
            {
                id = $"snd_001_{level}", level = level, condition1 = level * 10, condition2 = (level * 10) + 1, condition3 = (level * 10) + 2,
            }),
        ],
        masterEventCollectionReward = [new() { id = "tree", event_id = "evt_1" }],
        masterEventScoreAttack = [new() { id = "cup", event_id = "evt_1", event_type = 2 }],
        masterEventGatherRanking =
        [
            new()
            {
                id = "gather", event_id = "evt_1", event_type = 2,
                item1_id = "a", item1_point = 10, item1_sender_id = "sender_of_a", item2_id = "nowhere", item2_point = 20,
                item4_id = "c", item4_point = 40,
            },
        ],
        masterEventGatherRankingFailureItem =
        [
            .. new[] { 30000, 10000, 20000 }.Select(static score => new MasterEventGatherRankingFailureItem
            {
                event_gather_ranking_id = "gather", max_like_point = score, item1_id = "a", data_type = 1,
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
