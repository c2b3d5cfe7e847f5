using System.Net;
using System.Text;

namespace Velmira.Tests;

/// <summary>A proxy between the game and its server that can lose or change responses.</summary>
sealed class Wire : IDisposable
{
    readonly TestServer server;
    readonly TestWebServer way;
    readonly HttpClient client = new();

    public Wire(TestServer server)
    {
        this.server = server;
        way = new TestWebServer(Pass);
    }

    public string Address => way.Address;

    public NetworkFault? Fault { get; set; }

    /// <summary>The paths of all requests, in order.</summary>
    public List<string> RequestedPaths { get; } = [];

    /// <summary>The paths and bodies of all requests, in order.</summary>
    public List<(string Path, string Body)> Sent { get; } = [];

    public void Dispose()
    {
        way.Dispose();
        client.Dispose();
    }

    (int, byte[]) Pass(HttpListenerRequest request)
    {
        string path = request.Url!.AbsolutePath.Trim('/');
        using var sent = new MemoryStream();
        request.InputStream.CopyTo(sent);
        lock (RequestedPaths)
            RequestedPaths.Add(path);
        lock (Sent)
            Sent.Add((path, Encoding.UTF8.GetString(sent.ToArray())));
        var trouble = path.EndsWith(Fault?.Path ?? "-") ? Fault : null;
        if (trouble is { Arrives: false, Change: null })
            return GetReplacement(trouble);

        using var message = new HttpRequestMessage(new(request.HttpMethod), server.Address + request.RawUrl);
        if (request.HasEntityBody)
            message.Content = new ByteArrayContent(sent.ToArray()) { Headers = { ContentType = new(request.ContentType!) } };
        message.Headers.Host = request.UserHostName;
        using var answer = client.Send(message);
        byte[] body = answer.Content.ReadAsByteArrayAsync().GetAwaiter().GetResult();
        if (trouble is { Change: { } change })
            return (200, Encoding.UTF8.GetBytes(change(Encoding.UTF8.GetString(body))));
        return trouble == null ? ((int)answer.StatusCode, body) : GetReplacement(trouble);
    }

    static (int, byte[]) GetReplacement(NetworkFault fault) => fault.Answer == null ? (0, []) : (200, Encoding.UTF8.GetBytes(fault.Answer));
}
