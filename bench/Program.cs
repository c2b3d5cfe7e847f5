namespace Velmira.Bench;

/// <summary>
/// Runs the benchmark with the given name. Each benchmark prints lines in the form <c>name value unit</c>.
/// </summary>
public static class Program
{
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

    public static int Main(string[] args)
    {
        if (args is ["stages", string stageId])
        {
            StageBench.Run(stageId);
            return 0;
        }

        if (args is ["skills", string skillId])
        {
            SkillBench.Run(skillId);
            return 0;
        }

        if (args is ["skills", string seed, .. string[] skillIds])
        {
            SkillBench.PrintScores(int.Parse(seed), skillIds);
            return 0;
        }

        if (args is ["days", string name] && Array.Find(StageBench.Players, player => player.Name == name) is { } player)
        {
            DayBench.Run(player);
            return 0;
        }

        if (args.Length != 1 || !Benches.TryGetValue(args[0], out var run))
        {
            Console.Error.WriteLine($"Usage: Bench NAME, where NAME is one of: {string.Join(", ", Benches.Keys)}\n       Bench stages STAGE\n       Bench skills SKILL\n       Bench days PLAYER");
            return 2;
        }

        run();
        return 0;
    }

    internal static void Print(string name, double value, string unit) =>
        Console.WriteLine(FormattableString.Invariant($"{name} {value:0.###} {unit}"));
}
