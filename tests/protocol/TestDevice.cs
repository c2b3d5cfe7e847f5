namespace Velmira.Tests.Protocol;

/// <summary>
/// Runs the game without a window. It always starts at noon on April 1, 2026, in Japan. The player's files survive
/// restarts and are deleted at the end of the test.
/// </summary>
sealed class TestDevice : IDisposable
{
    readonly string previousHost = Settings.Host;
    readonly string folder = Directory.CreateTempSubdirectory("velmira-protocol-").FullName;

    public TestDevice() => Start();

    public TestHost Host { get; private set; }

    /// <summary>Name of the save folder. Change it before a restart to simulate another device.</summary>
    public string Name { get; set; } = "first";

    public string PreferenceFile => Path.Combine(folder, Name, "preferences.json");

    /// <summary>Restarts the game. Everything that wasn't saved is lost.</summary>
    public void Restart()
    {
        Host.Dispose();
        Start();
    }

    /// <summary>Starts a fake server and marks the player as logged in.</summary>
    /// <param name="getResponse">Returns the response for a request path.</param>
    public static TestWebServer LogIn(Func<string, string> getResponse)
    {
        var server = new TestWebServer(request => (200, getResponse(request.Url!.AbsolutePath)));
        Settings.Host = server.Address;
        Logined.Instance.IsLogined = true;
        return server;
    }

    /// <summary>Sends a request and returns its only response.</summary>
    public (T Response, int Code) Call<T>(Action<net.onComplete<T>> call)
    {
        var responses = new List<(T, int)>();
        call((response, code) => responses.Add((response, code)));
        Host.RunUntil(() => responses.Count > 0);
        // Wait for a possible second response, which would be an error.
        Host.RunFrames(3);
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
        Files.UseFolder(Path.Combine(folder, Name));
        Platform.Device.IsOnline = true;
    }
}
