using Velmira.Bench;
using Velmira.Server;

namespace Velmira.Tests.Window;

/// <summary>An ordinary player who has played every day, drawn and trained cards, and read all stories.</summary>
static class SimulatedPlayer
{
    /// <summary>
    /// Creates the player's save, unless the folder already contains one. Returns how many days the game's clock must run
    /// ahead, so that today is the given day.
    /// </summary>
    /// <param name="day">At least 2, because the player starts on day 1.</param>
    public static int Prepare(string saveFolder, int day)
    {
        string serverFolder = Path.Combine(saveFolder, "server");
        if (!Directory.Exists(serverFolder))
        {
            Directory.CreateDirectory(saveFolder);
            Console.WriteLine($"Playing {day - 1} days. This takes about a second for each.");
            // Only one game can run in a process.
            _ = Simulations.Run([[PlayerSimulation.SaveCommand, serverFolder, $"{day}"]]).Single();
        }

        int today = JapanTime.GetDayNumber(DateTimeOffset.UtcNow.ToUnixTimeSeconds());
        using var store = new PlayerStore(Path.Combine(serverFolder, "players.db"));
        int lastDay = store.GetOrSetFirstDay(today) + day - 1;
        return Math.Max(0, lastDay - today);
    }
}
