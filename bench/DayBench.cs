using Velmira.Server;

namespace Velmira.Bench;

/// <summary>Prints what opens and closes in a season, and what simulated players receive on each day.</summary>
static class DayBench
{
    internal static void Run()
    {
        long start = JapanTime.GetDayStart(PlayerSimulation.BenchmarkStart);
        DayCalendar.Print(PlayerSimulation.CreateCalendar(PlayerSimulation.BenchmarkStart).GetTables(start), start, Calendar.DaysPerSeason);

        foreach (string days in Simulations.Run(StageBench.Players.Select(static kind => (string[])["days", kind.Name])))
            Console.Write(days);
    }

    /// <param name="player">Name of the player to simulate.</param>
    internal static void Run(string player)
    {
        using TestHost host = StageBench.CreateHost();
        PlayerKind kind = StageBench.GetPlayer(player);
        var table = new DayTable(kind.Name);
        foreach ((int day, Player simulated) in PlayerSimulation.GetSeason(luck: 1))
        {
            table.Start(simulated);
            PlayerSimulation.PlayDay(host, kind, simulated, day);
            table.Print(day + 1, simulated);
        }
    }
}
