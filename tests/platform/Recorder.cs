namespace Velmira.Tests;

/// <summary>Records the order in which the hooks of all recorders are called.</summary>
public class Recorder : Component
{
    public static List<string> Calls { get; } = [];

    /// <summary>Returns the calls recorded so far and clears them.</summary>
    public static string Take()
    {
        string calls = string.Join(' ', Calls);
        Calls.Clear();
        return calls;
    }

    protected override void OnCreate() => Note("create");

    protected override void OnEnable() => Note("enable");

    protected override void OnStart() => Note("start");

    protected override void OnFrame() => Note("frame");

    protected override void OnLateFrame() => Note("late");

    protected override void OnDisable() => Note("disable");

    protected override void OnEnd() => Note("end");

    void Note(string hook) => Calls.Add($"{Self.Name}.{hook}");
}
