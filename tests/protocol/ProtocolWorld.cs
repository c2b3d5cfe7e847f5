namespace Velmira.Tests.Protocol;

/// <summary>The game without a window, and a player's folder that outlives a restart.</summary>
sealed class ProtocolWorld : IDisposable
{
    readonly string earlierHost = Settings.Host;
    readonly string folder = Directory.CreateTempSubdirectory("velmira-protocol-").FullName;

    public ProtocolWorld() => Start();

    public TestHost Host { get; private set; }

    /// <summary>Another name is another device of the player, from the next restart on.</summary>
    public string Device { get; set; } = "first";

    public string PreferenceFile => Path.Combine(folder, Device, "preferences.json");

    /// <summary>The player starts the game again; what did not reach the disk is gone.</summary>
    public void Restart()
    {
        Host.Dispose();
        Start();
    }

    /// <summary>A server on which the player is logged in.</summary>
    /// <param name="answer">What it answers, by the path that is asked for.</param>
    public static TestWebServer LogIn(Func<string, string> answer)
    {
        var server = new TestWebServer(request => (200, answer(request.Url!.AbsolutePath)));
        Settings.Host = server.Address;
        Logined.Instance.IsLogined = true;
        return server;
    }

    /// <summary>The one answer to a call.</summary>
    public (T Response, int Code) Call<T>(Action<net.onComplete<T>> call)
    {
        var answers = new List<(T, int)>();
        call((response, code) => answers.Add((response, code)));
        Host.Until(() => answers.Count > 0);
        Host.Frames(3);
        return Assert.Single(answers);
    }

    public void Dispose()
    {
        Host.Dispose();
        Settings.Host = earlierHost;
        Directory.Delete(folder, recursive: true);
    }

    void Start()
    {
        Host = new TestHost { UtcNow = new(2026, 4, 1, 3, 0, 0, DateTimeKind.Utc) };
        Files.Use(Path.Combine(folder, Device));
        Platform.Device.Online = true;
    }
}
