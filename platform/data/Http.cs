using System.Net;
using System.Net.Http.Headers;

namespace Platform;

/// <summary>
/// Sends HTTP requests. Never throws: all errors, even invalid URLs, are reported in <see cref="Transfer.Error"/>.
/// </summary>
public static class Http
{
    /// <summary>Maximum initial size of a response buffer, in bytes, in case a server reports a wrong length.</summary>
    const int MaxInitialCapacity = 1 << 26;

    static readonly TimeSpan IdleTimeout = TimeSpan.FromSeconds(30);

    static readonly HttpClient Client = new(new SocketsHttpHandler { UseCookies = false, Proxy = new RemoteOnlyProxy() })
    {
        Timeout = Timeout.InfiniteTimeSpan,
    };

    /// <summary>URL of the game's own server, and the password to send with each request.</summary>
    public static (string Address, string Password)? EmbeddedServer { get; set; }

    public static Transfer Get(string url) => Send(url, body: null, contentType: null);

    public static Transfer Post(string url, byte[] body, string contentType) => Send(url, body, contentType);

    /// <summary>Sends a request and returns the response. Fails if no data arrives for 30 seconds.</summary>
    internal static async Task<(byte[] Bytes, string? Error)> Fetch(
        Transfer transfer, string url, byte[]? body, string? contentType, CancellationToken cancellation)
    {
        if (!Uri.TryCreate(url, UriKind.Absolute, out var uri) || uri.Scheme is not ("http" or "https"))
            return ([], $"Not an http or https address: {url}");

        using var timeout = CancellationTokenSource.CreateLinkedTokenSource(cancellation);
        timeout.CancelAfter(IdleTimeout);

        using var request = CreateRequest(uri, body, contentType);
        if (EmbeddedServer is { } server && url.StartsWith(server.Address + "/", StringComparison.Ordinal))
            request.Headers.Authorization = new AuthenticationHeaderValue("Bearer", server.Password);

        try
        {
            using var response = await Client.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, timeout.Token);
            byte[] bytes = await ReadContent(response.Content, transfer, timeout);
            string? error = response.IsSuccessStatusCode ? null : $"{(int)response.StatusCode} {response.ReasonPhrase}";
            return (bytes, error);
        }
        catch (OperationCanceledException)
        {
            return ([], "The server didn't respond in time");
        }
    }

    static HttpRequestMessage CreateRequest(Uri uri, byte[]? body, string? contentType)
    {
        if (body == null)
            return new HttpRequestMessage(HttpMethod.Get, uri);
        var content = new ByteArrayContent(body);
        content.Headers.ContentType = MediaTypeHeaderValue.Parse(contentType!);
        return new HttpRequestMessage(HttpMethod.Post, uri) { Content = content };
    }

    /// <summary>Reads the body of a response. Restarts the timeout whenever data arrives.</summary>
    static async Task<byte[]> ReadContent(HttpContent content, Transfer transfer, CancellationTokenSource timeout)
    {
        long length = content.Headers.ContentLength ?? 0;
        using var source = await content.ReadAsStreamAsync(timeout.Token);
        using var received = new MemoryStream((int)Math.Min(length, MaxInitialCapacity));
        byte[] buffer = new byte[64 * 1024];

        while (true)
        {
            int count = await source.ReadAsync(buffer, timeout.Token);
            if (count == 0)
                return received.ToArray();

            received.Write(buffer, 0, count);
            timeout.CancelAfter(IdleTimeout);
            transfer.Progress = length > 0 ? Math.Min((float)received.Length / length, 1) : 0;
        }
    }

    static Transfer Send(string url, byte[]? body, string? contentType) =>
        new((transfer, cancellation) => Fetch(transfer, url, body, contentType, cancellation));

    /// <summary>Uses the system's proxy, except for requests to the game's own server on this machine.</summary>
    sealed class RemoteOnlyProxy : IWebProxy
    {
        public ICredentials? Credentials
        {
            get => HttpClient.DefaultProxy.Credentials;
            set => HttpClient.DefaultProxy.Credentials = value;
        }

        public Uri? GetProxy(Uri destination) => HttpClient.DefaultProxy.GetProxy(destination);

        public bool IsBypassed(Uri host) => host.IsLoopback || HttpClient.DefaultProxy.IsBypassed(host);
    }
}
