using System.Text.Json.Serialization;
using net;

namespace Velmira.Server;

/// <summary>
/// Everything that a player owns and has done. Stored as JSON, so saves contain the names of all properties. When you
/// rename one, keep its old name in a <see cref="JsonPropertyNameAttribute"/>. Give new ones a sensible default: saves
/// from older versions don't contain them.
/// </summary>
sealed class PlayerState
{
    /// <summary>
    /// Version of the save format. Raise it with each new property and never lower it; a test checks this. Older
    /// versions of the game refuse to open saves with a higher version, because they would drop unknown properties or
    /// report the save as corrupted.
    /// </summary>
    public const int FormatVersion = 214;

    public ProfileInfo Profile { get; set; } = new();
    public ResourceInfo Resource { get; set; } = new();

    public List<CardInfo> Cards { get; set; } = [];
    public long LastCardUid { get; set; }

    /// <summary>
    /// Uid of the newest card at the last login. The next login removes the "new" mark from all cards up to this one.
    /// </summary>
    public long LastSeenCardUid { get; set; }
    public List<string> CardHistory { get; set; } = [];
    public List<TeamInfo> Teams { get; set; } = [];

    public Dictionary<string, int> Items { get; set; } = [];
    public List<PresentInfo> Presents { get; set; } = [];
    public long LastPresentId { get; set; }

    /// <summary>Titles that the player has earned, oldest first. Doesn't include the default title.</summary>
    public List<string> Titles { get; set; } = [];

    public List<StoryInfo> Stories { get; set; } = [];
    public List<GalleryInfo> Galleries { get; set; } = [];
    public List<SoundCollectionInfo> SoundCollections { get; set; } = [];
    public HashSet<string> ChaptersRead { get; set; } = [];
    public HashSet<int> NewsRead { get; set; } = [];
    public Play? Play { get; set; }

    /// <summary>
    /// Day of the last request that changed this player, in Japan time. Daily counters are reset when a new day starts.
    /// </summary>
    [JsonPropertyName("Day")]
    public int LastUpdateDay { get; set; }

    public int LoginDay { get; set; }
    public long LoginAt { get; set; }

    /// <summary>Number of days in a row with a login, up to <see cref="LoginDay"/>.</summary>
    [JsonPropertyName("SerialLogins")]
    public int ConsecutiveLogins { get; set; }

    /// <summary>
    /// Number of rewards received from each login bonus with fixed dates. For other login bonuses, see
    /// <see cref="SeasonState.LoginBonusDays"/>.
    /// </summary>
    public Dictionary<string, int> LoginBonusDays { get; set; } = [];

    /// <summary>Login bonuses that the home screen hasn't shown yet.</summary>
    public List<LoginBonusInfo> NewLoginBonuses { get; set; } = [];

    // How much the player has done for each mission condition, in total and today.
    [JsonPropertyName("Done")]
    public Dictionary<MissionCondition, long> MissionCounters { get; set; } = [];
    [JsonPropertyName("DoneToday")]
    public Dictionary<MissionCondition, long> DailyMissionCounters { get; set; } = [];

    /// <summary>Ids of the missions whose rewards the player has claimed.</summary>
    [JsonPropertyName("MissionsReceived")]
    public HashSet<string> ClaimedMissions { get; set; } = [];

    /// <summary>All missions with their progress, as last sent to the game.</summary>
    [JsonPropertyName("MissionsTold")]
    public List<MissionInfo> LastSentMissions { get; set; } = [];

    public Dictionary<string, int> GachaDraws { get; set; } = [];
    public Dictionary<string, int> GachaDrawsToday { get; set; } = [];

    /// <summary>
    /// Number of purchases of each permanent offer. <see cref="SeasonState.Purchases"/> counts the limited-time offers.
    /// </summary>
    public Dictionary<string, int> Purchases { get; set; } = [];

    public Dictionary<long, Friendship> Friends { get; set; } = [];

    /// <summary>Number of video ads that the player was rewarded for today.</summary>
    [JsonPropertyName("FilmsToday")]
    public int VideoAdsToday { get; set; }

    /// <summary>Code of the most recent video ad that the player was rewarded for.</summary>
    [JsonPropertyName("LastFilmPaid")]
    public string? LastRewardedAdCode { get; set; }

    /// <summary>Codes of video ads that were started, but for which the player hasn't been rewarded yet.</summary>
    [JsonPropertyName("FilmCodes")]
    public List<string> PendingAdCodes { get; set; } = [];

    public SnsRecoverInfo SnsRecover { get; set; } = new();

    public SeasonState Season { get; set; } = new();

    /// <summary>The player's results in the most recent past seasons.</summary>
    public List<SeasonState> PastSeasons { get; set; } = [];

    /// <summary>
    /// Best clear rank in each event stage, from seasons that are no longer in <see cref="PastSeasons"/>. Missions
    /// still count these ranks, and chapters stay unlocked.
    /// </summary>
    [JsonPropertyName("FormerRanks")]
    public Dictionary<string, int> FormerClearRanks { get; set; } = [];

    public TowerState Tower { get; set; } = new();
    public BingoCard Bingo { get; set; } = new();

    public Transfer? Transfer { get; set; }

    /// <summary>Uuids of the devices that owned this account before it was transferred.</summary>
    public List<string> FormerUuids { get; set; } = [];
}
