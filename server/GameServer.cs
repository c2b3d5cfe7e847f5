using System.Net.Sockets;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Hosting;

namespace Velmira.Server;

/// <summary>The game's server. Usually, it runs in the same process as the game.</summary>
public sealed class GameServer : IDisposable
{
    const int MaxRequestSize = 256 * 1024;

    /// <summary>Maximum number of connections that haven't sent the password.</summary>
    const int MaxUntrustedConnections = 100;

    /// <summary>
    /// Maximum number of connections if the server has no password. Older systems allow a process only 4096 open files,
    /// including connections, so leave some for the actual files.
    /// </summary>
    const int MaxConnectionsWithoutPassword = 3000;

    /// <summary>How long to wait for pending requests when the server stops.</summary>
    static readonly TimeSpan ShutdownTimeout = TimeSpan.FromSeconds(1);

    readonly WebApplication web;
    readonly PlayerStore store;
    readonly RequestHandler requestHandler;
    readonly RoomListServer? rooms;

    GameServer(WebApplication web, PlayerStore store, RequestHandler requestHandler, RoomListServer? rooms)
    {
        this.web = web;
        this.store = store;
        this.requestHandler = requestHandler;
        this.rooms = rooms;
        BaseAddress = web.Urls.First().TrimEnd('/');
    }

    /// <summary>URL of the server, without a trailing slash. Other machines can't connect to it.</summary>
    public string BaseAddress { get; }

    public static GameServer Start(ServerSettings settings)
    {
        // The game waits for the server to start, so load the tables in parallel.
        long now = settings.Clock.GetUtcNow().ToUnixTimeSeconds();
        PlayerStore store = OpenStore(settings.DataFolder, now, settings.Log);
        try
        {
            var calendar = new Calendar(Path.Combine(settings.ContentFolder, "Tables"), store.GetOrSetFirstDay(JapanTime.GetDayNumber(now)));
            Task loadingTables = Task.Run(() => calendar.GetTables(now));

            var connections = new ConnectionLimiter(settings.Password == null ? MaxConnectionsWithoutPassword : MaxUntrustedConnections);
            WebApplication web = BuildWebApplication(settings, connections);
            var content = new ContentFiles(settings.ContentFolder);

            loadingTables.GetAwaiter().GetResult();
            var requestHandler = new RequestHandler(calendar, content, store, settings);
            MapEndpoints(web, calendar, content, requestHandler, settings);

            web.StartAsync().GetAwaiter().GetResult();
            return new GameServer(web, store, requestHandler, StartRoomList(settings));
        }
        catch
        {
            store.Dispose();
            throw;
        }
    }

    /// <summary>
    /// Returns the login data of the player who logged in most recently, or null if there are no players yet.
    /// </summary>
    public (string Uuid, long AccountId)? GetLastPlayer() => requestHandler.GetLastPlayer();

    public void Dispose()
    {
        rooms?.Dispose();
        // Another program may keep an idle connection open, so don't wait forever.
        using (var timeout = new CancellationTokenSource(ShutdownTimeout))
            web.StopAsync(timeout.Token).GetAwaiter().GetResult();
        ((IDisposable)web).Dispose();
        store.Dispose();
    }

    static void MapEndpoints(WebApplication web, Calendar calendar, ContentFiles content, RequestHandler requestHandler, ServerSettings settings)
    {
        Documents.Map(web, content, () => calendar.GetTables(settings.Clock.GetUtcNow().ToUnixTimeSeconds()));
        web.MapGet("/actualtime.cgi", (RequestDelegate)(http => Documents.SendTime(http, settings.Clock.GetUtcNow())));
        web.MapPost("/{**path}", (RequestDelegate)(http => HandleRequest(http, requestHandler, settings)));
    }

    /// <summary>
    /// Starts the multiplayer room list if the settings contain its address. Only logs errors, because everything else
    /// works without the list.
    /// </summary>
    static RoomListServer? StartRoomList(ServerSettings settings)
    {
        if (settings.RoomList == null)
            return null;

        try
        {
            return new RoomListServer(settings.RoomList);
        }
        catch (SocketException error)
        {
            settings.Log($"Could not start the room list at {settings.RoomList}: {error.Message}");
            return null;
        }
    }

    static WebApplication BuildWebApplication(ServerSettings settings, ConnectionLimiter connections)
    {
        WebApplicationBuilder builder = WebApplication.CreateEmptyBuilder(new WebApplicationOptions());
        builder.WebHost.UseKestrelCore().ConfigureKestrel(kestrel =>
        {
            kestrel.Limits.MaxRequestBodySize = MaxRequestSize;
            kestrel.ConfigureEndpointDefaults(endpoint => endpoint.Use(next => connection => connections.Handle(connection, next)));
        }).UseUrls($"http://127.0.0.1:{settings.Port}");
        builder.Services.AddRoutingCore().AddSingleton<IHostLifetime, EmbeddedHostLifetime>();

        WebApplication web = builder.Build();
        web.Use((http, next) =>
        {
            if (IsPasswordCorrect(http, settings))
                connections.Trust(http.Connection.Id);
            return next(http);
        });

        // Reject other host names to prevent DNS rebinding attacks, in which a website makes its own domain point to
        // this machine to send requests.
        web.Use((http, next) =>
        {
            bool isLocalHost = http.Request.Host.Host is "127.0.0.1" or "localhost" or "[::1]";
            return isLocalHost ? next(http) : RejectHost(http);
        });

        return web;
    }

    static bool IsPasswordCorrect(HttpContext http, ServerSettings settings) =>
        settings.Password != null && http.Request.Headers.Authorization == "Bearer " + settings.Password;

    static Task RejectHost(HttpContext http)
    {
        http.Response.StatusCode = StatusCodes.Status421MisdirectedRequest;
        return Task.CompletedTask;
    }

    /// <summary>
    /// Opens the player database. It contains the uuids that players log in with, so other users must not be able to
    /// read it.
    /// </summary>
    static PlayerStore OpenStore(string folder, long now, Action<string> log)
    {
        if (OperatingSystem.IsWindows())
            Directory.CreateDirectory(folder);
        else
            Directory.CreateDirectory(folder, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
        return PlayerStore.Open(Path.Combine(folder, "players.db"), now, log);
    }

    static async Task HandleRequest(HttpContext http, RequestHandler requestHandler, ServerSettings settings)
    {
        if (settings.Password != null && !IsPasswordCorrect(http, settings))
        {
            http.Response.StatusCode = StatusCodes.Status401Unauthorized;
            return;
        }

        // Only accept JSON. A website could make the browser send a form to this address, but not JSON.
        if (!http.Request.HasJsonContentType())
        {
            http.Response.StatusCode = StatusCodes.Status415UnsupportedMediaType;
            return;
        }

        using var body = new MemoryStream();
        await http.Request.Body.CopyToAsync(body);
        byte[] response = requestHandler.Handle(http.Request.Path.Value!.TrimStart('/'), body.ToArray());

        http.Response.ContentType = "application/json";
        http.Response.ContentLength = response.Length;
        await http.Response.Body.WriteAsync(response);
    }
}
