using System.Net;
using System.Text;

namespace Velmira.Tests;

/// <summary>A proxy between the game and its server. It can drop or change responses.</summary>
sealed class TestProxy : IDisposable
{
    readonly TestServer gameServer;
    readonly TestWebServer webServer;
    readonly HttpClient client = new();

    public TestProxy(TestServer gameServer)
    {
        this.gameServer = gameServer;
        webServer = new TestWebServer(HandleRequest);
    }

    public string Address => webServer.Address;

    public NetworkFault? Fault { get; set; }

    public List<string> RequestedPaths { get; } = [];

    public List<(string Path, string Body)> Requests { get; } = [];

    public void Dispose()
    {
        webServer.Dispose();
        client.Dispose();
    }

    (int Status, byte[] Body) HandleRequest(HttpListenerRequest request)
    {
        string path = request.Url!.AbsolutePath.Trim('/');
        byte[] requestBody = TestWebServer.ReadBody(request);
        lock (RequestedPaths)
            RequestedPaths.Add(path);
        lock (Requests)
            Requests.Add((path, Encoding.UTF8.GetString(requestBody)));

        NetworkFault? fault = Fault;
        if (fault == null || !path.EndsWith(fault.Path))
            return Forward(request, requestBody);
        if (fault.ModifyResponse != null)
        {
            string response = Encoding.UTF8.GetString(Forward(request, requestBody).Body);
            return (200, Encoding.UTF8.GetBytes(fault.ModifyResponse(response)));
        }

        if (fault.ReachesServer)
            Forward(request, requestBody);
        if (fault.Response == null)
            return (TestWebServer.ConnectionAborted, []);
        return (200, Encoding.UTF8.GetBytes(fault.Response));
    }

    /// <summary>Sends a request to the server and returns its response.</summary>
    (int Status, byte[] Body) Forward(HttpListenerRequest request, byte[] requestBody)
    {
        using var message = new HttpRequestMessage(new(request.HttpMethod), gameServer.Address + request.RawUrl);
        if (request.HasEntityBody)
            message.Content = new ByteArrayContent(requestBody) { Headers = { ContentType = new(request.ContentType!) } };
        message.Headers.Host = request.UserHostName;
        using HttpResponseMessage response = client.Send(message);
        return ((int)response.StatusCode, response.Content.ReadAsByteArrayAsync().GetAwaiter().GetResult());
    }
}
