using System.Net.Sockets;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Hosting;

namespace Velmira.Server;

/// <summary>The game's own server. It runs inside the game's process, or for the tests inside theirs.</summary>
public sealed class GameServer : IDisposable
{
    const int LongestRequest = 256 * 1024;

    /// <summary>
    /// Connections. Without a password all may be players; together with the server's own files they stay below 4096, the
    /// most that older systems let a program open: one more ends it.
    /// </summary>
    const int MostStrangers = 100, MostPlayers = 3000;

    /// <summary>Time for a request that is being answered when the game closes.</summary>
    static readonly TimeSpan LastAnswers = TimeSpan.FromSeconds(1);

    readonly WebApplication web;
    readonly PlayerStore store;
    readonly Desk desk;
    readonly RoomListServer? rooms;

    GameServer(WebApplication web, PlayerStore store, Desk desk, RoomListServer? rooms)
    {
        this.web = web;
        this.store = store;
        this.desk = desk;
        this.rooms = rooms;
        BaseAddress = web.Urls.First().TrimEnd('/');
    }

    /// <summary>Only this machine reaches it. There is no "/" at the end.</summary>
    public string BaseAddress { get; }

    public static GameServer Start(ServerSettings settings)
    {
        // The game waits for its server: what does not need the other is made at the same time.
        long now = settings.Clock.GetUtcNow().ToUnixTimeSeconds();
        PlayerStore store = OpenStore(settings.DataFolder, now, settings.Log);
        try
        {
            var calendar = new Calendar(Path.Combine(settings.ContentFolder, "Tables"), store.FirstDay(JapanTime.Day(now)));
            Task reading = Task.Run(() => calendar.At(now));
            var visitors = new Visitors(settings.Password == null ? MostPlayers : MostStrangers);
            WebApplication web = BuildWeb(settings, visitors);
            var content = new ContentFiles(settings.ContentFolder);
            reading.GetAwaiter().GetResult();
            var desk = new Desk(calendar, content, store, settings);
            Documents.Map(web, content, () => calendar.At(settings.Clock.GetUtcNow().ToUnixTimeSeconds()));
            web.MapGet("/actualtime.cgi", (RequestDelegate)(http => Documents.SendTime(http, settings.Clock.GetUtcNow())));
            web.MapPost("/{**path}", (RequestDelegate)(http => Answer(http, desk, settings)));
            web.StartAsync().GetAwaiter().GetResult();
            return new GameServer(web, store, desk, OpenRoomList(settings));
        }
        catch
        {
            store.Dispose();
            throw;
        }
    }

    /// <summary>The login of the player who came last; null when nobody ever played here.</summary>
    public (string Uuid, long AccountId)? LastPlayer() => desk.LastPlayer();

    public void Dispose()
    {
        rooms?.Dispose();
        // Another program may hold a connection on which nothing more comes.
        using (var patience = new CancellationTokenSource(LastAnswers))
            web.StopAsync(patience.Token).GetAwaiter().GetResult();
        ((IDisposable)web).Dispose();
        store.Dispose();
    }

    /// <summary>Without it a player alone misses nothing, so the game opens all the same.</summary>
    static RoomListServer? OpenRoomList(ServerSettings settings)
    {
        try
        {
            return settings.RoomList == null ? null : new RoomListServer(settings.RoomList);
        }
        catch (SocketException refused)
        {
            settings.Log($"No rooms are listed at {settings.RoomList}: {refused.Message}");
            return null;
        }
    }

    static WebApplication BuildWeb(ServerSettings settings, Visitors visitors)
    {
        WebApplicationBuilder builder = WebApplication.CreateEmptyBuilder(new WebApplicationOptions());
        builder.WebHost.UseKestrelCore().ConfigureKestrel(kestrel =>
        {
            kestrel.Limits.MaxRequestBodySize = LongestRequest;
            kestrel.ConfigureEndpointDefaults(end => end.Use(serve => visitor => visitors.Receive(visitor, serve)));
        }).UseUrls($"http://127.0.0.1:{settings.Port}");
        builder.Services.AddRoutingCore().AddSingleton<IHostLifetime, GuestLifetime>();
        WebApplication web = builder.Build();
        web.Use((http, next) =>
        {
            if (IsGame(http, settings))
                visitors.Trust(http.Connection.Id);
            return next(http);
        });
        // A web page can point a name of its own at this machine, but not one of these.
        web.Use((http, next) => http.Request.Host.Host is "127.0.0.1" or "localhost" or "[::1]" ? next(http) : Refuse(http));
        return web;
    }

    static bool IsGame(HttpContext http, ServerSettings settings) =>
        settings.Password != null && http.Request.Headers.Authorization == "Bearer " + settings.Password;

    static Task Refuse(HttpContext http)
    {
        http.Response.StatusCode = StatusCodes.Status421MisdirectedRequest;
        return Task.CompletedTask;
    }

    /// <summary>The uuid of a player is a login: only this user may read the file.</summary>
    static PlayerStore OpenStore(string folder, long now, Action<string> log)
    {
        if (OperatingSystem.IsWindows())
            Directory.CreateDirectory(folder);
        else
            Directory.CreateDirectory(folder, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
        return PlayerStore.Open(Path.Combine(folder, "players.db"), now, log);
    }

    static async Task Answer(HttpContext http, Desk desk, ServerSettings settings)
    {
        if (settings.Password != null && !IsGame(http, settings))
        {
            http.Response.StatusCode = StatusCodes.Status401Unauthorized;
            return;
        }
        // A web page in the player's browser may send forms to this address, but never this type unasked.
        if (!http.Request.HasJsonContentType())
        {
            http.Response.StatusCode = StatusCodes.Status415UnsupportedMediaType;
            return;
        }
        using var body = new MemoryStream();
        await http.Request.Body.CopyToAsync(body);
        byte[] answer = desk.Answer(http.Request.Path.Value!.TrimStart('/'), body.ToArray());
        http.Response.ContentType = "application/json";
        http.Response.ContentLength = answer.Length;
        await http.Response.Body.WriteAsync(answer);
    }
}
