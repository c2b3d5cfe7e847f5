using System.Net;
using System.Text;

namespace Velmira.Tests;

sealed class TestWebServer : IDisposable
{
    /// <summary>Status returned by a handler to close the connection after only part of the response.</summary>
    public const int ConnectionAborted = 0;

    readonly HttpListener listener;

    public TestWebServer(Func<HttpListenerRequest, (int Status, string Body)> handler)
        : this(request => EncodeBody(handler(request)))
    {
    }

    public TestWebServer(Func<HttpListenerRequest, (int Status, byte[] Body)> handler)
    {
        (listener, Address) = StartListening();
        _ = Serve(handler);
    }

    public string Address { get; }

    public void Dispose() => listener.Close();

    static (int Status, byte[] Body) EncodeBody((int Status, string Body) response) =>
        (response.Status, Encoding.UTF8.GetBytes(response.Body));

    async Task Serve(Func<HttpListenerRequest, (int Status, byte[] Body)> handler)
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

            var (status, body) = handler(context.Request);
            if (status == ConnectionAborted)
            {
                // Announce two bytes, but send only one.
                context.Response.ContentLength64 = 2;
                context.Response.OutputStream.WriteByte((byte)'{');
                context.Response.Abort();
                continue;
            }

            try
            {
                context.Response.StatusCode = status;
                context.Response.Close(body, willBlock: true);
            }
            catch (HttpListenerException)
            {
                // The game closed the connection before it had received the whole response.
            }
        }
    }

    public static byte[] ReadBody(HttpListenerRequest request)
    {
        using var body = new MemoryStream();
        request.InputStream.CopyTo(body);
        return body.ToArray();
    }

    /// <summary>Listens on a free port. Retries if another program takes the port first.</summary>
    static (HttpListener Listener, string Address) StartListening()
    {
        while (true)
        {
            string address = $"http://127.0.0.1:{FindFreePort()}/";
            var listener = new HttpListener { Prefixes = { address } };
            try
            {
                listener.Start();
                return (listener, address);
            }
            catch (HttpListenerException)
            {
                listener.Close();
            }
        }
    }

    static int FindFreePort()
    {
        var probe = new System.Net.Sockets.TcpListener(IPAddress.Loopback, 0);
        probe.Start();
        int port = ((IPEndPoint)probe.LocalEndpoint).Port;
        probe.Stop();
        return port;
    }
}
