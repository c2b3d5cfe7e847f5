using net;

namespace Velmira;

/// <summary>Detects whether the stage belongs to an event and loads the event's settings.</summary>
public partial class PazzleManager
{
    /// <summary>Length of a song ID. The IDs of all levels of a song start with the song's ID.</summary>
    const int SongIdLength = 7;

    /// <summary>Settings of a score attack event in which the player also gathers points.</summary>
    public class HighScoreGatherEventT
    {
        public bool Active;
        public string GatherId = "";
        public string EventId = "";
    }

    /// <summary>
    /// The failure items for a range of scores. These worthless items may appear instead of event items.
    /// </summary>
    public class GatherEventFailureT
    {
        /// <summary>Maximum score at which these chances apply.</summary>
        public int MaxLikePoint;

        public string[] ItemId = ["", "", "", "", ""];

        /// <summary>The chance of each item, in thousandths.</summary>
        public int[] ItemWeight = new int[5];

        public string[] ItemSender = ["", "", "", "", ""];
    }

    /// <summary>
    /// Settings of a gather event, in which the player collects items for points. Each item is brought by a sender. All
    /// lists about items or senders have one entry per item.
    /// </summary>
    public class GatherEventT
    {
        public bool Active;
        public string GatherId = "";
        public string EventId = "";

        public int EventType = GatherType.ByScore;
        public MasterEventGatherRanking? MasterData;
        public List<string> ItemId = [];
        public List<int> ItemPoint = [];
        public List<string> SenderId = [];
        public List<string> ItemPieceName = [];
        public List<string> SenderMessage = [];
        public List<string> SenderImage = [];

        /// <summary>Sorted by score, in ascending order.</summary>
        public List<GatherEventFailureT> FailureItem = [];

        public List<string> FailurePieceName = [];
        public List<string> FailureSenderMessage = [];
        public List<string> FailureSenderImage = [];

        /// <summary>ID of the character whose erased pieces give points.</summary>
        public string PieceId = "";

        public int PiecePoint;

        /// <summary>Score at which the next item appears.</summary>
        public int PutScore;

        /// <summary>Time until the next item appears, in seconds.</summary>
        public float PutTimer;

        /// <summary>Index of the next item in the list from the server.</summary>
        public int PutItemIdx;

        /// <summary>
        /// Whether items appear at regular intervals rather than at certain scores. Only timed events have failure
        /// items.
        /// </summary>
        public bool IsTimed => EventType == GatherType.ByTime;
    }

    public bool IsSoundCollection;
    public string SoundCollectionId = "";

    /// <summary>Scores at which the player receives the pieces of the music record.</summary>
    public List<int> SoundCollectionScore = [];

    public bool IsCollection;
    public string CollectionId = "";

    /// <summary>ID of the board that the ornaments fill.</summary>
    public string CollectionRewardId = "";

    // Score at which the first ornament appears, and the number of points between further ornaments.
    public int CollectionPutFirstScore, CollectionPutGapScore;

    /// <summary>Score at which the next ornament appears.</summary>
    public int CollectionPutScore;

    public GatherEventT GatherEvent = new();
    public HighScoreGatherEventT HighScoreGatherEvent = new();

    /// <summary>Loads the settings of the stage's song event. Returns false if the stage has none.</summary>
    public bool ChkSoundCollectionStage()
    {
        var rows = Master?.masterSoundCollection;
        if (rows == null || FindEvent(EventKind.Songs) == null)
            return false;

        // In song events, the stage's first gift is a panel of the music record. Its ID starts with the song's ID.
        SoundCollectionId = MasterStage!.gift1_id ?? "";
        if (SoundCollectionId.Length < SongIdLength)
            return false;

        string song = SoundCollectionId[..SongIdLength];
        List<MasterSoundCollection> levels =
            [.. rows.Where(row => row.id.StartsWith(song, StringComparison.Ordinal)).OrderBy(static row => row.level)];
        if (levels.Count == 0)
        {
            kx_u.PRINT($"ChkSoundCollectionStage() NoData: stage={StoryId} sc_id{SoundCollectionId}");
            return false;
        }

        SetSoundCollectionScore(levels, SoundCollectionScore);
        return true;
    }

    /// <summary>
    /// Fills the list with the scores for the first level that the player hasn't completed. If all levels are
    /// completed, uses the last one.
    /// </summary>
    public void SetSoundCollectionScore(List<MasterSoundCollection> levels, List<int> scores)
    {
        int index = levels.FindIndex(static level => !IsCompleted(level));
        if (index < 0)
            index = levels.Count - 1;
        var level = levels[index];

        scores.Clear();
        scores.AddRange([level.condition1, level.condition2, level.condition3]);
        kx_u.PRINT($"round={index} score={string.Join(',', scores)}");
    }

    static bool IsCompleted(MasterSoundCollection musicRecord)
    {
        var info = UserPrefs.Instance.User.SoundCollectionInfo.Find(info => info.soundCollectionId == musicRecord.id);
        if (info == null)
            return false;
        kx_u.PRINT($"{info.soundCollectionId} state={info.soundCollectionState}");
        return info.soundCollectionState != (int)PanelsState.Collecting;
    }

    /// <summary>Loads the settings of the stage's ornament event. Returns false if the stage has none.</summary>
    public bool ChkCollectionStage()
    {
        var rewards = Master?.masterEventCollectionReward;
        if (rewards == null || FindEvent(EventKind.Ornaments) is not { } evt)
            return false;

        if (rewards.Find(row => row.event_id == evt.id) is not { } reward)
        {
            kx_u.PRINT($"ChkCollectionStage() NoReward: stage={StoryId} collection_id={evt.id}");
            return false;
        }

        CollectionId = evt.id;
        CollectionRewardId = reward.id;
        SetCollectionPutScore();
        return true;
    }

    public void SetCollectionPutScore()
    {
        CollectionPutScore = CollectionPutFirstScore = GameConfig.GetInt("xmas_first_drop_score", 3500);
        CollectionPutGapScore = GameConfig.GetInt("xmas_next_drop_score", 500);
    }

    /// <summary>
    /// Loads the settings of the stage's score attack event. Returns false if the stage has none or if the event has no
    /// items to gather.
    /// </summary>
    public bool ChkHighScoreGatherStage()
    {
        if (FindEvent(EventKind.ScoreAttack) is not { } evt)
            return false;
        var row = Master?.masterEventScoreAttack?.Find(row => row.event_id == evt.id);
        if (row == null || row.event_type != ScoreAttackType.WithItems)
            return false;

        HighScoreGatherEvent.EventId = evt.id;
        HighScoreGatherEvent.GatherId = row.id;
        return true;
    }

    /// <summary>Loads the settings of the stage's gather event. Returns false if the stage has none.</summary>
    public bool ChkGatherStage()
    {
        if (FindEvent(EventKind.Gathering) is not { } evt)
            return false;

        var row = Master?.masterEventGatherRanking?.Find(row => row.event_id == evt.id);
        if (row == null || Master?.masterItem == null)
            return false;

        GatherEvent.EventId = evt.id;
        GatherEvent.GatherId = row.id;
        GatherEvent.EventType = row.event_type;
        GatherEvent.MasterData = row;

        GatherEvent.PutScore = row.first_like_point;
        GatherEvent.PutTimer = row.first_wait_time;

        GatherEvent.PieceId = row.panel_character_id ?? "";
        GatherEvent.PiecePoint = row.panel_point;

        SetGatherItemSenderInfo();
        return true;
    }

    /// <summary>Looks up the images and messages of all items and senders. Missing ones become "".</summary>
    public void SetGatherItemSenderInfo()
    {
        AddItemsAndSenders(GatherEvent.MasterData!);
        AddItemImages(GatherEvent.ItemId, GatherEvent.ItemPieceName);
        AddSenderInfo(GatherEvent.SenderId, GatherEvent.SenderMessage, GatherEvent.SenderImage);

        AddFailureItems();
        if (GatherEvent.FailureItem.Count > 0)
        {
            // All entries use the items of the first one. Only their chances differ.
            var first = GatherEvent.FailureItem[0];
            AddItemImages(first.ItemId, GatherEvent.FailurePieceName);
            AddSenderInfo(first.ItemSender, GatherEvent.FailureSenderMessage, GatherEvent.FailureSenderImage);
        }
    }

    void AddItemsAndSenders(MasterEventGatherRanking row)
    {
        (string Id, int Point, string Sender)[] items =
        [
            (row.item1_id, row.item1_point, row.item1_sender_id), (row.item2_id, row.item2_point, row.item2_sender_id),
            (row.item3_id, row.item3_point, row.item3_sender_id), (row.item4_id, row.item4_point, row.item4_sender_id),
            (row.item5_id, row.item5_point, row.item5_sender_id),
        ];

        foreach (var (id, point, sender) in items)
        {
            if (string.IsNullOrEmpty(id))
                continue;

            GatherEvent.ItemId.Add(id);
            GatherEvent.ItemPoint.Add(point);
            GatherEvent.SenderId.Add(string.IsNullOrEmpty(sender) ? $"sender_{GatherEvent.ItemId.Count}" : sender);
        }
    }

    void AddFailureItems()
    {
        var rows = Master!.masterEventGatherRankingFailureItem ?? [];
        var ownRows = rows.Where(row => row.IsInUse && row.event_gather_ranking_id == GatherEvent.GatherId);
        GatherEvent.FailureItem.AddRange(ownRows.OrderBy(static row => row.max_like_point).Select(CreateFailureTier));
    }

    static GatherEventFailureT CreateFailureTier(MasterEventGatherRankingFailureItem row) => new()
    {
        MaxLikePoint = row.max_like_point,
        ItemId = [row.item1_id, row.item2_id, row.item3_id, row.item4_id, row.item5_id],
        ItemWeight = [row.item1_weight, row.item2_weight, row.item3_weight, row.item4_weight, row.item5_weight],
        ItemSender = [row.item1_sender_id, row.item2_sender_id, row.item3_sender_id, row.item4_sender_id, row.item5_sender_id],
    };

    static void AddItemImages(IEnumerable<string> items, List<string> images) =>
        images.AddRange(items.Select(static id => Master?.masterItem?.Find(row => row.id == id)?.image_path ?? ""));

    void AddSenderInfo(IEnumerable<string> senders, List<string> messages, List<string> images)
    {
        foreach (string sender in senders)
        {
            var row = Master?.masterPuzzleConfig?.Find(row => row.event_id == GatherEvent.EventId && row.name == sender);
            messages.Add(row?.value1 ?? "");
            images.Add(row?.value2 ?? "");
        }
    }

    /// <summary>Returns the stage's event. Returns null if there is none or it is of a different kind.</summary>
    MasterEvent? FindEvent(int active_flag)
    {
        if (string.IsNullOrEmpty(MasterStage?.event_id))
            return null;
        var evt = Master?.masterEvent?.Find(row => row.id == MasterStage.event_id);
        bool isMatching = evt != null && evt.active_flag == active_flag && evt.IsInUse;
        return isMatching ? evt : null;
    }
}
