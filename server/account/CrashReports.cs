using net;

namespace Velmira.Server;

/// <summary>Saves the game's most recent crash report next to the player data.</summary>
static class CrashReports
{
    const int MaxLength = 20_000;

    public static ResponseReportCrashLog Save(World world, RequestReportCrashLog request)
    {
        string report = request.report ?? "";
        File.WriteAllText(world.CrashReportFile, report.Length > MaxLength ? report[..MaxLength] : report);
        return new ResponseReportCrashLog();
    }
}
