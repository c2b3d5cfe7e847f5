using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Velmira.Tests;

public sealed class DataTests : IDisposable
{
    readonly string before = Files.Folder;
    readonly string folder = Directory.CreateTempSubdirectory("velmira-data").FullName;

    public DataTests() => Files.Use(folder);

    public void Dispose()
    {
        Files.Use(before);
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void The_default_data_folder_is_absolute_for_a_new_user()
    {
        string? home = Environment.GetEnvironmentVariable("HOME");
        Environment.SetEnvironmentVariable("HOME", folder);
        try
        {
            Assert.True(Path.IsPathFullyQualified(Files.GetDefaultFolder()));
        }
        finally
        {
            Environment.SetEnvironmentVariable("HOME", home);
        }
    }

    [Fact]
    public void The_path_of_the_data_folder_can_end_with_a_separator()
    {
        Files.Use(folder + Path.DirectorySeparatorChar);
        Files.Write("volume", [3]);
        Assert.Equal([3], File.ReadAllBytes(Path.Combine(folder, "volume")));
    }

    [Fact]
    public void A_lock_can_be_held_only_once_at_a_time()
    {
        using (Files.Lock("playing"))
            Assert.Null(Files.Lock("playing"));
        using var again = Files.Lock("playing");
        Assert.NotNull(again);
    }

    /// <summary>This occurs if a killed program left the lock file behind and the disk has since become read-only.</summary>
    [Fact]
    public void A_lock_file_that_cannot_be_opened_throws()
    {
        using var obstacle = new Socket(AddressFamily.Unix, SocketType.Stream, ProtocolType.Unspecified);
        obstacle.Bind(new UnixDomainSocketEndPoint(Path.Combine(folder, "playing")));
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
        Files.Use(folder);
        Assert.Equal(("ルナ", 3, 7), (Prefs.GetString("name"), Prefs.GetInt("volume"), Prefs.GetInt("none", 7)));
        if (!OperatingSystem.IsWindows())
        {
            var mode = File.GetUnixFileMode(Assert.Single(Directory.GetFiles(folder)));
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, mode);
        }
    }

    [Fact]
    public void A_damaged_preferences_file_is_renamed()
    {
        Prefs.Set("volume", 3);
        Prefs.Save();
        string file = Directory.GetFiles(folder).Single();
        File.WriteAllText(file, File.ReadAllText(file)[..^4]);
        Files.Use(folder);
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
        using var server = new TestWebServer(request => request.Url!.AbsolutePath == "/echo" ? (200, Body(request)) : (503, "later"));
        var order = new List<string?>();
        using var good = Http.Post(server.Address + "echo", "こんにちは"u8.ToArray(), "text/plain");
        good.Then(t => order.Add(t.Text));
        using var bad = Http.Get(server.Address + "none");
        using var wrong = Http.Get("file:///etc/passwd");
        var dropped = Http.Get(server.Address + "echo");
        dropped.Then(_ => order.Add("dropped"));
        dropped.Dispose();
        Assert.True(Transfer.WaitForAll(TimeSpan.FromMinutes(1)));
        Assert.False(good.Done);
        World.RunFrame();
        Assert.Equal(["こんにちは"], order);
        Assert.Null(good.Error);
        Assert.Equal("503 Service Unavailable", bad.Error);
        Assert.True(char.IsLetter(wrong.Error[0]));
    }

    [Fact]
    public void The_embedded_server_is_reached_without_the_proxy()
    {
        var before = HttpClient.DefaultProxy;
        HttpClient.DefaultProxy = new WebProxy("http://127.0.0.1:9");
        try
        {
            using var server = new TestWebServer(_ => (200, "here"));
            using var answer = Http.Get(server.Address);
            Assert.True(Transfer.WaitForAll(TimeSpan.FromMinutes(1)));
            World.RunFrame();
            Assert.Equal("here", answer.Text);
        }
        finally
        {
            HttpClient.DefaultProxy = before;
        }
    }

    static string Body(HttpListenerRequest request) =>
        new StreamReader(request.InputStream, Encoding.UTF8).ReadToEnd();
}
