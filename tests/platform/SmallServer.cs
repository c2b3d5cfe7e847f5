using System.Net;
using System.Text;

namespace Velmira.Tests;

/// <summary>A web server for tests. The status 0 cuts the connection within the answer.</summary>
internal sealed class SmallServer : IDisposable
{
    private readonly HttpListener listener = new();

    public SmallServer(Func<HttpListenerRequest, (int Status, string Body)> answer)
        : this(request => answer(request) is var (status, body) ? (status, Encoding.UTF8.GetBytes(body)) : default)
    {
    }

    public SmallServer(Func<HttpListenerRequest, (int Status, byte[] Body)> answer)
    {
        Address = $"http://127.0.0.1:{FreePort()}/";
        listener.Prefixes.Add(Address);
        listener.Start();
        _ = Serve(answer);
    }

    public string Address { get; }

    public void Dispose() => listener.Close();

    private async Task Serve(Func<HttpListenerRequest, (int Status, byte[] Body)> answer)
    {
        while (listener.IsListening)
        {
            HttpListenerContext context;
            try
            {
                context = await listener.GetContextAsync();
            }
            catch (Exception e) when (e is HttpListenerException or ObjectDisposedException)
            {
                return;
            }
            var (status, body) = answer(context.Request);
            if (status == 0)
            {
                context.Response.ContentLength64 = 2;
                context.Response.OutputStream.WriteByte((byte)'{');
                context.Response.Abort();
                continue;
            }
            context.Response.StatusCode = status;
            context.Response.Close(body, willBlock: false);
        }
    }

    private static int FreePort()
    {
        var probe = new System.Net.Sockets.TcpListener(IPAddress.Loopback, 0);
        probe.Start();
        int port = ((IPEndPoint)probe.LocalEndpoint).Port;
        probe.Stop();
        return port;
    }
}
