using System.Reflection;

namespace Platform;

/// <summary>
/// The order of a frame: clock, answers, input, widget events, fixed steps, frame steps, routines,
/// late steps, tweens, clips; then, after drawing, the end-of-frame waits, ends and scene loads.
/// Components are started right before the passes that could reach them.
/// </summary>
static class World
{
    static readonly Dictionary<Type, (Steps Steps, int Order)> Types = [];
    static readonly Stack<List<Component>> SpareLists = [];
    static readonly List<Component> Starting = [];
    static readonly List<(Component Component, bool WasLive)> Ending = [];
    static readonly List<SceneObject> EndingObjects = [];
    static readonly StepList FixedSteps = new(Steps.Fixed);
    static readonly StepList FrameSteps = new(Steps.Frame);
    static readonly StepList LateSteps = new(Steps.Late);
    static readonly StepList TweenSteps = new(Steps.Tween);
    static readonly StepList ClipSteps = new(Steps.Clip);
    static int serial;
    static bool loading;

    /// <summary>Tweens and clips of this frame have moved: what starts from now on must show itself.</summary>
    internal static bool PosesShown { get; private set; }

    /// <summary>The frame that first shows what is done now: after a scene load, the next one.</summary>
    internal static int ShownFrame => loading ? Clock.Frame + 1 : Clock.Frame;

    /// <summary>All of a frame that comes before its drawing.</summary>
    internal static void RunFrame(float length = Clock.FrameLength, int fixedSteps = 1)
    {
        Clock.Next(length);
        PosesShown = false;
        AudioDevice.BeginFrame();
        Answers.Run();
        Input.Read();
        RunStarts();
        WidgetEvents.Run();
        RunStarts();
        for (int i = 0; i < fixedSteps && Clock.Scale != 0; i++)
            FixedSteps.Run();
        RunStarts();
        FrameSteps.Run();
        Routines.Run();
        RunStarts();
        LateSteps.Run();
        RunStarts();
        PosesShown = true;
        TweenSteps.Run();
        ClipSteps.Run();
        Afterimage.Run();
    }

    /// <summary>All that comes after it.</summary>
    internal static void FinishFrame()
    {
        Routines.RunFrameEnd();
        RunEnds();
        loading = true;
        Scenes.RunLoads();
        loading = false;
    }

    internal static int NextSerial() => ++serial;

    /// <summary>Creates, then enables, everything shown below the given objects.</summary>
    internal static void Wake(ReadOnlySpan<SceneObject> tops)
    {
        var woken = BorrowList();
        foreach (var top in tops)
            top.CollectShownChange(woken);
        Apply(woken);
        GiveBack(woken);
    }

    /// <summary>An empty list for <see cref="Apply"/>, which may show and hide further objects meanwhile.</summary>
    internal static List<Component> BorrowList() => SpareLists.TryPop(out var list) ? list : [];

    internal static void GiveBack(List<Component> list)
    {
        list.Clear();
        SpareLists.Push(list);
    }

    /// <summary>Tells components whose object was shown or hidden.</summary>
    internal static void Apply(List<Component> changed)
    {
        foreach (var component in changed)
        {
            if (component.Self.Shown)
                component.RunCreate();
        }
        foreach (var component in changed)
        {
            component.UpdateLive();
            if (!component.Self.Shown)
                component.StopRoutines();
        }
        foreach (var component in changed)
        {
            if (!component.Self.Shown)
                component.RunGone();
        }
    }

    internal static void QueueStart(Component component) => Starting.Add(component);

    internal static void AddSteps(Component component)
    {
        var (steps, order) = Describe(component.GetType());
        FixedSteps.Add(component, steps, order);
        FrameSteps.Add(component, steps, order);
        LateSteps.Add(component, steps, order);
        TweenSteps.Add(component, steps, order);
        ClipSteps.Add(component, steps, order);
    }

    /// <summary>Takes a subtree out of the world; its hooks run in <see cref="RunEnds"/>.</summary>
    internal static void TakeOut(SceneObject top)
    {
        EndingObjects.Add(top);
        foreach (var component in top.Components)
        {
            component.StopRoutines();
            Ending.Add((component, component.TakeOut()));
        }
        foreach (var child in top.ChildList)
            TakeOut(child);
    }

    internal static void RunEnds()
    {
        while (EndingObjects.Count > 0)
        {
            var components = Ending.ToArray();
            var objects = EndingObjects.ToArray();
            Ending.Clear();
            EndingObjects.Clear();
            foreach (var (component, wasLive) in components)
            {
                component.RunEnd(wasLive);
            }
            foreach (var (component, _) in components)
            {
                component.RunGone();
                component.Gone = true;
            }
            foreach (var item in objects)
                item.Gone = true;
        }
    }

    /// <summary>A world without objects, as at the start of the program.</summary>
    internal static void Reset()
    {
        Starting.Clear();
        Ending.Clear();
        EndingObjects.Clear();
        FixedSteps.Clear();
        FrameSteps.Clear();
        LateSteps.Clear();
        TweenSteps.Clear();
        ClipSteps.Clear();
        Afterimage.Reset();
        PosesShown = false;
        Answers.Reset();
        Routines.Clear();
        Input.Reset();
        MotionSensor.Reset();
        WidgetEvents.Reset();
        TextInput.Reset();
        AudioDevice.StopAll();
        Device.Reset();
        Scenes.Reset();
        DrawList.InvalidateOrder();
        Clock.Reset();
        serial = 0;
    }

    static void RunStarts()
    {
        for (int i = 0; i < Starting.Count; i++)
            Starting[i].RunStart();
        Starting.Clear();
    }

    static (Steps Steps, int Order) Describe(Type type)
    {
        if (Types.TryGetValue(type, out var known))
            return known;
        var steps = Steps.None;
        steps |= Overrides(type, "OnFixedStep") ? Steps.Fixed : 0;
        steps |= Overrides(type, "OnFrame") ? Steps.Frame : 0;
        steps |= Overrides(type, "OnLateFrame") ? Steps.Late : 0;
        steps |= typeof(Tween).IsAssignableFrom(type) ? Steps.Tween : 0;
        steps |= typeof(AnimPlayer).IsAssignableFrom(type) ? Steps.Clip : 0;
        int order = type.GetCustomAttribute<StepOrderAttribute>()?.Order ?? 0;
        Types[type] = (steps, order);
        return (steps, order);
    }

    static bool Overrides(Type type, string hook) =>
        type.GetMethod(hook, BindingFlags.Instance | BindingFlags.NonPublic, [])!.DeclaringType != typeof(Component);
}
