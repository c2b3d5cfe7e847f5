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

    [Fact]
    public void The_default_data_folder_is_absolute_for_a_new_user()
    {
        string? home = Environment.GetEnvironmentVariable("HOME");
        Environment.SetEnvironmentVariable("HOME", folder);
        try
        {
            Assert.True(Path.IsPathFullyQualified(Files.GetDataFolder()));
        }
        finally
        {
            Environment.SetEnvironmentVariable("HOME", home);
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
        using var secondLock = Files.Lock("playing");
        Assert.NotNull(secondLock);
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
    public void Preferences_are_written_only_when_saved_and_only_the_user_can_read_them()
    {
        Prefs.Set("name", "ルナ");
        Prefs.Set("volume", 3);
        Prefs.Save();
        Prefs.Set("volume", 5);
        Assert.Equal(5, Prefs.GetInt("volume"));

        // Load the preferences again.
        Files.UseFolder(folder);
        Assert.Equal("ルナ", Prefs.GetString("name"));
        Assert.Equal(3, Prefs.GetInt("volume"));
        Assert.Equal(7, Prefs.GetInt("none", 7));
        if (!OperatingSystem.IsWindows())
        {
            var mode = File.GetUnixFileMode(Assert.Single(Directory.GetFiles(folder)));
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, mode);
        }
    }

    [Fact]
    public void A_corrupted_preferences_file_is_renamed()
    {
        Prefs.Set("volume", 3);
        Prefs.Save();
        string file = Directory.GetFiles(folder).Single();
        File.WriteAllText(file, File.ReadAllText(file)[..^4]);
        Files.UseFolder(folder);
        Assert.False(Prefs.Has("volume"));
        Assert.Contains(Directory.GetFiles(folder), static f => f.EndsWith(".damaged"));
    }

    [Fact]
    public void An_incomplete_file_from_a_killed_game_is_removed()
    {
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
    public void A_transfer_completes_at_the_start_of_a_frame()
    {
        using var server = new TestWebServer(request => request.Url!.AbsolutePath == "/echo" ? (200, ReadText(request)) : (503, "later"));
        var responses = new List<string?>();
        using var successful = Http.Post(server.Address + "echo", "こんにちは"u8.ToArray(), "text/plain");
        successful.Then(transfer => responses.Add(transfer.Text));
        using var failed = Http.Get(server.Address + "none");
        using var invalid = Http.Get("file:///etc/passwd");
        var canceled = Http.Get(server.Address + "echo");
        canceled.Then(_ => responses.Add("canceled"));
        canceled.Dispose();

        Assert.True(Transfer.WaitForAll(TimeSpan.FromMinutes(1)));
        Assert.False(successful.Done);
        World.RunStepsBeforeDrawing();
        Assert.Equal(["こんにちは"], responses);
        Assert.Null(successful.Error);
        Assert.Equal("503 Service Unavailable", failed.Error);
        Assert.True(char.IsLetter(invalid.Error[0]));
    }

    [Fact]
    public void The_embedded_server_is_reached_without_the_proxy()
    {
        var previousProxy = HttpClient.DefaultProxy;
        HttpClient.DefaultProxy = new WebProxy("http://127.0.0.1:9");
        try
        {
            using var server = new TestWebServer(_ => (200, "here"));
            using var transfer = Http.Get(server.Address);
            Assert.True(Transfer.WaitForAll(TimeSpan.FromMinutes(1)));
            World.RunStepsBeforeDrawing();
            Assert.Equal("here", transfer.Text);
        }
        finally
        {
            HttpClient.DefaultProxy = previousProxy;
        }
    }

    static string ReadText(HttpListenerRequest request) =>
        new StreamReader(request.InputStream, Encoding.UTF8).ReadToEnd();
}
