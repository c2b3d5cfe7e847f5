using net;

namespace Velmira;

/// <summary>What a running event adds to its stages.</summary>
public partial class PazzleManager
{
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
    public string CollectionRewardId = "";
    public int CollectionPutFirstScore;
    public int CollectionPutGapScore;

    /// <summary>The score at which the next ornament comes.</summary>
    public int CollectionPutScore;

    public GatherEventT GatherEvent = new();
    public HighScoreGatherEventT HighScoreGatherEvent = new();
}
