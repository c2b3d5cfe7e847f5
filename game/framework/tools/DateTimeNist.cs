using System.Net.Http.Headers;
using System.Text.RegularExpressions;

namespace Velmira;

/// <summary>The time that the game server's time page tells, for a machine whose own clock nobody trusts.</summary>
public static partial class DateTimeNist
{
    const string Page = "/actualtime.cgi?lzbc=velmir";

    static readonly TimeSpan Timeout = TimeSpan.FromSeconds(5);

    /// <summary>Added to the time that is told.</summary>
    public static TimeSpan addTime;

    static DateTime nistDate;

    /// <summary>When the answer came, in seconds since the start.</summary>
    static double rcvAppDate;

    /// <summary>Asks and waits for the answer: local time, or the first date of all without one.</summary>
    public static DateTime Request
    {
        get
        {
            nistDate = DateTime.MinValue;
            try
            {
                using var client = new HttpClient { Timeout = Timeout };
                using var question = new HttpRequestMessage(HttpMethod.Get, Settings.Host.TrimEnd('/') + Page);
                // Time pages are made for browsers, and an old answer is a wrong one.
                question.Headers.Accept.ParseAdd("text/html, application/xhtml+xml, */*");
                question.Headers.UserAgent.ParseAdd("Mozilla/5.0 (compatible; MSIE 10.0; Windows NT 6.1; Trident/6.0)");
                question.Headers.CacheControl = new CacheControlHeaderValue { NoCache = true };
                question.Content = new FormUrlEncodedContent([]);
                using var answer = client.Send(question);
                if (!answer.IsSuccessStatusCode)
                {
                    kx_u.PRINT("errres.ResponseUri" + question.RequestUri);
                    kx_u.PRINT($"{answer.StatusCode}:{answer.ReasonPhrase}");
                    return nistDate;
                }
                using var text = new StreamReader(answer.Content.ReadAsStream());
                if (long.TryParse(TimePattern().Match(text.ReadToEnd()).Groups[1].Value, out long microseconds))
                {
                    nistDate = DateTime.UnixEpoch.AddMicroseconds(microseconds).ToLocalTime() + addTime;
                    rcvAppDate = Clock.Real;
                }
            }
            catch (Exception e)
            {
                // No network, no such page, or no web address in the settings: nobody knows the time.
                kx_u.PRINT("errres.ResponseUri" + e.Message);
            }
            return nistDate;
        }
    }

    public static DateTime Now => nistDate.AddSeconds(Clock.Real - rcvAppDate);

    public static bool IsReceived => nistDate != DateTime.MinValue;

    [GeneratedRegex("time=\"(\\d+)\"")]
    private static partial Regex TimePattern();
}
