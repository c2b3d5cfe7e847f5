using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Velmira.Tests;

public sealed class DataTests : IDisposable
{
    readonly string previousFolder = Files.Folder;
    readonly string folder = Directory.CreateTempSubdirectory("velmira-data").FullName;

    public DataTests() => Files.UseFolder(folder);

    public void Dispose()
    {
        Files.UseFolder(previousFolder);
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>By default, .NET returns an empty path for a system folder that doesn't exist yet.</summary>
    [Fact]
    public void The_default_data_folder_is_absolute_even_if_the_home_folder_is_empty()
    {
        string? previousHome = Environment.GetEnvironmentVariable("HOME");
        Assert.Empty(Directory.GetFileSystemEntries(folder));
        Environment.SetEnvironmentVariable("HOME", folder);
        try
        {
            string dataFolder = Files.GetDataFolder();

            Assert.True(Path.IsPathFullyQualified(dataFolder), $"\"{dataFolder}\" isn't absolute.");
        }
        finally
        {
            Environment.SetEnvironmentVariable("HOME", previousHome);
        }
    }

    [Fact]
    public void The_path_of_the_data_folder_can_end_with_a_separator()
    {
        Files.UseFolder(folder + Path.DirectorySeparatorChar);

        Files.Write("volume", [3]);

        Assert.Equal([3], File.ReadAllBytes(Path.Combine(folder, "volume")));
    }

    [Fact]
    public void A_file_can_be_locked_only_once_at_a_time()
    {
        using (Files.Lock("playing"))
            Assert.Null(Files.Lock("playing"));

        using var laterLock = Files.Lock("playing");
        Assert.NotNull(laterLock);
    }

    [Fact]
    public void The_error_log_stays_small_and_contains_no_login_data()
    {
        string session = Guid.NewGuid().ToString("N"), uuid = Guid.NewGuid().ToString();
        string stackTrace = new('x', ErrorLog.MaxLength / 5);

        for (int i = 1; i <= 10; i++)
            ErrorLog.Add($"{stackTrace} {session} {uuid} error {i}");

        string text = File.ReadAllText(Path.Combine(folder, ErrorLog.FileName));
        Assert.InRange(text.Length, 1, ErrorLog.MaxLength);
        Assert.Contains("error 10", text);
        Assert.DoesNotContain(session, text);
        Assert.DoesNotContain(uuid, text);
    }

    /// <summary>A lock file can't be opened if, for example, a crash left it on a disk that is now read-only.</summary>
    [Fact]
    public void Locking_a_file_that_cannot_be_opened_throws()
    {
        // A socket file can't be opened, not even by root.
        using var socket = new Socket(AddressFamily.Unix, SocketType.Stream, ProtocolType.Unspecified);
        socket.Bind(new UnixDomainSocketEndPoint(Path.Combine(folder, "playing")));

        Assert.ThrowsAny<IOException>(() => Files.Lock("playing"));
    }

    [Fact]
    public void Preferences_are_written_only_when_saved()
    {
        Prefs.Set("name", "ルナ");
        Prefs.Set("volume", 3);
        Prefs.Save();
        Prefs.Set("volume", 5);
        Assert.Equal(5, Prefs.GetInt("volume"));

        ReloadPreferences();

        Assert.Equal("ルナ", Prefs.GetString("name"));
        Assert.Equal(3, Prefs.GetInt("volume"));
    }

    [Fact]
    public void A_missing_preference_has_the_given_default_value() => Assert.Equal(7, Prefs.GetInt("none", 7));

    [Fact]
    public void Only_the_user_can_read_the_preferences()
    {
        // Windows has no such file modes.
        if (OperatingSystem.IsWindows())
            return;

        Prefs.Set("volume", 3);
        Prefs.Save();

        var mode = File.GetUnixFileMode(Assert.Single(Directory.GetFiles(folder)));
        Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, mode);
    }

    [Fact]
    public void A_corrupted_preferences_file_is_renamed()
    {
        Prefs.Set("volume", 3);
        Prefs.Save();
        string path = Assert.Single(Directory.GetFiles(folder));
        string truncatedJson = File.ReadAllText(path)[..^4];
        File.WriteAllText(path, truncatedJson);

        ReloadPreferences();

        Assert.False(Prefs.Has("volume"));
        Assert.Contains(Directory.GetFiles(folder), static file => file.EndsWith(".damaged"));
    }

    [Fact]
    public void An_incomplete_file_from_a_killed_game_is_removed()
    {
        // The game writes to this file first and renames it when it is complete.
        File.WriteAllText(Path.Combine(folder, "preferences.json.half"), "{\"vol");

        Prefs.Set("volume", 3);
        Prefs.Save();

        Assert.EndsWith("preferences.json", Assert.Single(Directory.GetFiles(folder)));
    }

    [Theory]
    [InlineData("../outside")]
    [InlineData("/outside")]
    public void Files_outside_the_data_folder_are_rejected(string name)
    {
        Assert.Null(Files.Read(name));
        Assert.Throws<ArgumentException>(() => Files.Write(name, [1]));
    }

    [Fact]
    public void A_response_arrives_at_the_start_of_the_next_frame()
    {
        using var echoServer = new TestWebServer(static request => (200, ReadText(request)));
        string? received = null;

        using var transfer = Http.Post(echoServer.Address, "こんにちは"u8.ToArray(), "text/plain");
        transfer.Then(completed => received = completed.Text);
        WaitForServer();
        Assert.False(transfer.Done);

        BeginFrame();
        Assert.True(transfer.Done);
        Assert.Null(transfer.Error);
        Assert.Equal("こんにちは", received);
    }

    [Fact]
    public void A_failed_request_reports_the_reason()
    {
        using var busyServer = new TestWebServer(static _ => (503, "later"));

        using var rejected = Http.Get(busyServer.Address);
        using var invalid = Http.Get("file:///etc/passwd");
        WaitForServer();
        BeginFrame();

        Assert.Equal("503 Service Unavailable", rejected.Error);
        Assert.Equal("Not an http or https address: file:///etc/passwd", invalid.Error);
    }

    [Fact]
    public void A_canceled_request_does_not_call_back()
    {
        using var server = new TestWebServer(static _ => (200, "ok"));
        bool hasCalledBack = false;

        var transfer = Http.Get(server.Address);
        transfer.Then(_ => hasCalledBack = true);
        transfer.Dispose();
        WaitForServer();
        BeginFrame();

        Assert.False(hasCalledBack);
    }

    [Fact]
    public void The_embedded_server_is_reached_without_the_proxy()
    {
        const string UnreachableProxy = "http://127.0.0.1:9";
        var previousProxy = HttpClient.DefaultProxy;
        HttpClient.DefaultProxy = new WebProxy(UnreachableProxy);
        try
        {
            using var server = new TestWebServer(static _ => (200, "here"));

            using var transfer = Http.Get(server.Address);
            WaitForServer();
            BeginFrame();

            Assert.Equal("here", transfer.Text);
        }
        finally
        {
            HttpClient.DefaultProxy = previousProxy;
        }
    }

    /// <summary>Reads the preferences from the disk again, as after a restart.</summary>
    void ReloadPreferences() => Files.UseFolder(folder);

    /// <summary>Waits until the server has responded to all requests. The game receives the responses in the next frame.</summary>
    static void WaitForServer() => Assert.True(Transfer.WaitForAll(TimeSpan.FromMinutes(1)), "The server didn't respond.");

    static void BeginFrame() => World.RunStepsBeforeDrawing();

    static string ReadText(HttpListenerRequest request) =>
        new StreamReader(request.InputStream, Encoding.UTF8).ReadToEnd();
}
