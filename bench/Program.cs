/*
 * Turns the command line into a call of one benchmark or helper command. The number of arguments
 * and the first one select the target: a lone name is looked up in one table, a name with an ID in
 * another, and the remaining forms start with a constant owned by the class that handles them. The
 * exit code is 0 once the target returns and 2 if nothing matches.
 */
namespace Velmira.Bench;

/// <summary>
/// Runs the benchmark with the given name. Most of them print lines in the form <c>name value unit</c>. Those that
/// simulate players print tables.
/// </summary>
public static class Program
{
    /// <summary>
    /// The usage text lists these keys, so a new entry is both runnable and documented. Lookup is
    /// case-sensitive.
    /// </summary>
    static readonly Dictionary<string, Action> Benches = new()
    {
        ["days"] = DayBench.Run,
        ["ends"] = KillBench.Run,
        ["frame"] = FrameBench.Measure,
        ["picture"] = PictureBench.Run,
        ["protocol"] = ProtocolBench.Run,
        ["puzzle"] = ScreenBench.RunPuzzle,
        ["scene"] = SceneBench.Run,
        ["screens"] = ScreenBench.Run,
        ["server"] = ServerBench.Run,
        ["skills"] = static () => SkillBench.Run(),
        ["song"] = ScreenBench.RunSong,
        ["stages"] = static () => StageBench.Run(),
    };

    /// <summary>Benchmarks that can be limited to one player, skill or stage.</summary>
    static readonly Dictionary<string, Action<string>> SingleBenches = new()
    {
        ["days"] = DayBench.Run,
        ["skills"] = SkillBench.Run,
        ["stages"] = StageBench.Run,
    };

    public static int Main(string[] args)
    {
        switch (args)
        {
            case [var name] when Benches.TryGetValue(name, out var run):
                run();
                return 0;
            // A name without an entry here falls through to the cases below, so a key equal to a
            // two-argument command would hide that command.
            case [var name, var id] when SingleBenches.TryGetValue(name, out var runSingle):
                runSingle(id);
                return 0;
            // The last argument is the day still to be played: 5 creates a save with four played
            // days, 1 a save with none.
            case [PlayerSimulation.SaveCommand, var folder, var day]:
                PlayerSimulation.CreateSave(folder, int.Parse(day));
                return 0;
            case [StageBench.PlayCommand, var luck]:
                StageBench.PrintSeason(int.Parse(luck));
                return 0;
            // The slice also matches zero IDs and then passes an empty array.
            case [SkillBench.PlayCommand, var seed, .. var skillIds]:
                SkillBench.PrintScores(int.Parse(seed), skillIds);
                return 0;
            default:
                Console.Error.WriteLine($"""
                    Usage: dotnet run -c Release --project bench -- NAME [ID]
                    NAME is one of: {string.Join(", ", Benches.Keys)}
                    ID limits days to one player, skills to one skill, and stages to one stage.
                    """);
                return 2;
        }
    }

    /// <summary>
    /// The invariant culture keeps the decimal point on every system. Values are rounded to three
    /// decimals without trailing zeros, so 2.50 prints as 2.5.
    /// </summary>
    internal static void Print(string name, double value, string unit) =>
        Console.WriteLine(FormattableString.Invariant($"{name} {value:0.###} {unit}"));
}
