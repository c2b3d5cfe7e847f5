using System.Globalization;
using System.Text.RegularExpressions;

namespace Velmira;

/// <summary>The time that the game server's time page tells, for a machine whose own clock nobody trusts.</summary>
public static partial class DateTimeNist
{
    const string Page = "/actualtime.cgi";

    static readonly TimeSpan Patience = TimeSpan.FromSeconds(5);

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
                using var client = new HttpClient { Timeout = Patience };
                using var question = new HttpRequestMessage(HttpMethod.Get, Settings.Host.TrimEnd('/') + Page);
                using var answer = client.Send(question);
                answer.EnsureSuccessStatusCode();
                using var text = new StreamReader(answer.Content.ReadAsStream());
                if (long.TryParse(Time().Match(text.ReadToEnd()).Groups[1].Value, CultureInfo.InvariantCulture, out long microseconds))
                {
                    nistDate = DateTime.UnixEpoch.AddMicroseconds(microseconds).ToLocalTime() + addTime;
                    rcvAppDate = Clock.Real;
                }
            }
            catch (Exception e) when (e is HttpRequestException or TaskCanceledException or IOException or ArgumentOutOfRangeException)
            {
                kx_u.PRINT("errres.ResponseUri" + e.Message);
            }
            return nistDate;
        }
    }

    public static DateTime Now => nistDate.AddSeconds(Clock.Real - rcvAppDate);

    public static bool IsReceived => nistDate != DateTime.MinValue;

    [GeneratedRegex("time=\"(\\d+)\"")]
    private static partial Regex Time();
}
