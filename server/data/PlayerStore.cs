using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Microsoft.Data.Sqlite;

namespace Velmira.Server;

/// <summary>
/// Keeps the players and the latest answers to each. Between <see cref="Begin"/> and <see cref="Commit"/> lies one
/// request: a crash leaves either the player's new state together with the answer, or neither.
/// </summary>
sealed class PlayerStore : IDisposable
{
    /// <summary>Enough for all that several clients of one player have under way at once: a request may come again after others.</summary>
    const int AnswersKept = 64;

    /// <summary>Seconds from one copy to the next: as much play as damage can take back.</summary>
    const int CopyInterval = 600;

    /// <summary>The day before which nobody can have played.</summary>
    static readonly int Release = (int)(new DateTime(2026, 12, 25) - DateTime.UnixEpoch).TotalDays;

    /// <summary>What SQLite calls a file system that cannot read a piece of the file; Windows only tells of a failed read.</summary>
    const int UnreadablePiece = SQLitePCL.raw.SQLITE_IOERR | 33 << 8;

    /// <summary>The players' form stands twice in the file's header: one wrong byte makes no newer game.</summary>
    const int Twice = 0x10001, Form = PlayerState.Form * Twice;

    static readonly (PlayerKey Key, string Column)[] Columns =
    [
        (PlayerKey.UserId, "user_id"), (PlayerKey.Uuid, "uuid"), (PlayerKey.UserCode, "user_code"),
        (PlayerKey.Session, "session"), (PlayerKey.InheritCode, "inherit_code"),
    ];

    readonly SqliteConnection connection;
    readonly Dictionary<PlayerKey, SqliteCommand> find;
    readonly SqliteCommand begin, commit, rollback, insert, update, lastUserId, readAnswer, keepAnswer, dropOldAnswers, dropAnswers, takeReceipt;

    /// <summary>Null for who only looks at the players.</summary>
    Action? keepCopy;

    Task copying = Task.CompletedTask;
    long copiedAt;

    static ReadOnlySpan<byte> DigestField => ",\"Digest\":\""u8;

    /// <summary>
    /// Opens the players for a server. Its start, its end and every few minutes between them leave a copy beside them, which
    /// stands in when they are damaged or gone; what was damaged is kept too.
    /// </summary>
    /// <param name="log">Told why a copy failed.</param>
    /// <exception cref="SqliteException">They are damaged, and there is no sound copy.</exception>
    /// <exception cref="NewerGameException"/>
    public static PlayerStore Open(string file, long now, Action<string> log)
    {
        string copy = file + ".copy";
        bool hasCopy = File.Exists(copy);
        PlayerStore? store = OpenSound(file, needsPlayers: hasCopy, asWritten: hasCopy);
        if (store == null)
        {
            using (PlayerStore? sound = hasCopy ? OpenSound(copy, needsPlayers: true, asWritten: false) : null)
            {
                if (sound == null)
                    throw new SqliteException($"{file} is damaged", SQLitePCL.raw.SQLITE_CORRUPT);
                sound.TakeUnharmed(file);
            }
            foreach (string part in new[] { "-wal", "-shm" })
                File.Delete(file + part);
            File.Move(file, file + ".damaged", overwrite: true);
            File.Copy(copy, file);
            store = new PlayerStore(file);
        }
        store.keepCopy = () => KeepCopy(file, copy, log);
        store.copiedAt = now;
        store.copying = Task.Run(store.keepCopy);
        return store;
    }

    public PlayerStore(string file)
    {
        connection = Connect(file);
        begin = Command("begin immediate");
        commit = Command("commit");
        rollback = Command("rollback");
        find = Columns.ToDictionary(column => column.Key, column => Command(
            $"select user_id, uuid, user_code, session, inherit_code, state from player where {column.Column} = $key", "$key"));
        string[] row = ["$user_id", "$uuid", "$user_code", "$session", "$inherit_code", "$state"];
        // With a player, not at the start: who cannot get a new version to open goes back to the old one.
        string keepForm = $"; pragma user_version = {Form}";
        insert = Command("insert into player values ($user_id, $uuid, $user_code, $session, $inherit_code, $state)" + keepForm, row);
        update = Command("""
            update player set uuid = $uuid, user_code = $user_code, session = $session, inherit_code = $inherit_code, state = $state
            where user_id = $user_id
            """ + keepForm, row);
        lastUserId = Command("select max(user_id) from player");
        readAnswer = Command("select body from answer where user_id = $user_id and request = $request", "$user_id", "$request");
        keepAnswer = Command("insert into answer (user_id, request, body) values ($user_id, $request, $body)", "$user_id", "$request", "$body");
        dropOldAnswers = Command($"""
            delete from answer where user_id = $user_id and id not in
                (select id from answer where user_id = $user_id order by id desc limit {AnswersKept})
            """, "$user_id");
        dropAnswers = Command("delete from answer where user_id = $user_id", "$user_id");
        takeReceipt = Command("insert or ignore into receipt values ($id)", "$id");
    }

    /// <summary>
    /// The day on which this world began; today when it is new, or when it began under a clock that had stopped: the players
    /// of the tables would be decades ahead for ever.
    /// </summary>
    public int FirstDay(int today)
    {
        using SqliteCommand make = Command("""
            insert into world select $today where not exists (select * from world);
            update world set first_day = $today where first_day < $release and $today >= $release
            """, "$today", "$release");
        With(make, today, Release).ExecuteNonQuery();
        return (int)(long)Ask("select first_day from world")!;
    }

    /// <summary>Who is new, or leaves the game open for weeks, would else lose everything to one damaged page.</summary>
    public void RenewCopy(long now)
    {
        if (Math.Abs(now - copiedAt) < CopyInterval || keepCopy == null || !copying.IsCompleted)
            return;
        copiedAt = now;
        copying = Task.Run(keepCopy);
    }

    public void Begin() => begin.ExecuteNonQuery();

    public void Commit() => commit.ExecuteNonQuery();

    /// <summary>A full disk may have ended the transaction already.</summary>
    public void Rollback()
    {
        if (SQLitePCL.raw.sqlite3_get_autocommit(connection.Handle) == 0)
            rollback.ExecuteNonQuery();
    }

    public PlayerRow? Find(PlayerKey key, object value)
    {
        using SqliteDataReader reader = With(find[key], value).ExecuteReader();
        return reader.Read() ? Row(reader) : null;
    }

    public long LastUserId() => lastUserId.ExecuteScalar() as long? ?? 0;

    /// <summary>The login of the player who came last.</summary>
    public (string Uuid, long UserId)? LastPlayer()
    {
        using SqliteCommand latest = Command(
            "select uuid, user_id from player order by json_extract(cast(state as text), '$.LoginAt') desc limit 1");
        using SqliteDataReader reader = latest.ExecuteReader();
        return reader.Read() ? (reader.GetString(0), reader.GetInt64(1)) : null;
    }

    public void Add(PlayerRow player) => Write(insert, player);

    public void Change(PlayerRow player) => Write(update, player);

    public byte[]? Answer(long userId, string request) => With(readAnswer, userId, request).ExecuteScalar() as byte[];

    public void KeepAnswer(long userId, string request, byte[] body)
    {
        With(keepAnswer, userId, request, body).ExecuteNonQuery();
        With(dropOldAnswers, userId).ExecuteNonQuery();
    }

    public void ForgetAnswers(long userId) => With(dropAnswers, userId).ExecuteNonQuery();

    /// <returns>False when anybody has handed it in before.</returns>
    public bool TakeReceipt(string id) => With(takeReceipt, id).ExecuteNonQuery() == 1;

    public void Dispose()
    {
        copying.Wait();
        keepCopy?.Invoke();
        keepCopy = null;
        connection.Dispose();
        // It disposes the commands that it still finds; one that the collector takes first holds the file open.
        GC.KeepAlive(this);
    }

    /// <summary>Null when a page, an index or a player does not read, or when all players are gone.</summary>
    /// <param name="asWritten">Asks for every letter of a player. Without a better copy a wrong one is no reason to lose all.</param>
    static PlayerStore? OpenSound(string file, bool needsPlayers, bool asWritten)
    {
        PlayerStore? store = null, sound = null;
        try
        {
            store = new PlayerStore(file);
            if ((string)store.Ask("pragma integrity_check(1)")! == "ok" && !(needsPlayers && store.LastUserId() == 0))
            {
                store.ReadAll(asWritten);
                sound = store;
            }
        }
        // A drive that reads no copy either may be back in a minute: its players are not given up.
        catch (Exception damage) when (IsDamage(damage)
            && (asWritten || damage is not SqliteException { SqliteErrorCode: SQLitePCL.raw.SQLITE_IOERR }))
        {
        }
        finally
        {
            // A full disk is no damage, but must leave no file open either.
            if (sound == null)
                store?.Dispose();
        }
        return sound;
    }

    static bool IsDamage(Exception trouble) => trouble is JsonException or InvalidOperationException or InvalidCastException or SqliteException
    {
        SqliteErrorCode: SQLitePCL.raw.SQLITE_ERROR or SQLitePCL.raw.SQLITE_CORRUPT or SQLitePCL.raw.SQLITE_NOTADB or SQLitePCL.raw.SQLITE_CONSTRAINT
    } or SqliteException { SqliteExtendedErrorCode: SQLitePCL.raw.SQLITE_IOERR_READ or UnreadablePiece };

    /// <summary>Since this copy was made, players may have played on for hours: no copy succeeds while one of them is damaged.</summary>
    void TakeUnharmed(string damaged)
    {
        Begin();
        try
        {
            using var players = new PlayerStore(damaged);
            using SqliteCommand all = players.Command("select user_id from player");
            using SqliteDataReader reader = all.ExecuteReader();
            while (reader.Read())
                TakeUnharmed(players, reader.GetInt64(0));
        }
        catch (Exception damage) when (IsDamage(damage))
        {
        }
        Commit();
    }

    void TakeUnharmed(PlayerStore damaged, long userId)
    {
        try
        {
            using SqliteDataReader reader = With(damaged.find[PlayerKey.UserId], userId).ExecuteReader();
            if (!reader.Read() || !ReadWhole(reader, out PlayerRow player))
                return;
            // The digest covers the state alone.
            if (Find(PlayerKey.UserId, userId) is { } copied)
                Change(copied with { State = player.State });
            else
                Add(player);
        }
        catch (Exception damage) when (IsDamage(damage))
        {
        }
    }

    /// <summary>
    /// Throws when the database is whole, but not what it holds: a column's name, a day, a player. A wrong letter that may
    /// stay is sealed, or no copy would ever be as written again.
    /// </summary>
    void ReadAll(bool asWritten)
    {
        foreach (SqliteCommand command in (SqliteCommand[])[.. find.Values, insert, update, readAnswer, keepAnswer, dropOldAnswers, takeReceipt])
            command.Prepare();
        _ = (long?)Ask("select first_day from world");
        List<PlayerRow> wrong = [];
        using (SqliteCommand all = Command("select user_id, uuid, user_code, session, inherit_code, state from player"))
        using (SqliteDataReader reader = all.ExecuteReader())
            while (reader.Read())
                if (!ReadWhole(reader, out PlayerRow player))
                    wrong.Add(player);
        if (asWritten && wrong.Count > 0)
            throw new JsonException("A player is not as it was written");
        wrong.ForEach(Change);
    }

    /// <returns>Whether the player is as written; throws when none can be read.</returns>
    static bool ReadWhole(SqliteDataReader reader, out PlayerRow player)
    {
        player = Row(reader);
        byte[] stored = reader.GetFieldValue<byte[]>(5);
        RecordJson.Read<PlayerState>(player.State);
        return stored.Length == player.State.Length || stored.AsSpan().SequenceEqual(Seal(player.State));
    }

    static PlayerRow Row(SqliteDataReader reader) => new(reader.GetInt64(0), reader.GetString(1), reader.GetString(2),
        reader.IsDBNull(3) ? null : reader.GetString(3), reader.IsDBNull(4) ? null : reader.GetString(4), Unseal(reader.GetFieldValue<byte[]>(5)));

    /// <summary>Adds a digest as the last field: older games skip it, and write the player without one.</summary>
    static byte[] Seal(byte[] state) =>
        [.. state.AsSpan(..^1), .. DigestField, .. Encoding.ASCII.GetBytes(Convert.ToHexString(SHA1.HashData(state))), .. "\"}"u8];

    static byte[] Unseal(byte[] stored)
    {
        int end = stored.AsSpan().LastIndexOf(DigestField);
        return end < 0 ? stored : [.. stored.AsSpan(..end), (byte)'}'];
    }

    /// <summary>
    /// Opens the file and makes the tables that it lacks. What a newer game has stored would look damaged to this one, or be
    /// dropped with the next change.
    /// </summary>
    static SqliteConnection Connect(string file)
    {
        var connection = new SqliteConnection(ConnectionTo(file));
        try
        {
            connection.Open();
            using SqliteCommand command = connection.CreateCommand();
            command.CommandText = "pragma user_version";
            long form = (long)command.ExecuteScalar()!;
            if (form > Form && form % Twice == 0)
                throw new NewerGameException();
            command.CommandText = """
                pragma journal_mode = wal;
                pragma synchronous = full;
                -- One bad byte in the log takes back all that follows it: minutes, not an evening.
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
            // Windows lets nobody set aside a damaged file that is still open.
            connection.Dispose();
            throw;
        }
    }

    static void KeepCopy(string file, string copy, Action<string> log)
    {
        string half = copy + ".new";
        try
        {
            File.Delete(half);
            try
            {
                if (WriteCopy(file, half, isFirst: !File.Exists(copy)))
                    File.Move(half, copy, overwrite: true);
            }
            finally
            {
                // On a full disk the players need its room.
                File.Delete(half);
            }
        }
        catch (Exception trouble) when (trouble is SqliteException or IOException or UnauthorizedAccessException)
        {
            log($"The players were not copied, the copy before stays: {trouble.Message}");
        }
    }

    /// <returns>False when nobody has played here yet.</returns>
    static bool WriteCopy(string file, string copy, bool isFirst)
    {
        using (var reader = new SqliteConnection(ConnectionTo(file)))
        {
            reader.Open();
            using SqliteCommand command = reader.CreateCommand();
            command.CommandText = "select count(*) from player";
            if ((long)command.ExecuteScalar()! == 0 && isFirst)
                return false;
            command.CommandText = "vacuum into $file";
            command.Parameters.AddWithValue("$file", copy);
            command.ExecuteNonQuery();
        }
        using PlayerStore? sound = OpenSound(copy, needsPlayers: true, asWritten: true);
        return sound != null ? true : throw new SqliteException($"{file} is damaged", SQLitePCL.raw.SQLITE_CORRUPT);
    }

    static string ConnectionTo(string file) => new SqliteConnectionStringBuilder { DataSource = file, Pooling = false }.ToString();

    static void Write(SqliteCommand command, PlayerRow player) =>
        With(command, player.UserId, player.Uuid, player.UserCode, (object?)player.Session ?? DBNull.Value,
            (object?)player.InheritCode ?? DBNull.Value, Seal(player.State)).ExecuteNonQuery();

    /// <summary>The file stays open until the last command is disposed, so none is left to the collector.</summary>
    object? Ask(string text)
    {
        using SqliteCommand command = Command(text);
        return command.ExecuteScalar();
    }

    SqliteCommand Command(string text, params string[] parameters)
    {
        SqliteCommand command = connection.CreateCommand();
        command.CommandText = text;
        foreach (string name in parameters)
            command.Parameters.Add(new SqliteParameter { ParameterName = name });
        return command;
    }

    static SqliteCommand With(SqliteCommand command, params ReadOnlySpan<object> values)
    {
        for (int i = 0; i < values.Length; i++)
            command.Parameters[i].Value = values[i];
        return command;
    }
}
