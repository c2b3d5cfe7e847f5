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
    public void A_new_user_has_a_data_folder_before_any_program_made_one()
    {
        string? home = Environment.GetEnvironmentVariable("HOME");
        Environment.SetEnvironmentVariable("HOME", folder);
        try
        {
            Assert.True(Path.IsPathFullyQualified(Files.DefaultFolder()));
        }
        finally
        {
            Environment.SetEnvironmentVariable("HOME", home);
        }
    }

    [Fact]
    public void A_folder_may_be_named_with_a_separator_at_its_end()
    {
        Files.Use(folder + Path.DirectorySeparatorChar);
        Files.Write("volume", [3]);
        Assert.Equal([3], File.ReadAllBytes(Path.Combine(folder, "volume")));
    }

    [Fact]
    public void A_name_is_held_by_one_program_at_a_time()
    {
        using (Files.Lock("playing"))
            Assert.Null(Files.Lock("playing"));
        using var again = Files.Lock("playing");
        Assert.NotNull(again);
    }

    /// <summary>This happens if a killed program left the file behind and the disk has been read-only since.</summary>
    [Fact]
    public void A_name_that_nobody_holds_and_nobody_can_hold_is_no_second_program()
    {
        using var obstacle = new Socket(AddressFamily.Unix, SocketType.Stream, ProtocolType.Unspecified);
        obstacle.Bind(new UnixDomainSocketEndPoint(Path.Combine(folder, "playing")));
        Assert.ThrowsAny<IOException>(() => Files.Lock("playing"));
    }

    [Fact]
    public void Preferences_reach_the_disk_only_when_saved_and_only_the_user_reads_them()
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
    public void A_damaged_preference_file_is_set_aside()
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
    public void Half_a_file_that_an_ended_game_left_does_not_stay()
    {
        File.WriteAllText(Path.Combine(folder, "preferences.json.half"), "{\"vol");
        Prefs.Set("volume", 3);
        Prefs.Save();
        Assert.EndsWith("preferences.json", Assert.Single(Directory.GetFiles(folder)));
    }

    [Theory]
    [InlineData("../outside")]
    [InlineData("/outside")]
    public void Files_stay_in_the_data_folder(string name)
    {
        Assert.Null(Files.Read(name));
        Assert.Throws<ArgumentException>(() => Files.Write(name, [1]));
    }

    [Fact]
    public void A_transfer_is_done_at_the_beginning_of_a_frame_with_its_status()
    {
        using var server = new SmallServer(request => request.Url!.AbsolutePath == "/echo" ? (200, Body(request)) : (503, "later"));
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
    public void The_games_own_server_is_reached_past_a_proxy()
    {
        var before = HttpClient.DefaultProxy;
        HttpClient.DefaultProxy = new WebProxy("http://127.0.0.1:9");
        try
        {
            using var server = new SmallServer(_ => (200, "here"));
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
