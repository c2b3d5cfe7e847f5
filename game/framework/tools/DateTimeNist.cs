using System.Net.Http.Headers;
using System.Text.RegularExpressions;

namespace Velmira;

/// <summary>The current time from the game server, for machines whose own clock can't be trusted.</summary>
public static partial class DateTimeNist
{
    const string Page = "/actualtime.cgi?lzbc=velmir";
    const string BrowserUserAgent = "Mozilla/5.0 (compatible; MSIE 10.0; Windows NT 6.1; Trident/6.0)";

    static readonly TimeSpan Timeout = TimeSpan.FromSeconds(5);

    /// <summary>For tests: offset added to the received time.</summary>
    public static TimeSpan addTime;

    static DateTime nistDate;

    /// <summary>Time when the response arrived, in seconds since the game was started.</summary>
    static double rcvAppDate;

    /// <summary>
    /// Requests the time and waits for the response. Returns local time, or <see cref="DateTime.MinValue"/> after an
    /// error.
    /// </summary>
    public static DateTime Request
    {
        get
        {
            nistDate = DateTime.MinValue;
            try
            {
                RequestTime();
            }
            catch (Exception e)
            {
                // The server may be unreachable, or its address may be missing from the settings.
                kx_u.PRINT("errres.ResponseUri" + e.Message);
            }

            return nistDate;
        }
    }

    public static DateTime Now => nistDate.AddSeconds(Clock.Real - rcvAppDate);

    public static bool IsReceived => nistDate != DateTime.MinValue;

    static void RequestTime()
    {
        using var client = new HttpClient { Timeout = Timeout };
        using var request = CreateBrowserRequest();
        using var response = client.Send(request);
        if (!response.IsSuccessStatusCode)
        {
            kx_u.PRINT("errres.ResponseUri" + request.RequestUri);
            kx_u.PRINT($"{response.StatusCode}:{response.ReasonPhrase}");
            return;
        }

        using var reader = new StreamReader(response.Content.ReadAsStream());
        string time = TimePattern().Match(reader.ReadToEnd()).Groups[1].Value;
        if (long.TryParse(time, out long microseconds))
        {
            nistDate = DateTime.UnixEpoch.AddMicroseconds(microseconds).ToLocalTime() + addTime;
            rcvAppDate = Clock.Real;
        }
    }

    /// <summary>
    /// Creates a request with a browser's headers, in case the server only answers browsers. Bypasses caches, because a
    /// cached time would be outdated.
    /// </summary>
    static HttpRequestMessage CreateBrowserRequest()
    {
        // The page is a CGI script and may expect a form's Content-Type. HttpClient only sends this header with a body.
        var emptyForm = new FormUrlEncodedContent([]);
        var request = new HttpRequestMessage(HttpMethod.Get, Settings.Host.TrimEnd('/') + Page) { Content = emptyForm };

        request.Headers.Accept.ParseAdd("text/html, application/xhtml+xml, */*");
        request.Headers.UserAgent.ParseAdd(BrowserUserAgent);
        request.Headers.CacheControl = new CacheControlHeaderValue { NoCache = true };
        return request;
    }

    [GeneratedRegex("time=\"(\\d+)\"")]
    private static partial Regex TimePattern();
}
