using Microsoft.Data.Sqlite;
using net;
using vosk;
using Velmira.Server;

namespace Velmira.Tests;

/// <summary>
/// Tests the player database with corrupted files, full disks and other versions of the game. The server makes a backup
/// when it starts, when it stops, and every few minutes.
/// </summary>
public sealed class DatabaseTests : ServerTests
{
    const int PageSize = 4096;

    string DataFolder => Path.GetDirectoryName(server.DatabaseFile)!;

    string BackupFile => server.DatabaseFile + ".copy";

    [Theory]
    [InlineData("corrupted pages")]
    [InlineData("corrupted schema")]
    [InlineData("corrupted player")]
    [InlineData("corrupted column name")]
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
            case "corrupted column name": FlipBitIn("uuid text not null"u8); break;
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
        ChangeName("ほのみ");

        WaitForBackup(() => File.Exists(BackupFile) && File.ReadAllText(BackupFile).Contains("ほのみ"));
    }

    [Fact]
    public void Failed_backups_are_logged_and_leave_no_file_behind()
    {
        // Not the client's player, because the next request would overwrite the corrupted data.
        using (TestClient other = TestClient.CreateNewPlayer(server))
            CorruptPlayer(other);

        WaitForBackup(() => server.Errors.Count > 0);

        Assert.False(File.Exists(BackupFile + ".new"));
        AssertFailedBackupIsLogged();
    }

    /// <summary>While a player's data is corrupted, backups fail. So the others' progress is only in the database.</summary>
    [Fact]
    public void Corrupted_player_does_not_affect_the_progress_of_others()
    {
        using TestClient corruptedPlayer = TestClient.CreateNewPlayer(server);
        // Make a backup that contains the player before the corruption.
        server.Restart();
        CorruptPlayer(corruptedPlayer);
        client.LogIn();
        ChangeName("ほのみ");
        using TestClient playerMissingInBackup = TestClient.CreateNewPlayer(server);

        server.Restart();

        client.LogIn();
        Assert.Equal("ほのみ", client.GetProfile().profile.name);
        playerMissingInBackup.LogIn();
        // This player has been restored from the backup.
        corruptedPlayer.LogIn();
        AssertFailedBackupIsLogged();
    }

    /// <summary>A single wrong bit is no reason to discard a player if there's no other copy of the data.</summary>
    [Fact]
    public void Player_with_a_flipped_bit_loads_without_a_backup()
    {
        StopAndDeleteBackup();
        FlipBitIn("\"comment\":"u8);

        server.Restart();
        client.LogIn();

        Assert.Equal("あかり", client.GetProfile().profile.name);
    }

    /// <summary>
    /// The bit flips in the states of both players. The inactive player's state stays corrupted, because it's only
    /// overwritten when she logs in.
    /// </summary>
    [Fact]
    public void Flipped_bit_in_an_inactive_player_does_not_affect_the_progress_of_others()
    {
        using TestClient inactivePlayer = TestClient.CreateNewPlayer(server);
        StopAndDeleteBackup();
        FlipBitIn("\"comment\":"u8);
        // Makes a backup, which the next restart could restore by mistake.
        server.Restart();
        client.LogIn();
        ChangeName("ほのみ");

        server.Restart();

        client.LogIn();
        Assert.Equal("ほのみ", client.GetProfile().profile.name);
    }

    [Fact]
    public void Saves_from_older_versions_still_load()
    {
        const string WithoutNewProperties = "json_remove(state, '$.Friends', '$.Season', '$.MissionsTold', '$.SnsRecover', '$.Digest')";
        server.Stop();
        ReplaceState(client, WithoutNewProperties);

        server.Restart();

        Assert.Equal(Tutorial.StepCount, client.GetProfile().profile.stepId);
        // The home screen needs the new properties.
        Assert.NotEmpty(client.Post<ResponseUserHome>(new RequestUserHome()).notices);
    }

    /// <summary>An error in older versions of the game could add the same stage to a save several times.</summary>
    [Fact]
    public void Best_result_is_kept_if_a_save_contains_a_stage_several_times()
    {
        const string Stage = "stg_01_0001";
        const int BestResult = 30_000;
        server.ChangeState(client, player =>
        {
            player.Stories.RemoveAll(static story => story.storyId == Stage);
            foreach (int likes in new[] { 0, BestResult, 0 })
                player.Stories.Add(new StoryInfo { storyId = Stage, state = StoryState.Cleared, highLikePoint = likes });
        });

        List<StoryInfo> stories = client.GetProfile().stories;

        Assert.Equal(BestResult, Assert.Single(stories, static story => story.storyId == Stage).highLikePoint);
    }

    /// <summary>
    /// After an update, an old shortcut may still open the previous version. If that version accepted the newer saves,
    /// it would report them as corrupted or drop new properties.
    /// </summary>
    [Fact]
    public void Older_versions_refuse_newer_saves()
    {
        server.Stop();
        SetSaveVersion(PlayerState.FormatVersion + 1);
        byte[] newerFile = File.ReadAllBytes(server.DatabaseFile);

        Assert.Throws<NewerVersionException>(server.Restart);

        Assert.Equal(newerFile, File.ReadAllBytes(server.DatabaseFile));
    }

    /// <summary>
    /// Before the first login, the save keeps its old version number. So if the new version of the game doesn't work,
    /// players can return to the old one.
    /// </summary>
    [Fact]
    public void Saves_get_the_new_version_number_when_a_player_logs_in()
    {
        const int OldVersion = 1;
        server.Stop();
        SetSaveVersion(OldVersion);

        server.Restart();
        Assert.Equal(OldVersion, GetSaveVersion());

        client.LogIn();
        Assert.Equal(PlayerState.FormatVersion, GetSaveVersion());
    }

    /// <summary>
    /// The server must refuse to start, so that the game can explain what to do. Otherwise, every request would fail
    /// without an explanation.
    /// </summary>
    [Theory]
    [InlineData(1)] // the players and an index
    [InlineData(3)] // only indexes
    [InlineData(5)] // an index and the stored responses
    public void Corrupted_database_without_a_backup_prevents_the_start(int firstCorruptedPage)
    {
        StopAndDeleteBackup();
        EraseBytes(firstCorruptedPage * PageSize, count: 2 * PageSize);

        var error = Assert.Throws<SqliteException>(server.Restart);

        string message = StartupError.GetMessage(error, DataFolder)!;
        Assert.StartsWith("セーブデータがこわれています。", message);
        Assert.Contains("うつしてください。", message);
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

        int status = client.PostForStatus(new RequestReportCrashLog { report = "Oh" });

        Assert.Equal(SystemErrorCode.DISK_FULL, status);
        server.Errors.Clear();
    }

    void ChangeName(string name) => client.Post<ResponseUserModifyName>(new RequestUserModifyName { name = name });

    /// <summary>Sends requests until a backup is done. A request starts one if the last backup is ten minutes old.</summary>
    void WaitForBackup(Func<bool> isDone)
    {
        server.Clock.Now += TimeSpan.FromMinutes(10);
        bool wasDone = SpinWait.SpinUntil(SendRequestAndCheck, TimeSpan.FromMinutes(1));
        Assert.True(wasDone, "The server hasn't made a backup.");

        bool SendRequestAndCheck()
        {
            client.GetProfile();
            return isDone();
        }
    }

    /// <summary>Asserts that a failed backup is the only logged error, then clears the log.</summary>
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
    void CorruptPlayer(TestClient player) => ReplaceState(player, "replace(state, '\"comment\"', '\"comnent\"')");

    /// <summary>
    /// Replaces a player's state in the database with the result of an SQL expression. Unlike
    /// <see cref="TestServer.ChangeState"/>, can create states that the server never writes.
    /// </summary>
    void ReplaceState(TestClient player, string expression)
    {
        string update = $"update player set state = cast({expression} as blob) where user_id = {player.AccountId}";
        Assert.Equal(1L, QueryDatabase(update + "; select changes()"));
    }

    /// <summary>Overwrites part of the database with zeros.</summary>
    void EraseBytes(int position, int count)
    {
        using FileStream file = File.OpenWrite(server.DatabaseFile);
        file.Position = position;
        file.Write(new byte[count]);
    }

    /// <summary>Flips one bit in each copy of the given text in the database.</summary>
    void FlipBitIn(ReadOnlySpan<byte> text)
    {
        // Change a letter. The text can start with a quotation mark, and without it, the JSON would be invalid.
        const int LetterIndex = 2;
        byte[] bytes = File.ReadAllBytes(server.DatabaseFile);

        // Unused pages can still contain older copies. A changed copy no longer matches, so this finds the next one.
        for (int start = bytes.AsSpan().IndexOf(text); start >= 0; start = bytes.AsSpan().IndexOf(text))
            bytes[start + LetterIndex] ^= 1;

        File.WriteAllBytes(server.DatabaseFile, bytes);
    }

    /// <summary>Returns the version of the save format in the database.</summary>
    int GetSaveVersion()
    {
        int storedVersion = (int)(long)QueryDatabase("pragma user_version")!;
        int version = storedVersion >> 16;
        Assert.Equal(RepeatInBothHalves(version), storedVersion);
        return version;
    }

    void SetSaveVersion(int version) => QueryDatabase($"pragma user_version = {RepeatInBothHalves(version)}");

    /// <summary>The database contains the version twice, in the upper and lower 16 bits.</summary>
    static int RepeatInBothHalves(int version) => version << 16 | version;

    object? QueryDatabase(string sql)
    {
        using var database = new SqliteConnection($"Data Source={server.DatabaseFile};Pooling=False");
        database.Open();
        using SqliteCommand command = database.CreateCommand();
        command.CommandText = sql;
        return command.ExecuteScalar();
    }
}
