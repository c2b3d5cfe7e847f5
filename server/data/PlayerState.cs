using net;

namespace Velmira.Server;

/// <summary>
/// All that a player has and did. Stored as JSON: a value that an older game did not write keeps what it has here, so
/// names stay and new ones begin with a sound value.
/// </summary>
sealed class PlayerState
{
    /// <summary>
    /// Raised with each new value, and never lowered: a game leaves players of a higher form alone, since it would drop what
    /// it does not know, or call it damaged. A test counts the values.
    /// </summary>
    public const int Form = 214;

    public ProfileInfo Profile { get; set; } = new();
    public ResourceInfo Resource { get; set; } = new();

    public List<CardInfo> Cards { get; set; } = [];
    public long LastCardUid { get; set; }

    /// <summary>The last card that the player could have seen at the login before.</summary>
    public long LastSeenCardUid { get; set; }
    public List<string> CardHistory { get; set; } = [];
    public List<TeamInfo> Teams { get; set; } = [];

    public Dictionary<string, int> Items { get; set; } = [];
    public List<PresentInfo> Presents { get; set; } = [];
    public long LastPresentId { get; set; }

    /// <summary>Earned beside the first one.</summary>
    public List<string> Titles { get; set; } = [];

    public List<StoryInfo> Stories { get; set; } = [];
    public List<GalleryInfo> Galleries { get; set; } = [];
    public List<SoundCollectionInfo> SoundCollections { get; set; } = [];
    public HashSet<string> ChaptersRead { get; set; } = [];
    public HashSet<int> NewsRead { get; set; } = [];
    public Play? Play { get; set; }

    /// <summary>Day of the last request, in Japan; what counts by the day begins anew after it.</summary>
    public int Day { get; set; }
    public int LoginDay { get; set; }
    public long LoginAt { get; set; }
    public int SerialLogins { get; set; }
    public Dictionary<string, int> LoginBonusDays { get; set; } = [];

    /// <summary>Bonuses that the home screen has not shown yet.</summary>
    public List<LoginBonusInfo> NewLoginBonuses { get; set; } = [];

    public Dictionary<MissionCondition, long> Done { get; set; } = [];
    public Dictionary<MissionCondition, long> DoneToday { get; set; } = [];
    public HashSet<string> MissionsReceived { get; set; } = [];

    /// <summary>The missions as the game last heard of them.</summary>
    public List<MissionInfo> MissionsTold { get; set; } = [];

    public Dictionary<string, int> GachaDraws { get; set; } = [];
    public Dictionary<string, int> GachaDrawsToday { get; set; } = [];

    /// <summary>How often each set was bought that is always on sale.</summary>
    public Dictionary<string, int> Purchases { get; set; } = [];

    public Dictionary<long, Friendship> Friends { get; set; } = [];
    public int FilmsToday { get; set; }

    /// <summary>The code of the film that was paid last.</summary>
    public string? LastFilmPaid { get; set; }

    /// <summary>Films that were begun and not paid yet.</summary>
    public List<string> FilmCodes { get; set; } = [];
    public SnsRecoverInfo SnsRecover { get; set; } = new();

    public SeasonState Season { get; set; } = new();

    /// <summary>The latest, as they were left.</summary>
    public List<SeasonState> PastSeasons { get; set; } = [];

    /// <summary>The best ranks in event stages of the seasons before those: missions go on counting them.</summary>
    public Dictionary<string, int> FormerRanks { get; set; } = [];

    public TowerState Tower { get; set; } = new();
    public BingoCard Bingo { get; set; } = new();

    public Transfer? Transfer { get; set; }

    /// <summary>Devices that held this account before it was transferred.</summary>
    public List<string> FormerUuids { get; set; } = [];
}
