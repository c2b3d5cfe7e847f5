namespace Platform;

/// <summary>All running routines, in the order in which they were started.</summary>
static class Routines
{
    static readonly List<Routine> Running = [];

    internal static void Start(Routine routine)
    {
        Running.Add(routine);
        routine.Resume();
    }

    internal static void Run()
    {
        int count = Running.Count;
        for (int i = 0; i < count; i++)
        {
            var routine = Running[i];
            if (!routine.Done && routine.IsReady)
                routine.Resume();
        }

        Running.RemoveAll(static r => r.Done);
    }

    internal static void RunFrameEnd()
    {
        int count = Running.Count;
        for (int i = 0; i < count; i++)
        {
            var routine = Running[i];
            if (!routine.Done && routine.IsWaitingForFrameEnd)
                routine.Resume();
        }
    }

    internal static void Clear() => Running.Clear();
}
