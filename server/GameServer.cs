using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.Extensions.DependencyInjection;
using vosk;

namespace Velmira.Server;

/// <summary>The game's own server. It runs inside the game's process, or for the tests inside theirs.</summary>
public sealed class GameServer : IDisposable
{
    const int LongestRequest = 256 * 1024;

    readonly WebApplication web;
    readonly PlayerStore store;

    GameServer(WebApplication web, PlayerStore store, string baseAddress)
    {
        this.web = web;
        this.store = store;
        BaseAddress = baseAddress;
    }

    /// <summary>Where this machine reaches the server, without a "/" at the end.</summary>
    public string BaseAddress { get; }

    public static GameServer Start(ServerSettings settings)
    {
        // The game waits for its server: what does not need the other is made at the same time.
        Task<PlayerStore> storing = Task.Run(() => OpenStore(settings.DataFolder));
        Task<MasterData> reading = Task.Run(() => new MasterData(
            Path.Combine(settings.ContentFolder, "Tables"), JapanTime.Of(settings.Clock.GetUtcNow()).Date));
        WebApplicationBuilder builder = WebApplication.CreateEmptyBuilder(new WebApplicationOptions());
        builder.WebHost.UseKestrelCore().ConfigureKestrel(kestrel => kestrel.Limits.MaxRequestBodySize = LongestRequest)
            .UseUrls($"http://{settings.Address}:{settings.Port}");
        builder.Services.AddRoutingCore();
        WebApplication web = builder.Build();

        var content = new ContentFiles(settings.ContentFolder);
        MasterData master = reading.GetAwaiter().GetResult();
        PlayerStore store = storing.GetAwaiter().GetResult();
        var desk = new Desk(master, content, store, settings);
        Documents.Map(web, content, master);
        web.MapPost("/{**path}", (RequestDelegate)(http => Answer(http, desk)));
        web.StartAsync().GetAwaiter().GetResult();

        int port = new Uri(web.Services.GetRequiredService<Microsoft.AspNetCore.Hosting.Server.IServer>().Features.Get<IServerAddressesFeature>()!.Addresses.First()).Port;
        return new GameServer(web, store, $"http://127.0.0.1:{port}");
    }

    static PlayerStore OpenStore(string folder)
    {
        Directory.CreateDirectory(folder);
        return new PlayerStore(Path.Combine(folder, "players.db"));
    }

    public void Dispose()
    {
        web.StopAsync().GetAwaiter().GetResult();
        ((IDisposable)web).Dispose();
        store.Dispose();
    }

    static async Task Answer(HttpContext http, Desk desk)
    {
        byte[] answer;
        using var body = new MemoryStream();
        await http.Request.Body.CopyToAsync(body);
        answer = desk.Answer((string)http.Request.RouteValues["path"]!, body.ToArray());
        http.Response.ContentType = "application/json";
        http.Response.ContentLength = answer.Length;
        await http.Response.Body.WriteAsync(answer);
    }
}
