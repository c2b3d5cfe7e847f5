namespace Velmira.Tests;

/// <summary>Records the order in which the hooks of all recorders are called.</summary>
public class Recorder : Component
{
    static readonly List<string> Calls = [];

    public static void Clear() => Calls.Clear();

    /// <summary>Returns all recorded calls, such as "NAME.create", and clears the record.</summary>
    public static string[] TakeCalls()
    {
        string[] calls = [.. Calls];
        Clear();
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
