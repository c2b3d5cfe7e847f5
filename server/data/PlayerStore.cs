using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Microsoft.Data.Sqlite;

namespace Velmira.Server;

/// <summary>
/// Stores the players and the most recent responses to each of them. Each request runs between <see cref="Begin"/> and
/// <see cref="Commit"/>: after a crash, either both the player's new state and the response are stored, or neither.
/// </summary>
sealed class PlayerStore : IDisposable
{
    /// <summary>
    /// Number of responses stored per player. A repeated request gets its stored response, even if the player's other
    /// clients have sent many requests in between.
    /// </summary>
    const int MaxStoredResponses = 64;

    /// <summary>
    /// Seconds between two backups. If the database is corrupted, players lose at most the progress since the last
    /// backup.
    /// </summary>
    const int BackupIntervalSeconds = 600;

    /// <summary>
    /// Day of the game's release, in days since 1970. If the clock shows an earlier date, it's wrong.
    /// </summary>
    static readonly int Release = (int)(new DateTime(2026, 12, 25) - DateTime.UnixEpoch).TotalDays;

    /// <summary>
    /// SQLITE_IOERR_CORRUPTFS, which SQLitePCLRaw doesn't define: the file system can't read part of the file. On
    /// Windows, SQLite reports SQLITE_IOERR_READ instead.
    /// </summary>
    const int IoErrorCorruptFs = SQLitePCL.raw.SQLITE_IOERR | 33 << 8;

    /// <summary>
    /// The version of the save format as stored in the file header: twice, in the upper and lower 16 bits. That way, a
    /// corrupted byte isn't mistaken for a newer version.
    /// </summary>
    const int VersionInHeader = PlayerState.FormatVersion << 16 | PlayerState.FormatVersion;

    static readonly (PlayerKey Key, string Column)[] Columns =
    [
        (PlayerKey.UserId, "user_id"), (PlayerKey.Uuid, "uuid"), (PlayerKey.UserCode, "user_code"),
        (PlayerKey.Session, "session"), (PlayerKey.InheritCode, "inherit_code"),
    ];

    /// <summary>The columns that <see cref="ReadRow"/> expects.</summary>
    const string RowColumns = "user_id, uuid, user_code, session, inherit_code, state";

    /// <summary>Index of the state in <see cref="RowColumns"/>.</summary>
    const int StateColumn = 5;

    readonly SqliteConnection connection;
    readonly Dictionary<PlayerKey, SqliteCommand> find;
    readonly SqliteCommand begin, commit, rollback, insert, update, selectLastUserId, selectResponse, insertResponse, deleteOldResponses, deleteResponses, insertReceipt;

    /// <summary>Makes a backup. Null if the store wasn't opened by the server.</summary>
    Action? makeBackup;

    Task backgroundBackup = Task.CompletedTask;
    long lastBackupAt;

    // Existing saves contain this name, so it must not change.
    static ReadOnlySpan<byte> HashField => ",\"Digest\":\""u8;

    /// <summary>
    /// Opens the player database for the server. Backs it up now, every few minutes, and when the server stops. If the
    /// database is missing or corrupted, it's restored from the backup. The corrupted file is kept.
    /// </summary>
    /// <param name="log">Called with a message if a backup fails.</param>
    /// <exception cref="SqliteException">The database is corrupted and there is no intact backup.</exception>
    /// <exception cref="NewerVersionException"/>
    public static PlayerStore Open(string file, long now, Action<string> log)
    {
        string backupFile = file + ".copy";
        bool hasBackup = File.Exists(backupFile);
        // Backups always contain players, so if there is one, a database without players is corrupted. If there is
        // none, the database is the last copy, so a few wrong bytes are accepted.
        PlayerStore store = OpenIfIntact(file, needsPlayers: hasBackup, isLastCopy: !hasBackup) ?? RestoreBackup(file, backupFile);

        store.makeBackup = () => MakeBackup(file, backupFile, log);
        store.lastBackupAt = now;
        store.backgroundBackup = Task.Run(store.makeBackup);
        return store;
    }

    public PlayerStore(string file)
    {
        connection = Connect(file);
        begin = CreateCommand("begin immediate");
        commit = CreateCommand("commit");
        rollback = CreateCommand("rollback");

        find = Columns.ToDictionary(column => column.Key, column => CreateCommand(
            $"select {RowColumns} from player where {column.Column} = $key", "$key"));

        string[] playerParameters = ["$user_id", "$uuid", "$user_code", "$session", "$inherit_code", "$state"];
        // Write the version of the save format only when a player is saved. Until then, the old version of the game can
        // still open the file if the new one doesn't work.
        string markAsThisVersion = $"; pragma user_version = {VersionInHeader}";
        insert = CreateCommand("insert into player values ($user_id, $uuid, $user_code, $session, $inherit_code, $state)" + markAsThisVersion, playerParameters);
        update = CreateCommand("""
            update player set uuid = $uuid, user_code = $user_code, session = $session, inherit_code = $inherit_code, state = $state
            where user_id = $user_id
            """ + markAsThisVersion, playerParameters);

        selectLastUserId = CreateCommand("select max(user_id) from player");
        selectResponse = CreateCommand("select body from answer where user_id = $user_id and request = $request", "$user_id", "$request");
        insertResponse = CreateCommand("insert into answer (user_id, request, body) values ($user_id, $request, $body)", "$user_id", "$request", "$body");
        deleteOldResponses = CreateCommand($"""
            delete from answer where user_id = $user_id and id not in
                (select id from answer where user_id = $user_id order by id desc limit {MaxStoredResponses})
            """, "$user_id");
        deleteResponses = CreateCommand("delete from answer where user_id = $user_id", "$user_id");
        insertReceipt = CreateCommand("insert or ignore into receipt values ($id)", "$id");
    }

    /// <summary>
    /// Returns the day on which the server was first started. If the stored day is before the release, the clock was
    /// wrong, so this replaces it with today. Otherwise the bots' progress would be calculated from the wrong day.
    /// </summary>
    public int GetOrSetFirstDay(int today)
    {
        const string addIfMissing = "insert into world select $today where not exists (select * from world)";
        const string replaceIfBeforeRelease = "update world set first_day = $today where first_day < $release and $today >= $release";
        using SqliteCommand setFirstDay = CreateCommand($"{addIfMissing}; {replaceIfBeforeRelease}", "$today", "$release");
        SetParameters(setFirstDay, today, Release).ExecuteNonQuery();
        return (int)(long)QueryValue("select first_day from world")!;
    }

    /// <summary>
    /// Makes a new backup if the last one is too old. Backing up only when the server starts and stops isn't enough for
    /// new players and for players who never close the game.
    /// </summary>
    public void BackUpIfDue(long now)
    {
        if (Math.Abs(now - lastBackupAt) < BackupIntervalSeconds || makeBackup == null || !backgroundBackup.IsCompleted)
            return;
        lastBackupAt = now;
        backgroundBackup = Task.Run(makeBackup);
    }

    public void Begin() => begin.ExecuteNonQuery();

    public void Commit() => commit.ExecuteNonQuery();

    /// <summary>
    /// Rolls back the transaction, unless SQLite has already done so, for example because the disk is full.
    /// </summary>
    public void Rollback()
    {
        if (SQLitePCL.raw.sqlite3_get_autocommit(connection.Handle) == 0)
            rollback.ExecuteNonQuery();
    }

    public PlayerRow? Find(PlayerKey key, object value)
    {
        using SqliteDataReader reader = SetParameters(find[key], value).ExecuteReader();
        return reader.Read() ? ReadRow(reader) : null;
    }

    public long GetLastUserId() => selectLastUserId.ExecuteScalar() as long? ?? 0;

    /// <summary>Returns the player who logged in most recently, or null if there are no players.</summary>
    public (string Uuid, long UserId)? GetLastPlayer()
    {
        using SqliteCommand latest = CreateCommand(
            "select uuid, user_id from player order by json_extract(cast(state as text), '$.LoginAt') desc limit 1");
        using SqliteDataReader reader = latest.ExecuteReader();
        return reader.Read() ? (reader.GetString(0), reader.GetInt64(1)) : null;
    }

    public void Add(PlayerRow player) => Write(insert, player);

    public void Update(PlayerRow player) => Write(update, player);

    public byte[]? GetResponse(long userId, string request) => SetParameters(selectResponse, userId, request).ExecuteScalar() as byte[];

    public void SaveResponse(long userId, string request, byte[] body)
    {
        SetParameters(insertResponse, userId, request, body).ExecuteNonQuery();
        SetParameters(deleteOldResponses, userId).ExecuteNonQuery();
    }

    public void DeleteResponses(long userId) => SetParameters(deleteResponses, userId).ExecuteNonQuery();

    /// <summary>Marks the receipt of a purchase as used.</summary>
    /// <returns>False if any player has used it before.</returns>
    public bool TryUseReceipt(string id) => SetParameters(insertReceipt, id).ExecuteNonQuery() == 1;

    public void Dispose()
    {
        backgroundBackup.Wait();
        makeBackup?.Invoke();
        makeBackup = null;
        connection.Dispose();

        // Keep the commands alive until the connection has disposed them. It can't dispose commands that were garbage
        // collected, and they would keep the file open.
        GC.KeepAlive(this);
    }

    /// <summary>
    /// Copies all player data that is still intact into the backup, then replaces the corrupted database with it.
    /// </summary>
    static PlayerStore RestoreBackup(string file, string backupFile)
    {
        using (PlayerStore? backup = File.Exists(backupFile) ? OpenIfIntact(backupFile, needsPlayers: true, isLastCopy: true) : null)
        {
            if (backup == null)
                throw CreateCorruptionError(file);
            backup.CopyIntactPlayersFrom(file);
        }

        foreach (string part in new[] { "-wal", "-shm" })
            File.Delete(file + part);
        File.Move(file, file + ".damaged", overwrite: true);
        File.Copy(backupFile, file);

        return new PlayerStore(file);
    }

    static SqliteException CreateCorruptionError(string file) => new($"{file} is corrupted", SQLitePCL.raw.SQLITE_CORRUPT);

    /// <summary>Opens a database, or returns null if it's corrupted.</summary>
    /// <param name="needsPlayers">Whether a database without players counts as corrupted.</param>
    /// <param name="isLastCopy">
    /// Whether there is no other copy to fall back on. If so, players whose data doesn't match the hash are accepted,
    /// because one corrupted byte is no reason to discard all players.
    /// </param>
    static PlayerStore? OpenIfIntact(string file, bool needsPlayers, bool isLastCopy)
    {
        PlayerStore? store = null;
        bool isIntact = false;

        try
        {
            store = new PlayerStore(file);
            if ((string)store.QueryValue("pragma integrity_check(1)")! != "ok")
                return null;
            if (needsPlayers && store.GetLastUserId() == 0)
                return null;

            store.CheckTables();
            List<PlayerRow> mismatchedPlayers = store.FindMismatchedPlayers();
            if (mismatchedPlayers.Count > 0 && !isLastCopy)
                return null;

            // Save these players again to update their hashes. Otherwise, backups would fail.
            mismatchedPlayers.ForEach(store.Update);
            isIntact = true;
            return store;
        }
        catch (SqliteException exception) when (isLastCopy && exception.SqliteErrorCode == SQLitePCL.raw.SQLITE_IOERR)
        {
            // Don't treat the last copy as corrupted, because the drive may work again later.
            throw;
        }
        catch (Exception exception) when (IsCorruption(exception))
        {
            return null;
        }
        finally
        {
            // Close the file after other errors, too, such as a full disk.
            if (!isIntact)
                store?.Dispose();
        }
    }

    static bool IsCorruption(Exception exception) => exception switch
    {
        JsonException or InvalidOperationException or InvalidCastException => true,
        SqliteException { SqliteErrorCode: SQLitePCL.raw.SQLITE_ERROR or SQLitePCL.raw.SQLITE_CORRUPT } => true,
        SqliteException { SqliteErrorCode: SQLitePCL.raw.SQLITE_NOTADB or SQLitePCL.raw.SQLITE_CONSTRAINT } => true,
        SqliteException { SqliteExtendedErrorCode: SQLitePCL.raw.SQLITE_IOERR_READ or IoErrorCorruptFs } => true,
        _ => false,
    };

    /// <summary>
    /// Copies the data of all players that can still be read from the corrupted database into this backup. The backup
    /// may be hours older than the database, because backups fail while the data of any player is corrupted.
    /// </summary>
    void CopyIntactPlayersFrom(string corruptedFile)
    {
        Begin();
        try
        {
            using var players = new PlayerStore(corruptedFile);
            using SqliteCommand all = players.CreateCommand("select user_id from player");
            using SqliteDataReader reader = all.ExecuteReader();
            while (reader.Read())
                CopyPlayerIfIntact(players, reader.GetInt64(0));
        }
        catch (Exception exception) when (IsCorruption(exception))
        {
            // The remaining players can't be read. Keep their data from the backup.
        }

        Commit();
    }

    void CopyPlayerIfIntact(PlayerStore corruptedStore, long userId)
    {
        try
        {
            using SqliteDataReader reader = SetParameters(corruptedStore.find[PlayerKey.UserId], userId).ExecuteReader();
            if (!reader.Read() || !ReadAndVerify(reader, out PlayerRow player))
                return;

            // The hash covers only the state. The other columns may be corrupted, so keep those from the backup.
            if (Find(PlayerKey.UserId, userId) is { } backedUpPlayer)
                Update(backedUpPlayer with { State = player.State });
            else
                Add(player);
        }
        catch (Exception exception) when (IsCorruption(exception))
        {
            // Keep the player's data from the backup.
        }
    }

    /// <summary>
    /// Throws if a table lacks a column or the first day isn't a number. SQLite's own check accepts both.
    /// </summary>
    void CheckTables()
    {
        foreach (SqliteCommand command in (SqliteCommand[])[.. find.Values, insert, update, selectResponse, insertResponse, deleteOldResponses, insertReceipt])
            command.Prepare();
        _ = (long?)QueryValue("select first_day from world");
    }

    /// <summary>Returns the players whose data doesn't match the hash. Throws if a player can't be read.</summary>
    List<PlayerRow> FindMismatchedPlayers()
    {
        List<PlayerRow> mismatched = [];
        using SqliteCommand all = CreateCommand($"select {RowColumns} from player");
        using SqliteDataReader reader = all.ExecuteReader();
        while (reader.Read())
            if (!ReadAndVerify(reader, out PlayerRow player))
                mismatched.Add(player);
        return mismatched;
    }

    /// <returns>False if the hash doesn't match the player's data. Throws if the data can't be parsed.</returns>
    static bool ReadAndVerify(SqliteDataReader reader, out PlayerRow player)
    {
        player = ReadRow(reader);
        ThrowIfUnreadable(player);

        byte[] storedState = reader.GetFieldValue<byte[]>(StateColumn);
        // ReadRow removes the hash, so the stored state is longer if it has one. Saves from older versions have none.
        bool hasHash = storedState.Length > player.State.Length;
        return !hasHash || storedState.AsSpan().SequenceEqual(AddHash(player.State));
    }

    static void ThrowIfUnreadable(PlayerRow player) => RecordJson.Read<PlayerState>(player.State);

    static PlayerRow ReadRow(SqliteDataReader reader) => new(reader.GetInt64(0), reader.GetString(1), reader.GetString(2),
        reader.IsDBNull(3) ? null : reader.GetString(3), reader.IsDBNull(4) ? null : reader.GetString(4),
        RemoveHash(reader.GetFieldValue<byte[]>(StateColumn)));

    /// <summary>
    /// Adds a hash as the last JSON property. Older versions of the game ignore the hash and drop it when they
    /// save the player.
    /// </summary>
    static byte[] AddHash(byte[] state)
    {
        string hash = Convert.ToHexString(SHA1.HashData(state));
        ReadOnlySpan<byte> withoutClosingBrace = state.AsSpan(..^1);
        return [.. withoutClosingBrace, .. HashField, .. Encoding.ASCII.GetBytes(hash), .. "\"}"u8];
    }

    static byte[] RemoveHash(byte[] stored)
    {
        int end = stored.AsSpan().LastIndexOf(HashField);
        return end < 0 ? stored : [.. stored.AsSpan(..end), (byte)'}'];
    }

    /// <summary>
    /// Opens the file and creates missing tables. Throws if a newer version of the game has written it: this version
    /// would report its players as corrupted, or drop new properties when saving.
    /// </summary>
    static SqliteConnection Connect(string file)
    {
        var connection = new SqliteConnection(GetConnectionString(file));
        try
        {
            connection.Open();
            ThrowIfWrittenByNewerVersion(connection);

            using SqliteCommand command = connection.CreateCommand();
            command.CommandText = """
                pragma journal_mode = wal;
                pragma synchronous = full;
                -- A corrupted byte in the log discards everything after it. With short logs, players lose only minutes.
                pragma wal_autocheckpoint = 64;
                create table if not exists player (
                    user_id integer primary key,
                    uuid text not null unique,
                    user_code text not null unique,
                    session text unique,
                    inherit_code text unique,
                    state blob not null);
                create table if not exists answer (
                    id integer primary key,
                    user_id integer not null,
                    request text not null,
                    body blob not null,
                    unique (user_id, request));
                create table if not exists world (first_day integer not null);
                create table if not exists receipt (id text primary key) without rowid;
                """;
            command.ExecuteNonQuery();
            return connection;
        }
        catch
        {
            // Close the file, because the caller renames it if it's corrupted. Windows can't rename open files.
            connection.Dispose();
            throw;
        }
    }

    static void ThrowIfWrittenByNewerVersion(SqliteConnection connection)
    {
        using SqliteCommand command = connection.CreateCommand();
        command.CommandText = "pragma user_version";
        long versionInHeader = (long)command.ExecuteScalar()!;

        // The header contains the version twice. If the halves differ, it's corrupted.
        long upperHalf = versionInHeader >> 16, lowerHalf = versionInHeader & 0xFFFF;
        if (upperHalf == lowerHalf && lowerHalf > PlayerState.FormatVersion)
            throw new NewerVersionException();
    }

    static void MakeBackup(string file, string backupFile, Action<string> log)
    {
        try
        {
            ReplaceBackup(file, backupFile);
        }
        catch (Exception exception) when (exception is SqliteException or IOException or UnauthorizedAccessException)
        {
            log($"Could not back up the players, so the previous backup is kept: {exception.Message}");
        }
    }

    /// <summary>Replaces the previous backup, but only when the new one is complete.</summary>
    static void ReplaceBackup(string file, string backupFile)
    {
        string temporaryFile = backupFile + ".new";
        File.Delete(temporaryFile);
        try
        {
            if (WriteBackup(file, temporaryFile, isFirstBackup: !File.Exists(backupFile)))
                File.Move(temporaryFile, backupFile, overwrite: true);
        }
        finally
        {
            // Don't leave a partial backup behind: if the disk is full, the player database needs the space.
            File.Delete(temporaryFile);
        }
    }

    /// <returns>False if there are no players to back up yet.</returns>
    static bool WriteBackup(string file, string backupFile, bool isFirstBackup)
    {
        using (var reader = new SqliteConnection(GetConnectionString(file)))
        {
            reader.Open();
            using SqliteCommand command = reader.CreateCommand();
            command.CommandText = "select count(*) from player";
            bool hasPlayers = (long)command.ExecuteScalar()! > 0;

            // A new server has no players to back up yet. But if there is an earlier backup, players have been lost, so
            // let the check below fail.
            if (!hasPlayers && isFirstBackup)
                return false;

            command.CommandText = "vacuum into $file";
            command.Parameters.AddWithValue("$file", backupFile);
            command.ExecuteNonQuery();
        }

        using PlayerStore? backup = OpenIfIntact(backupFile, needsPlayers: true, isLastCopy: false);
        if (backup == null)
            throw CreateCorruptionError(file);

        return true;
    }

    static string GetConnectionString(string file) => new SqliteConnectionStringBuilder { DataSource = file, Pooling = false }.ToString();

    static void Write(SqliteCommand command, PlayerRow player) =>
        SetParameters(command, player.UserId, player.Uuid, player.UserCode, (object?)player.Session ?? DBNull.Value,
            (object?)player.InheritCode ?? DBNull.Value, AddHash(player.State)).ExecuteNonQuery();

    /// <summary>
    /// Runs a query for a single value. Disposes the command at once, because the file stays open until all commands
    /// are disposed.
    /// </summary>
    object? QueryValue(string text)
    {
        using SqliteCommand command = CreateCommand(text);
        return command.ExecuteScalar();
    }

    SqliteCommand CreateCommand(string text, params string[] parameters)
    {
        SqliteCommand command = connection.CreateCommand();
        command.CommandText = text;
        foreach (string name in parameters)
            command.Parameters.Add(new SqliteParameter { ParameterName = name });
        return command;
    }

    static SqliteCommand SetParameters(SqliteCommand command, params ReadOnlySpan<object> values)
    {
        for (int i = 0; i < values.Length; i++)
            command.Parameters[i].Value = values[i];
        return command;
    }
}
