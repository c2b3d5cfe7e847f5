using net;

namespace Velmira;

/// <summary>What a running event adds to its stages.</summary>
public partial class PazzleManager
{
    /// <summary>Ids of songs begin alike in all their levels.</summary>
    const int SongIdLength = 7;

    /// <summary>A stage of a score attack that also gives points for gathering.</summary>
    public class HighScoreGatherEventT
    {
        public bool Active;
        public string GatherId = "";
        public string EventId = "";
    }

    /// <summary>What may fall in place of a gather item, up to a score.</summary>
    public class GatherEventFailureT
    {
        public int MaxLikePoint;
        public string[] ItemId = ["", "", "", "", ""];

        /// <summary>Chances of 1000.</summary>
        public int[] ItemWeight = new int[5];

        public string[] ItemSender = ["", "", "", "", ""];
    }

    /// <summary>A stage on which items are gathered. The lists of one kind have one entry for each item.</summary>
    public class GatherEventT
    {
        public bool Active;
        public string GatherId = "";
        public string EventId = "";

        /// <summary>2: items come by time, and some are failures. Else they come by score.</summary>
        public int EventType = 1;

        public MasterEventGatherRanking? MasterData;
        public List<string> ItemId = [];
        public List<int> ItemPoint = [];
        public List<string> SenderId = [];
        public List<string> ItemPieceName = [];
        public List<string> SenderMessage = [];
        public List<string> SenderImage = [];

        /// <summary>Lowest score first.</summary>
        public List<GatherEventFailureT> FailureItem = [];

        public List<string> FailurePieceName = [];
        public List<string> FailureSenderMessage = [];
        public List<string> FailureSenderImage = [];

        /// <summary>The character whose erased pieces give points.</summary>
        public string PieceId = "";

        public int PiecePoint;

        /// <summary>The score at which the next item comes.</summary>
        public int PutScore;

        /// <summary>Seconds until the next item comes.</summary>
        public float PutTimer;

        /// <summary>The place of the next item in the order that the server gave.</summary>
        public int PutItemIdx;
    }

    public bool IsSoundCollection;
    public string SoundCollectionId = "";

    /// <summary>The scores at which the current level of the song gives a part.</summary>
    public List<int> SoundCollectionScore = [];

    public bool IsCollection;
    public string CollectionId = "";

    /// <summary>The picture that its ornaments fill.</summary>
    public string CollectionRewardId = "";

    /// <summary>The score of the first ornament, and how much each further one takes.</summary>
    public int CollectionPutFirstScore, CollectionPutGapScore;

    /// <summary>The score at which the next ornament comes.</summary>
    public int CollectionPutScore;

    public GatherEventT GatherEvent = new();
    public HighScoreGatherEventT HighScoreGatherEvent = new();

    public bool ChkSoundCollectionStage()
    {
        var rows = Master?.masterSoundCollection;
        if (rows == null || FindEvent(EventKind.Songs) == null)
            return false;
        SoundCollectionId = MasterStage!.gift1_id ?? "";
        if (SoundCollectionId.Length < SongIdLength)
            return false;
        string group = SoundCollectionId[..SongIdLength];
        List<MasterSoundCollection> levels =
            [.. rows.Where(row => row.id.StartsWith(group, StringComparison.Ordinal)).OrderBy(static row => row.level)];
        if (levels.Count == 0)
        {
            kx_u.PRINT($"ChkSoundCollectionStage() NoData: stage={StoryId} sc_id{SoundCollectionId}");
            return false;
        }
        SetSoundCollectionScore(levels, SoundCollectionScore);
        return true;
    }

    /// <summary>Fills in the scores of the first level that the player has not completed, or else of the last one.</summary>
    public void SetSoundCollectionScore(List<MasterSoundCollection> levels, List<int> scores)
    {
        int round = 0;
        for (; round < levels.Count; round++)
        {
            var info = UserPrefs.Instance.User.SoundCollectionInfo.Find(info => info.soundCollectionId == levels[round].id);
            if (info == null)
                break;
            kx_u.PRINT($"{round}: {info.soundCollectionId} state={info.soundCollectionState}");
            if (info.soundCollectionState == 0)
                break;
        }
        round = Math.Min(round, levels.Count - 1);
        var level = levels[round];
        scores.Clear();
        scores.AddRange([level.condition1, level.condition2, level.condition3]);
        kx_u.PRINT($"round={round} score={string.Join(',', scores)}");
    }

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
        (CollectionId, CollectionRewardId) = (evt.id, reward.id);
        SetCollectionPutScore();
        return true;
    }

    public void SetCollectionPutScore()
    {
        CollectionPutScore = CollectionPutFirstScore = GameConfig.GetInt("xmas_first_drop_score", 3500);
        CollectionPutGapScore = GameConfig.GetInt("xmas_next_drop_score", 500);
    }

    public bool ChkHighScoreGatherStage()
    {
        const int Gathers = 2;
        var rows = Master?.masterEventScoreAttack;
        if (rows == null || FindEvent(EventKind.ScoreAttack) is not { } evt || rows.Find(row => row.event_id == evt.id) is not { event_type: Gathers } row)
            return false;
        HighScoreGatherEvent.EventId = evt.id;
        HighScoreGatherEvent.GatherId = row.id;
        return true;
    }

    public bool ChkGatherStage()
    {
        var rows = Master?.masterEventGatherRanking;
        if (rows == null || Master?.masterItem == null || FindEvent(EventKind.Gathering) is not { } evt || rows.Find(row => row.event_id == evt.id) is not { } row)
            return false;
        GatherEvent.EventId = evt.id;
        GatherEvent.GatherId = row.id;
        GatherEvent.EventType = row.event_type;
        GatherEvent.MasterData = row;
        GatherEvent.PutScore = row.first_like_point;
        GatherEvent.PutTimer = row.first_wait_time;
        SetGatherItemSenderInfo();
        return true;
    }

    /// <summary>Looks up the pictures and words of all items and senders. What has none keeps an empty place.</summary>
    public void SetGatherItemSenderInfo()
    {
        var row = GatherEvent.MasterData!;
        foreach (var (id, point, sender) in (ReadOnlySpan<(string, int, string)>)[
            (row.item1_id, row.item1_point, row.item1_sender_id), (row.item2_id, row.item2_point, row.item2_sender_id),
            (row.item3_id, row.item3_point, row.item3_sender_id), (row.item4_id, row.item4_point, row.item4_sender_id),
            (row.item5_id, row.item5_point, row.item5_sender_id)])
        {
            if (string.IsNullOrEmpty(id))
                continue;
            GatherEvent.ItemId.Add(id);
            GatherEvent.ItemPoint.Add(point);
            GatherEvent.SenderId.Add(string.IsNullOrEmpty(sender) ? $"sender_{GatherEvent.ItemId.Count}" : sender);
        }
        AddImages(GatherEvent.ItemId, GatherEvent.ItemPieceName);
        AddSenders(GatherEvent.SenderId, GatherEvent.SenderMessage, GatherEvent.SenderImage);
        GatherEvent.PieceId = row.panel_character_id ?? "";
        GatherEvent.PiecePoint = row.panel_point;

        GatherEvent.FailureItem.AddRange((Master!.masterEventGatherRankingFailureItem ?? [])
            .Where(failure => failure.data_type > 0 && failure.event_gather_ranking_id == GatherEvent.GatherId)
            .OrderBy(static failure => failure.max_like_point)
            .Select(static failure => new GatherEventFailureT
            {
                MaxLikePoint = failure.max_like_point,
                ItemId = [failure.item1_id, failure.item2_id, failure.item3_id, failure.item4_id, failure.item5_id],
                ItemWeight = [failure.item1_weight, failure.item2_weight, failure.item3_weight, failure.item4_weight, failure.item5_weight],
                ItemSender = [failure.item1_sender_id, failure.item2_sender_id, failure.item3_sender_id, failure.item4_sender_id, failure.item5_sender_id],
            }));
        // Events that count by score have no failures.
        if (GatherEvent.FailureItem.Count > 0)
        {
            var first = GatherEvent.FailureItem[0];
            AddImages(first.ItemId, GatherEvent.FailurePieceName);
            AddSenders(first.ItemSender, GatherEvent.FailureSenderMessage, GatherEvent.FailureSenderImage);
        }
    }

    static void AddImages(IEnumerable<string> items, List<string> images) =>
        images.AddRange(items.Select(static id => Master?.masterItem?.Find(row => row.id == id)?.image_path ?? ""));

    void AddSenders(IEnumerable<string> senders, List<string> messages, List<string> images)
    {
        foreach (string sender in senders)
        {
            var row = Master?.masterPuzzleConfig?.Find(row => row.event_id == GatherEvent.EventId && row.name == sender);
            messages.Add(row?.value1 ?? "");
            images.Add(row?.value2 ?? "");
        }
    }

    /// <summary>The stage's event when it is one of that kind.</summary>
    MasterEvent? FindEvent(int active_flag)
    {
        if (string.IsNullOrEmpty(MasterStage?.event_id))
            return null;
        var evt = Master?.masterEvent?.Find(row => row.id == MasterStage.event_id);
        return evt != null && evt.active_flag == active_flag && evt.data_type != 0 ? evt : null;
    }
}
