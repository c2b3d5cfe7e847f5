using System.Diagnostics;
using System.Net.Sockets;
using System.Text;
using Microsoft.Data.Sqlite;
using net;
using vosk;
using Velmira.Server;

namespace Velmira.Tests;

/// <summary>Tests the server with wrong clocks, corrupted files and unexpected connections.</summary>
public sealed class RobustnessTests : ServerTests
{
    const int PageSize = 4096;

    static readonly TimeSpan OneDay = TimeSpan.FromDays(1), OneYear = TimeSpan.FromDays(365);

    string DataFolder => Path.GetDirectoryName(server.DatabaseFile)!;

    string BackupFile => server.DatabaseFile + ".copy";

    [Fact]
    public void Correcting_a_clock_that_was_a_day_ahead_keeps_the_login_streak_and_repeats_no_bonus()
    {
        OpenHomeAfter(TimeSpan.Zero);
        OpenHomeAfter(OneDay);

        Assert.Empty(OpenHomeAfter(-OneDay).loginBonus);
        Assert.Empty(OpenHomeAfter(OneDay).loginBonus);

        ResponseUserHome thirdDay = OpenHomeAfter(OneDay);
        Assert.Equal(3, thirdDay.serialLoginCount);
        foreach (string bonusId in new[] { "lgb_1_0001", "lgb_2_0001" })
            Assert.Equal(3, thirdDay.loginBonus.Find(bonus => bonus.loginBonusId == bonusId)!.loginCount);
    }

    [Fact]
    public void Correcting_a_clock_that_was_a_year_ahead_does_not_block_login_bonuses()
    {
        OpenHomeAfter(OneYear);

        Assert.NotEmpty(OpenHomeAfter(-OneYear).loginBonus);
    }

    [Fact]
    public void Correcting_a_clock_that_was_a_year_ahead_does_not_block_stamina_for_sharing()
    {
        var share = new RequestUserSnsRecoverStamina { snsType = SnsType.Post };
        LogInAfter(OneYear);
        client.Post<ResponseUserSnsRecoverStamina>(share);

        LogInAfter(-OneYear);

        Assert.Equal(TestClient.Success, client.PostForStatus(share));
    }

    /// <summary>Bots gain ranks from the server's first day on.</summary>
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
            return player.GetProfile().recommendUsers.ConvertAll(bot => bot.rank);
        }
    }

    [Fact]
    public void Events_repeat_after_thirty_days()
    {
        DateTime firstOpening = GetFirstOpening();

        server.Clock.Now += TimeSpan.FromDays(30);
        Assert.Equal(firstOpening.AddDays(30), GetFirstOpening());

        server.Clock.Now -= TimeSpan.FromDays(30);
        Assert.Equal(firstOpening, GetFirstOpening());

        DateTime GetFirstOpening() => DateTime.Parse(client.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterEvent[0].open_at);
    }

    [Fact]
    public void Votes_start_over_each_season_but_return_when_the_clock_is_corrected()
    {
        const string Candidate = "chr_0001";
        const int Votes = 3;
        server.ChangeState(client, static state => state.Season.Votes[Candidate] = Votes);

        LogInAfter(OneSeason);
        Assert.Empty(server.GetState(client).Season.Votes);

        LogInAfter(-OneSeason);
        Assert.Equal(Votes, server.GetState(client).Season.Votes[Candidate]);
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
        const int FileHeaderSize = 100;
        server.Stop();
        switch (problem)
        {
            case "corrupted pages": EraseBytes(PageSize, count: 2 * PageSize); break;
            case "corrupted schema": EraseBytes(FileHeaderSize, count: 3000); break;
            case "corrupted player": FlipBitIn("\"Cards\":["u8); break;
            case "corrupted column": FlipBitIn("uuid text not null"u8); break;
            case "bad sector": BadSector.Simulate(server.DatabaseFile); break;
            case "empty file": File.WriteAllBytes(server.DatabaseFile, []); break;
            case "missing file": File.Delete(server.DatabaseFile); break;
            default: throw new ArgumentOutOfRangeException(nameof(problem));
        }

        server.Restart();
        client.LogIn();

        ResponseUserProfile player = client.GetProfile();
        Assert.Equal("あかり", player.profile.name);
        Assert.NotEmpty(player.cards);
    }

    [Fact]
    public void Backups_are_made_while_the_server_is_running()
    {
        client.Post<ResponseUserModifyName>(new RequestUserModifyName { name = "ほのみ" });

        RunUntilBackup(() => File.Exists(BackupFile) && File.ReadAllBytes(BackupFile).AsSpan().IndexOf("ほのみ"u8) >= 0);
    }

    [Fact]
    public void Failed_backups_are_logged_and_leave_no_file_behind()
    {
        // Not the client's player, because the next request would overwrite the corrupted data.
        using (TestClient other = TestClient.CreateNewPlayer(server))
            CorruptPlayer(other);

        RunUntilBackup(() => server.Errors.Count > 0);

        Assert.False(File.Exists(BackupFile + ".new"));
        AssertFailedBackupIsLogged();
    }

    /// <summary>While a player's data is corrupted, backups fail. So the others' progress is only in the database.</summary>
    [Fact]
    public void Corrupted_player_does_not_affect_the_progress_of_others()
    {
        using TestClient corruptedPlayer = TestClient.CreateNewPlayer(server);
        // This makes a backup, which contains the player before the corruption.
        server.Restart();
        CorruptPlayer(corruptedPlayer);
        client.LogIn();
        client.Post<ResponseUserModifyName>(new RequestUserModifyName { name = "ほのみ" });
        using TestClient newPlayer = TestClient.CreateNewPlayer(server);

        server.Restart();

        client.LogIn();
        Assert.Equal("ほのみ", client.GetProfile().profile.name);
        corruptedPlayer.LogIn();
        newPlayer.LogIn();
        AssertFailedBackupIsLogged();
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
        server.Restart();

        // The first restart makes a backup, and the second one could restore it by mistake.
        foreach (string name in new[] { "ほのみ", "ひなた" })
        {
            client.LogIn();
            client.Post<ResponseUserModifyName>(new RequestUserModifyName { name = name });
            server.Restart();
            client.LogIn();
            Assert.Equal(name, client.GetProfile().profile.name);
        }
    }

    /// <summary>
    /// After an update, an old shortcut may still open the previous version. If that version accepted the newer saves,
    /// it would report them as corrupted or drop new properties.
    /// </summary>
    [Fact]
    public void Older_versions_refuse_newer_saves()
    {
        server.Stop();
        SetSaveVersion(2 * GetSaveVersion());
        byte[] newerFile = File.ReadAllBytes(server.DatabaseFile);

        Assert.Throws<NewerVersionException>(server.Restart);

        Assert.Equal(newerFile, File.ReadAllBytes(server.DatabaseFile));
    }

    /// <summary>Players can go back to the old version if the new one fails before the first login.</summary>
    [Fact]
    public void Older_versions_can_open_saves_until_a_player_logs_in()
    {
        const long OldVersion = 1;
        server.Stop();
        long currentVersion = GetSaveVersion();
        SetSaveVersion(OldVersion);

        server.Restart();
        Assert.Equal(OldVersion, GetSaveVersion());

        client.LogIn();
        Assert.Equal(currentVersion, GetSaveVersion());
    }

    /// <summary>
    /// The server must refuse to start, so that the game can explain what to do. Otherwise, every request would fail
    /// without an explanation.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(3)]
    [InlineData(5)]
    public void Corrupted_database_without_a_backup_prevents_the_start(int firstCorruptedPage)
    {
        StopAndDeleteBackup();
        EraseBytes(firstCorruptedPage * PageSize, count: 2 * PageSize);

        var error = Assert.Throws<SqliteException>(server.Restart);

        Assert.StartsWith("セーブデータがこわれています。", StartupError.GetMessage(error, DataFolder));
    }

    /// <summary>The drive may work again later, so the player is asked to try again.</summary>
    [LinuxFact]
    public void Unreadable_drive_is_not_reported_as_corruption()
    {
        server.Stop();
        BadSector.Simulate(server.DatabaseFile);
        BadSector.Simulate(BackupFile);

        var error = Assert.Throws<SqliteException>(server.Restart);

        string message = StartupError.GetMessage(error, DataFolder)!;
        Assert.StartsWith("セーブデータを読めません。", message);
        Assert.Contains("もう一度", message);
    }

    [LinuxFact]
    public void Full_disk_has_its_own_status_code()
    {
        // Writing to this device always fails because it's full.
        File.CreateSymbolicLink(Path.Combine(DataFolder, "crash.log"), "/dev/full");

        Assert.Equal(SystemErrorCode.DISK_FULL, client.PostForStatus(new RequestReportCrashLog { report = "Oh" }));
        server.Errors.Clear();
    }

    /// <summary>Websites could otherwise use their own domain to send requests to this machine.</summary>
    [Theory]
    [InlineData("127.0.0.1", "200")]
    [InlineData("localhost", "200")]
    [InlineData("theatre.example", "421")]
    public void Only_local_host_names_are_accepted(string hostName, string status) =>
        Assert.StartsWith("HTTP/1.1 " + status, GetStatusLine(server, hostName));

    [Fact]
    public void Unfinished_request_does_not_keep_the_server_running()
    {
        using TcpClient connection = Connect(server);
        // The body is shorter than its announced length, so the server waits for the rest.
        connection.GetStream().Write("POST /user/home HTTP/1.1\r\nHost: localhost\r\nContent-Type: application/json\r\nContent-Length: 100\r\n\r\n{"u8);
        Thread.Sleep(100);

        var stopwatch = Stopwatch.StartNew();
        server.Stop();

        Assert.InRange(stopwatch.Elapsed, TimeSpan.Zero, TimeSpan.FromSeconds(20));
        server.Restart();
    }

    [Fact]
    public void Other_connections_are_limited_and_leave_room_for_the_game()
    {
        const int MaxConnections = 100;
        using var protectedServer = new TestServer(password: "right");

        List<TcpClient> connections = [.. Enumerable.Range(0, MaxConnections + 20).Select(_ => Connect(protectedServer))];

        Assert.True(SpinWait.SpinUntil(() => connections.Count(IsClosed) is > 0 and < MaxConnections, TimeSpan.FromMinutes(1)));
        Assert.StartsWith("HTTP/1.1 200", GetStatusLine(protectedServer, "localhost"));
        connections.ForEach(static connection => connection.Dispose());

        // The server sends nothing before a request, so only a closed connection is readable.
        static bool IsClosed(TcpClient connection) => connection.Client.Poll(0, SelectMode.SelectRead);
    }

    /// <param name="password">The server's password. Without one, the limit is much higher.</param>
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

    ResponseUserHome OpenHomeAfter(TimeSpan time)
    {
        LogInAfter(time);
        return client.Post<ResponseUserHome>(new RequestUserHome());
    }

    /// <summary>Sends requests until a condition is true. They trigger a backup if the last one is ten minutes old.</summary>
    void RunUntilBackup(Func<bool> isDone)
    {
        server.Clock.Now += TimeSpan.FromMinutes(10);
        Assert.True(SpinWait.SpinUntil(() => client.PostForStatus(new RequestUserProfile()) >= 0 && isDone(), TimeSpan.FromMinutes(1)));
    }

    void AssertFailedBackupIsLogged()
    {
        Assert.Contains("players.db", Assert.Single(server.Errors));
        server.Errors.Clear();
    }

    void StopAndDeleteBackup()
    {
        server.Stop();
        File.Delete(BackupFile);
    }

    /// <summary>Corrupts a player's state in the database while the server is running.</summary>
    void CorruptPlayer(TestClient player) =>
        QueryDatabase($"update player set state = cast(replace(state, '\"comment\"', '\"comnent\"') as blob) where user_id = {player.AccountId}");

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

    long GetSaveVersion() => (long)QueryDatabase("pragma user_version")!;

    void SetSaveVersion(long version) => QueryDatabase($"pragma user_version = {version}");

    object? QueryDatabase(string sql)
    {
        using var database = new SqliteConnection($"Data Source={server.DatabaseFile};Pooling=False");
        database.Open();
        using SqliteCommand command = database.CreateCommand();
        command.CommandText = sql;
        return command.ExecuteScalar();
    }

    /// <summary>Sends a request and returns the first line of the response.</summary>
    static string? GetStatusLine(TestServer server, string hostName)
    {
        using TcpClient connection = Connect(server);
        connection.GetStream().Write(Encoding.ASCII.GetBytes($"GET /web/config/config_android.json HTTP/1.1\r\nHost: {hostName}\r\n\r\n"));
        return new StreamReader(connection.GetStream()).ReadLine();
    }

    static TcpClient Connect(TestServer server) => new("127.0.0.1", new Uri(server.Address).Port);
}
