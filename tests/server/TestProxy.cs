using System.Net;
using System.Text;

namespace Velmira.Tests;

/// <summary>A proxy between the game and its server that can lose or change responses.</summary>
sealed class TestProxy : IDisposable
{
    readonly TestServer gameServer;
    readonly TestWebServer webServer;
    readonly HttpClient client = new();

    public TestProxy(TestServer server)
    {
        this.gameServer = server;
        webServer = new TestWebServer(HandleRequest);
    }

    public string Address => webServer.Address;

    public NetworkFault? Fault { get; set; }

    /// <summary>The paths of all requests, in order.</summary>
    public List<string> RequestedPaths { get; } = [];

    /// <summary>The paths and bodies of all requests, in order.</summary>
    public List<(string Path, string Body)> Requests { get; } = [];

    public void Dispose()
    {
        webServer.Dispose();
        client.Dispose();
    }

    (int, byte[]) HandleRequest(HttpListenerRequest request)
    {
        string path = request.Url!.AbsolutePath.Trim('/');
        using var sent = new MemoryStream();
        request.InputStream.CopyTo(sent);
        lock (RequestedPaths)
            RequestedPaths.Add(path);
        lock (Requests)
            Requests.Add((path, Encoding.UTF8.GetString(sent.ToArray())));
        var trouble = path.EndsWith(Fault?.Path ?? "-") ? Fault : null;
        if (trouble is { ReachesServer: false, ModifyResponse: null })
            return GetReplacement(trouble);

        using var message = new HttpRequestMessage(new(request.HttpMethod), gameServer.Address + request.RawUrl);
        if (request.HasEntityBody)
            message.Content = new ByteArrayContent(sent.ToArray()) { Headers = { ContentType = new(request.ContentType!) } };
        message.Headers.Host = request.UserHostName;
        using var answer = client.Send(message);
        byte[] body = answer.Content.ReadAsByteArrayAsync().GetAwaiter().GetResult();
        if (trouble is { ModifyResponse: { } change })
            return (200, Encoding.UTF8.GetBytes(change(Encoding.UTF8.GetString(body))));
        return trouble == null ? ((int)answer.StatusCode, body) : GetReplacement(trouble);
    }

    static (int, byte[]) GetReplacement(NetworkFault fault) => fault.Response == null ? (0, []) : (200, Encoding.UTF8.GetBytes(fault.Response));
}
