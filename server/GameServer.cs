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

    readonly WebApplication web;
    readonly PlayerStore store;

    GameServer(WebApplication web, PlayerStore store)
    {
        this.web = web;
        this.store = store;
        BaseAddress = web.Urls.First().TrimEnd('/');
    }

    /// <summary>Only this machine reaches it. There is no "/" at the end.</summary>
    public string BaseAddress { get; }

    public static GameServer Start(ServerSettings settings)
    {
        // The game waits for its server: what does not need the other is made at the same time.
        Task<PlayerStore> storing = Task.Run(() => OpenStore(settings.DataFolder));
        Task<MasterData> reading = Task.Run(() => new MasterData(
            Path.Combine(settings.ContentFolder, "Tables"), JapanTime.Of(settings.Clock.GetUtcNow()).Date));
        WebApplication web = BuildWeb(settings);

        var content = new ContentFiles(settings.ContentFolder);
        PlayerStore store = storing.GetAwaiter().GetResult();
        try
        {
            MasterData master = reading.GetAwaiter().GetResult();
            var desk = new Desk(master, content, store, settings);
            Documents.Map(web, content, master);
            web.MapPost("/{**path}", (RequestDelegate)(http => Answer(http, desk)));
            web.StartAsync().GetAwaiter().GetResult();
            return new GameServer(web, store);
        }
        catch
        {
            store.Dispose();
            throw;
        }
    }

    public void Dispose()
    {
        web.StopAsync().GetAwaiter().GetResult();
        ((IDisposable)web).Dispose();
        store.Dispose();
    }

    static WebApplication BuildWeb(ServerSettings settings)
    {
        WebApplicationBuilder builder = WebApplication.CreateEmptyBuilder(new WebApplicationOptions());
        builder.WebHost.UseKestrelCore().ConfigureKestrel(kestrel => kestrel.Limits.MaxRequestBodySize = LongestRequest)
            .UseUrls($"http://127.0.0.1:{settings.Port}");
        builder.Services.AddRoutingCore().AddSingleton<IHostLifetime, GuestLifetime>();
        return builder.Build();
    }

    /// <summary>The uuid of a player is a login: only this user may read the file.</summary>
    static PlayerStore OpenStore(string folder)
    {
        if (OperatingSystem.IsWindows())
            Directory.CreateDirectory(folder);
        else
            Directory.CreateDirectory(folder, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
        return new PlayerStore(Path.Combine(folder, "players.db"));
    }

    static async Task Answer(HttpContext http, Desk desk)
    {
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
