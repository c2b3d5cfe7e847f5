using System.Security.Cryptography;

namespace Velmira.Server;

/// <summary>Gives a request access to the master data, the time, random numbers and all players.</summary>
sealed class World(Calendar calendar, ContentFiles content, PlayerStore store, ServerSettings settings)
{
    /// <summary>User id of the first human player. Lower ids belong to bots.</summary>
    public const int FirstUserId = 1001;

    readonly Dictionary<long, Player> playersToSave = [];
    MasterData? master;

    public MasterData Master => master ??= calendar.GetTables(Now);

    /// <summary>Returns the master data of a season, for events that the player took part in back then.</summary>
    public MasterData GetMaster(int season) => season == Master.Season ? Master : calendar.ReadTables(season);

    /// <summary>Version of the master data that the game has loaded, or 0 if the request doesn't contain it.</summary>
    public int ClientTablesVersion { get; init; }

    public ContentFiles Content => content;

    public Random Random => settings.Random;

    public bool Developer => settings.Developer;

    public string CrashReportFile => Path.Combine(settings.DataFolder, "crash.log");

    /// <summary>The time of the request, in Unix seconds.</summary>
    public long Now { get; } = settings.Clock.GetUtcNow().ToUnixTimeSeconds();

    public int Today => JapanTime.GetDayNumber(Now);

    /// <summary>The day on which the server was first started.</summary>
    public int FirstDay => calendar.FirstDay;

    public Player? Find(PlayerKey key, object value)
    {
        Player? player = FindReadOnly(key, value);
        if (player != null)
            playersToSave[player.UserId] = player;
        return player;
    }

    /// <summary>Finds a player without saving changes that happen over time, such as regenerated stamina.</summary>
    public Player? FindReadOnly(PlayerKey key, object value)
    {
        // Avoid a database query if the request has already loaded the player.
        if (key == PlayerKey.UserId && playersToSave.TryGetValue((long)value, out Player? loaded))
            return loaded;
        if (store.Find(key, value) is not { } row)
            return null;

        // The player may have been loaded by another key. If not, don't add the new object to playersToSave.
        return playersToSave.GetValueOrDefault(row.UserId) ?? new Player(this, row);
    }

    public Player Add(string uuid, string name)
    {
        long userId = Math.Max(store.GetLastUserId() + 1, FirstUserId);
        var row = new PlayerRow(userId, uuid, CreateUserCode(), Session: null, InheritCode: null, RecordJson.Write(new PlayerState()));
        store.Add(row);
        var player = new Player(this, row);
        NewPlayer.Initialize(player, name);
        playersToSave[userId] = player;
        return player;
    }

    /// <summary>Returns a random nine-digit code that no other player has.</summary>
    string CreateUserCode()
    {
        string code;
        do
            code = RandomNumberGenerator.GetInt32(100_000_000, 1_000_000_000).ToString();
        while (store.Find(PlayerKey.UserCode, code) != null);
        return code;
    }

    /// <summary>Saves all players that the request changed.</summary>
    /// <returns>Whether there were any.</returns>
    public bool Save()
    {
        bool hasChanges = false;
        foreach (Player player in playersToSave.Values)
            if (player.GetChangedRow() is { } row)
            {
                store.Update(row);
                hasChanges = true;
            }

        return hasChanges;
    }

    /// <inheritdoc cref="PlayerStore.TryUseReceipt"/>
    public bool TryUseReceipt(string id) => store.TryUseReceipt(id);

    public void DeleteResponses(Player player) => store.DeleteResponses(player.UserId);
}
