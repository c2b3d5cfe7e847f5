namespace Velmira.Tests;

/// <summary>Records the order in which the hooks of all recorders are called.</summary>
public class Recorder : Component
{
    public static List<string> Calls { get; } = [];

    /// <summary>Returns the calls recorded so far and clears them.</summary>
    public static string TakeCalls()
    {
        string calls = string.Join(' ', Calls);
        Calls.Clear();
        return calls;
    }

    protected override void OnCreate() => Record("create");

    protected override void OnEnable() => Record("enable");

    protected override void OnStart() => Record("start");

    protected override void OnFrame() => Record("frame");

    protected override void OnLateFrame() => Record("late");

    protected override void OnDisable() => Record("disable");

    protected override void OnEnd() => Record("end");

    void Record(string hook) => Calls.Add($"{Self.Name}.{hook}");
}
