namespace Velmira.Tests;

/// <summary>Records the order in which the hooks of all recorders are called.</summary>
public class Recorder : Component
{
    static readonly List<string> Calls = [];

    /// <summary>Returns the calls since the last time, such as "NAME.create", and clears them.</summary>
    public static string[] TakeCalls()
    {
        string[] calls = [.. Calls];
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
