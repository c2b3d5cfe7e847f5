using System.Net;
using System.Net.Http.Headers;

namespace Platform;

/// <summary>Requests to servers. They never throw: a bad address, too, is a failed transfer.</summary>
public static class Http
{
    static readonly TimeSpan Patience = TimeSpan.FromSeconds(30);

    static readonly HttpClient Client = new(new SocketsHttpHandler { UseCookies = false, Proxy = new OutsideProxy() })
    {
        Timeout = Timeout.InfiniteTimeSpan,
    };

    /// <summary>The game's own server, and the password by which it knows the game.</summary>
    public static (string Address, string Password)? OwnServer { get; set; }

    public static Transfer Get(string url) => Send(url, null, null);

    public static Transfer Post(string url, byte[] body, string contentType) => Send(url, body, contentType);

    /// <summary>One request; it fails when nothing arrives for 30 seconds.</summary>
    internal static async Task<(byte[] Bytes, string? Error)> Fetch(
        Transfer transfer, string url, byte[]? body, string? contentType, CancellationToken stop)
    {
        if (!Uri.TryCreate(url, UriKind.Absolute, out var address) || address.Scheme is not ("http" or "https"))
            return ([], $"Not an http or https address: {url}");
        using var patience = CancellationTokenSource.CreateLinkedTokenSource(stop);
        patience.CancelAfter(Patience);
        using var request = new HttpRequestMessage(body == null ? HttpMethod.Get : HttpMethod.Post, address);
        if (body != null)
        {
            request.Content = new ByteArrayContent(body);
            request.Content.Headers.ContentType = MediaTypeHeaderValue.Parse(contentType!);
        }
        if (OwnServer is { } own && url.StartsWith(own.Address + "/", StringComparison.Ordinal))
            request.Headers.Authorization = new AuthenticationHeaderValue("Bearer", own.Password);
        try
        {
            using var answer = await Client.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, patience.Token);
            long length = answer.Content.Headers.ContentLength ?? 0;
            using var source = await answer.Content.ReadAsStreamAsync(patience.Token);
            using var received = new MemoryStream((int)Math.Min(length, 1 << 26));
            byte[] part = new byte[64 * 1024];
            for (int count; (count = await source.ReadAsync(part, patience.Token)) > 0;)
            {
                received.Write(part, 0, count);
                patience.CancelAfter(Patience);
                transfer.Progress = length > 0 ? Math.Min((float)received.Length / length, 1) : 0;
            }
            string? error = answer.IsSuccessStatusCode ? null : $"{(int)answer.StatusCode} {answer.ReasonPhrase}";
            return (received.ToArray(), error);
        }
        catch (OperationCanceledException)
        {
            return ([], "No answer in time");
        }
    }

    static Transfer Send(string url, byte[]? body, string? contentType) =>
        new((transfer, stop) => Fetch(transfer, url, body, contentType, stop));

    /// <summary>The system's proxy, but not for this machine: there the game's own server answers.</summary>
    sealed class OutsideProxy : IWebProxy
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
