namespace Velmira.Tests.Protocol;

/// <summary>The game without a window, and a player's folder that outlives a restart.</summary>
sealed class TestDevice : IDisposable
{
    readonly string previousHost = Settings.Host;
    readonly string folder = Directory.CreateTempSubdirectory("velmira-protocol-").FullName;

    public TestDevice() => Start();

    public TestHost Host { get; private set; }

    /// <summary>Another name is another device of the player, from the next restart on.</summary>
    public string Name { get; set; } = "first";

    public string PreferenceFile => Path.Combine(folder, Name, "preferences.json");

    /// <summary>The player starts the game again; what did not reach the disk is gone.</summary>
    public void Restart()
    {
        Host.Dispose();
        Start();
    }

    /// <summary>A server on which the player is logged in.</summary>
    /// <param name="getResponse">What it answers, by the path that is asked for.</param>
    public static TestWebServer LogIn(Func<string, string> getResponse)
    {
        var server = new TestWebServer(request => (200, getResponse(request.Url!.AbsolutePath)));
        Settings.Host = server.Address;
        Logined.Instance.IsLogined = true;
        return server;
    }

    /// <summary>The one answer to a call.</summary>
    public (T Response, int Code) Call<T>(Action<net.onComplete<T>> call)
    {
        var responses = new List<(T, int)>();
        call((response, code) => responses.Add((response, code)));
        Host.Until(() => responses.Count > 0);
        Host.Frames(3);
        return Assert.Single(responses);
    }

    public void Dispose()
    {
        Host.Dispose();
        Settings.Host = previousHost;
        Directory.Delete(folder, recursive: true);
    }

    void Start()
    {
        Host = new TestHost { UtcNow = new(2026, 4, 1, 3, 0, 0, DateTimeKind.Utc) };
        Files.Use(Path.Combine(folder, Name));
        Platform.Device.IsOnline = true;
    }
}
