using net;

namespace Velmira.Server;

/// <summary>Keeps the latest crash report of the game beside the players' data.</summary>
static class CrashReports
{
    const int Longest = 20_000;

    public static ResponseReportCrashLog Keep(World world, RequestReportCrashLog request)
    {
        string report = request.report ?? "";
        File.WriteAllText(world.CrashReportFile, report.Length > Longest ? report[..Longest] : report);
        return new ResponseReportCrashLog();
    }
}
