using System.Net;
using System.Net.Http.Headers;

namespace Platform;

/// <summary>Requests to servers. They never throw: a bad address, too, is a failed transfer.</summary>
public static class Http
{
    static readonly TimeSpan IdleTimeout = TimeSpan.FromSeconds(30);

    static readonly HttpClient Client = new(new SocketsHttpHandler { UseCookies = false, Proxy = new RemoteOnlyProxy() })
    {
        Timeout = Timeout.InfiniteTimeSpan,
    };

    /// <summary>The game's own server, and the password by which it knows the game.</summary>
    public static (string Address, string Password)? OwnServer { get; set; }

    public static Transfer Get(string url) => Send(url, null, null);

    public static Transfer Post(string url, byte[] body, string contentType) => Send(url, body, contentType);

    /// <summary>One request; it fails when nothing arrives for 30 seconds.</summary>
    internal static async Task<(byte[] Bytes, string? Error)> Fetch(
        Transfer transfer, string url, byte[]? body, string? contentType, CancellationToken cancellation)
    {
        if (!Uri.TryCreate(url, UriKind.Absolute, out var uri) || uri.Scheme is not ("http" or "https"))
            return ([], $"Not an http or https address: {url}");
        using var timeout = CancellationTokenSource.CreateLinkedTokenSource(cancellation);
        timeout.CancelAfter(IdleTimeout);
        using var request = new HttpRequestMessage(body == null ? HttpMethod.Get : HttpMethod.Post, uri);
        if (body != null)
        {
            request.Content = new ByteArrayContent(body);
            request.Content.Headers.ContentType = MediaTypeHeaderValue.Parse(contentType!);
        }
        if (OwnServer is { } server && url.StartsWith(server.Address + "/", StringComparison.Ordinal))
            request.Headers.Authorization = new AuthenticationHeaderValue("Bearer", server.Password);
        try
        {
            using var response = await Client.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, timeout.Token);
            long length = response.Content.Headers.ContentLength ?? 0;
            using var source = await response.Content.ReadAsStreamAsync(timeout.Token);
            using var received = new MemoryStream((int)Math.Min(length, 1 << 26));
            byte[] buffer = new byte[64 * 1024];
            for (int count; (count = await source.ReadAsync(buffer, timeout.Token)) > 0;)
            {
                received.Write(buffer, 0, count);
                timeout.CancelAfter(IdleTimeout);
                transfer.Progress = length > 0 ? Math.Min((float)received.Length / length, 1) : 0;
            }
            string? error = response.IsSuccessStatusCode ? null : $"{(int)response.StatusCode} {response.ReasonPhrase}";
            return (received.ToArray(), error);
        }
        catch (OperationCanceledException)
        {
            return ([], "No answer in time");
        }
    }

    static Transfer Send(string url, byte[]? body, string? contentType) =>
        new((transfer, cancellation) => Fetch(transfer, url, body, contentType, cancellation));

    /// <summary>The system's proxy, but not for this machine: there the game's own server answers.</summary>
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
