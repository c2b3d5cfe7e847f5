using System.Net.Sockets;
using System.Text;
using Microsoft.Data.Sqlite;
using net;
using Velmira.Server;

namespace Velmira.Tests;

/// <summary>Tests the server with wrong clocks, corrupted files and unexpected connections.</summary>
public sealed class RobustnessTests : ServerTests
{
    string BackupFile => server.DatabaseFile + ".copy";

    [Fact]
    public void Correcting_a_clock_keeps_the_login_streak_and_repeats_no_bonus()
    {
        LogInAfterDays(0);
        LogInAfterDays(1);
        Assert.Empty(LogInAfterDays(-1).loginBonus);
        Assert.Empty(LogInAfterDays(1).loginBonus);
        ResponseUserHome thirdDay = LogInAfterDays(1);
        Assert.Equal([3, 3], thirdDay.loginBonus.Take(2).Select(bonus => bonus.loginCount));
        Assert.Equal(3, thirdDay.serialLoginCount);
    }

    [Fact]
    public void Correcting_a_clock_a_year_ahead_blocks_no_bonuses()
    {
        LogInAfterDays(365);
        client.Post<ResponseUserSnsRecoverStamina>(new RequestUserSnsRecoverStamina { snsType = SnsType.Post });
        Assert.NotEmpty(LogInAfterDays(-365).loginBonus);
        server.Clock.Now += TimeSpan.FromDays(1);
        client.LogIn();
        client.Post<ResponseUserSnsRecoverStamina>(new RequestUserSnsRecoverStamina { snsType = SnsType.Post });
    }

    [Fact]
    public void Bots_are_not_decades_ahead_if_the_clock_was_wrong_at_the_first_start()
    {
        DateTimeOffset now = server.Clock.Now;
        List<int> ranks = GetBotRanks();
        server.Clock.Now = DateTimeOffset.UnixEpoch;
        server.RestartWithoutData();
        server.Clock.Now = now;
        server.Restart();
        Assert.Equal(ranks, GetBotRanks());

        List<int> GetBotRanks()
        {
            using TestClient player = TestClient.CreateNewPlayer(server);
            return [.. player.GetProfile().recommendUsers.Select(other => other.rank)];
        }
    }

    [Fact]
    public void Seasons_last_thirty_days_and_return_when_the_clock_is_corrected()
    {
        const int Votes = 3;
        string first = GetFirstEventOpening();
        server.ChangeState(client, static state => state.Season.Votes["chr_0001"] = Votes);

        server.Clock.Now += TimeSpan.FromDays(30);
        client.LogIn();
        string second = GetFirstEventOpening();
        Assert.Equal(TimeSpan.FromDays(30), DateTime.Parse(second) - DateTime.Parse(first));
        Assert.Empty(server.GetState(client).Season.Votes);

        server.Clock.Now -= TimeSpan.FromDays(30);
        server.Restart();
        client.LogIn();
        Assert.Equal(first, GetFirstEventOpening());
        Assert.Equal(Votes, server.GetState(client).Season.Votes["chr_0001"]);

        string GetFirstEventOpening() => client.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterEvent[0].open_at;
    }

    [Theory]
    [InlineData("corrupted pages")]
    [InlineData("corrupted schema")]
    [InlineData("corrupted player")]
    [InlineData("corrupted column")]
    [LinuxData("bad sector")]
    [InlineData("empty file")]
    [InlineData("missing file")]
    public void Corrupted_database_is_restored_from_the_backup(string problem)
    {
        server.Stop();
        switch (problem)
        {
            case "corrupted pages": EraseBytes(position: 4096, count: 8192); break;
            case "corrupted schema": EraseBytes(position: 100, count: 3000); break;
            case "corrupted player": FlipBitIn("\"Cards\":["u8); break;
            case "corrupted column": FlipBitIn("uuid text not null"u8); break;
            case "bad sector": BadSector.Simulate(server.DatabaseFile); break;
            case "empty file": File.WriteAllBytes(server.DatabaseFile, []); break;
            case "missing file": File.Delete(server.DatabaseFile); break;
            default: throw new ArgumentOutOfRangeException(nameof(problem));
        }

        server.Restart();
        client.LogIn();
        Assert.Equal("あかり", client.GetProfile().profile.name);
        Assert.NotEmpty(client.GetProfile().cards);
    }

    [Fact]
    public void Backups_are_made_regularly_and_failures_are_logged()
    {
        client.Post<ResponseUserModifyName>(new RequestUserModifyName { name = "ほのみ" });
        WaitForNextBackup(() => File.Exists(BackupFile) && File.ReadAllBytes(BackupFile).AsSpan().IndexOf("ほのみ"u8) >= 0);

        using (TestClient other = TestClient.CreateNewPlayer(server))
            CorruptPlayer(other);
        WaitForNextBackup(() => server.Errors.Count > 0);
        Assert.Contains("players.db", Assert.Single(server.Errors));
        Assert.False(File.Exists(BackupFile + ".new"));
        server.Errors.Clear();

        // A request triggers a backup if the last backup is old enough.
        void WaitForNextBackup(Func<bool> isDone)
        {
            server.Clock.Now += TimeSpan.FromMinutes(10);
            Assert.True(SpinWait.SpinUntil(() => client.GetProfile() != null && isDone(), TimeSpan.FromMinutes(1)));
        }
    }

    [Fact]
    public void Corrupted_player_does_not_affect_the_progress_of_others()
    {
        using TestClient corruptedPlayer = TestClient.CreateNewPlayer(server);
        server.Restart();
        client.LogIn();
        CorruptPlayer(corruptedPlayer);
        client.Post<ResponseUserModifyName>(new RequestUserModifyName { name = "ほのみ" });
        using TestClient newPlayer = TestClient.CreateNewPlayer(server);
        server.Restart();
        client.LogIn();
        Assert.Equal("ほのみ", client.GetProfile().profile.name);
        Assert.Contains("players.db", Assert.Single(server.Errors));
        server.Errors.Clear();
        corruptedPlayer.LogIn();
        newPlayer.LogIn();
    }

    [Fact]
    public void Player_with_a_flipped_bit_loads_without_a_backup()
    {
        StopAndDeleteBackup();
        FlipBitIn("\"comment\":"u8);
        server.Restart();
        client.LogIn();
        Assert.Equal("あかり", client.GetProfile().profile.name);
    }

    /// <summary>The inactive player's state stays corrupted, because it's only overwritten when she logs in.</summary>
    [Fact]
    public void Flipped_bit_in_an_inactive_player_does_not_affect_the_progress_of_others()
    {
        TestClient.CreateNewPlayer(server).Dispose();
        StopAndDeleteBackup();
        FlipBitIn("\"comment\":"u8);
        foreach (string name in new[] { "ほのみ", "ひなた" })
        {
            server.Restart();
            client.LogIn();
            client.Post<ResponseUserModifyName>(new RequestUserModifyName { name = name });
            server.Restart();
            client.LogIn();
            Assert.Equal(name, client.GetProfile().profile.name);
        }
    }

    void StopAndDeleteBackup()
    {
        server.Stop();
        File.Delete(BackupFile);
    }

    /// <summary>Corrupts a player's state in the database while the server is running.</summary>
    void CorruptPlayer(TestClient player)
    {
        using var database = new SqliteConnection($"Data Source={server.DatabaseFile};Pooling=False");
        database.Open();
        using SqliteCommand command = database.CreateCommand();
        command.CommandText = $"update player set state = cast(replace(state, '\"comment\"', '\"comnent\"') as blob) where user_id = {player.AccountId}";
        Assert.Equal(1, command.ExecuteNonQuery());
    }

    /// <summary>Overwrites part of the database with zeros.</summary>
    void EraseBytes(int position, int count)
    {
        using FileStream file = File.OpenWrite(server.DatabaseFile);
        file.Position = position;
        file.Write(new byte[count]);
    }

    /// <summary>Flips one bit of the given text in the database.</summary>
    void FlipBitIn(ReadOnlySpan<byte> text)
    {
        byte[] bytes = File.ReadAllBytes(server.DatabaseFile);
        // Unused pages of the database can still contain older copies of the text, so change all matches.
        for (int start = bytes.AsSpan().IndexOf(text); start >= 0; start = bytes.AsSpan().IndexOf(text))
            bytes[start + 2] ^= 1;
        File.WriteAllBytes(server.DatabaseFile, bytes);
    }

    /// <summary>
    /// After an update, an old shortcut may still open the previous version. If that version accepted the newer saves,
    /// it would report them as corrupted or drop new properties.
    /// </summary>
    [Fact]
    public void Older_versions_refuse_newer_saves()
    {
        server.Stop();
        QueryDatabase($"pragma user_version = {2 * QueryDatabase("pragma user_version")}");
        byte[] newerFile = File.ReadAllBytes(server.DatabaseFile);
        Assert.Throws<NewerVersionException>(server.Restart);
        Assert.Equal(newerFile, File.ReadAllBytes(server.DatabaseFile));
    }

    /// <summary>Players can go back to the old version if the new one fails before the first login.</summary>
    [Fact]
    public void Older_versions_can_open_saves_until_a_player_logs_in()
    {
        server.Stop();
        long? currentVersion = QueryDatabase("pragma user_version");
        QueryDatabase("pragma user_version = 1");
        server.Restart();
        Assert.Equal(1, QueryDatabase("pragma user_version"));
        client.LogIn();
        Assert.Equal(currentVersion, QueryDatabase("pragma user_version"));
    }

    long? QueryDatabase(string sql)
    {
        using var database = new SqliteConnection($"Data Source={server.DatabaseFile};Pooling=False");
        database.Open();
        using SqliteCommand command = database.CreateCommand();
        command.CommandText = sql;
        return (long?)command.ExecuteScalar();
    }

    /// <summary>
    /// The server must refuse to start, so that the game can explain what to do. Otherwise, every request would fail
    /// without an explanation.
    /// </summary>
    [Theory]
    [InlineData(4096)]
    [InlineData(12288)]
    [InlineData(20480)]
    public void Corrupted_database_without_a_backup_prevents_the_start(int position)
    {
        StopAndDeleteBackup();
        EraseBytes(position, count: 8192);
        var error = Assert.Throws<SqliteException>(server.Restart);
        Assert.Contains("うつしてください。", StartupError.GetMessage(error, Path.GetDirectoryName(server.DatabaseFile)!));
    }

    /// <summary>The drive may work again later, so the player is asked to try again.</summary>
    [LinuxFact]
    public void Unreadable_drive_is_not_reported_as_corruption()
    {
        server.Stop();
        BadSector.Simulate(server.DatabaseFile);
        BadSector.Simulate(BackupFile);
        var error = Assert.Throws<SqliteException>(server.Restart);
        string message = StartupError.GetMessage(error, Path.GetDirectoryName(server.DatabaseFile)!)!;
        Assert.StartsWith("セーブデータを読めません。", message);
        Assert.Contains("もう一度", message);
    }

    [Theory]
    [InlineData("127.0.0.1", "200")]
    [InlineData("localhost", "200")]
    [InlineData("theatre.example", "421")]
    public void Only_local_host_names_are_accepted(string hostName, string status) =>
        Assert.StartsWith("HTTP/1.1 " + status, GetStatusLine(server, hostName));

    [LinuxFact]
    public void Full_disk_has_its_own_status_code()
    {
        File.CreateSymbolicLink(Path.Combine(Path.GetDirectoryName(server.DatabaseFile)!, "crash.log"), "/dev/full");
        Assert.Equal(vosk.SystemErrorCode.DISK_FULL, client.PostForStatus(new RequestReportCrashLog { report = "Oh" }));
        server.Errors.Clear();
    }

    [Fact]
    public void Unfinished_request_does_not_keep_the_server_running()
    {
        using TcpClient connection = Connect(server);
        connection.GetStream().Write("POST /user/home HTTP/1.1\r\nHost: localhost\r\nContent-Type: application/json\r\nContent-Length: 100\r\n\r\n{"u8);
        Thread.Sleep(100);
        var stopwatch = System.Diagnostics.Stopwatch.StartNew();
        server.Stop();
        Assert.InRange(stopwatch.Elapsed.TotalSeconds, 0, 20);
        server.Restart();
    }

    [Fact]
    public void Other_connections_are_limited_and_leave_room_for_the_game()
    {
        using var protectedServer = new TestServer(password: "right");
        List<TcpClient> connections = [.. Enumerable.Range(0, 120).Select(_ => Connect(protectedServer))];
        Assert.True(SpinWait.SpinUntil(() => connections.Count(IsClosed) is > 0 and < 100, TimeSpan.FromMinutes(1)));
        Assert.StartsWith("HTTP/1.1 200", GetStatusLine(protectedServer, "localhost"));
        connections.ForEach(static connection => connection.Dispose());

        // The server sends nothing before a request, so only a closed connection is readable.
        static bool IsClosed(TcpClient connection) => connection.Client.Poll(0, SelectMode.SelectRead);
    }

    [Theory]
    [InlineData("right")]
    [InlineData(null)]
    public void Game_stays_connected_despite_many_other_connections(string? password)
    {
        using var gameServer = new TestServer(password: password);
        using TcpClient game = Connect(gameServer);
        var responses = new StreamReader(game.GetStream());
        game.GetStream().Write("GET /actualtime.cgi HTTP/1.1\r\nHost: localhost\r\nAuthorization: Bearer right\r\n\r\n"u8);
        Assert.NotNull(responses.ReadLine());
        List<TcpClient> connections = [.. Enumerable.Range(0, 220).Select(_ => Connect(gameServer))];
        Thread.Sleep(200);
        game.GetStream().Write("GET /actualtime.cgi HTTP/1.1\r\nHost: localhost\r\nConnection: close\r\n\r\n"u8);
        Assert.Contains("HTTP/1.1 200", responses.ReadToEnd());
        connections.ForEach(static connection => connection.Dispose());
    }

    /// <summary>Sends a request and returns the first line of the response.</summary>
    static string? GetStatusLine(TestServer server, string hostName)
    {
        using TcpClient connection = Connect(server);
        connection.GetStream().Write(Encoding.ASCII.GetBytes($"GET /web/config/config_android.json HTTP/1.1\r\nHost: {hostName}\r\n\r\n"));
        return new StreamReader(connection.GetStream()).ReadLine();
    }

    static TcpClient Connect(TestServer server) => new("127.0.0.1", new Uri(server.Address).Port);

    /// <summary>Changes the date, logs in, and opens the home screen.</summary>
    ResponseUserHome LogInAfterDays(int days)
    {
        server.Clock.Now += TimeSpan.FromDays(days);
        client.LogIn();
        return client.Post<ResponseUserHome>(new RequestUserHome());
    }
}
