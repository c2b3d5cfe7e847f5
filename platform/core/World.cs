using System.Reflection;

namespace Platform;

/// <summary>
/// Runs the steps of a frame: clock, callbacks, input, widget events, OnFixedStep, OnFrame, routines, OnLateFrame,
/// tweens, clips. After drawing: routines that wait for the frame's end, removal of destroyed objects, scene loads.
/// </summary>
static class World
{
    static readonly Dictionary<Type, (Steps Steps, int Order)> StepsByType = [];
    static readonly Stack<List<Component>> ListPool = [];
    static readonly List<Component> PendingStarts = [];
    static readonly List<(Component Component, bool WasLive)> EndingComponents = [];
    static readonly List<SceneObject> ObjectsToDestroy = [];
    static readonly StepList FixedSteps = new(Steps.Fixed);
    static readonly StepList FrameSteps = new(Steps.Frame);
    static readonly StepList LateSteps = new(Steps.Late);
    static readonly StepList TweenSteps = new(Steps.Tween);
    static readonly StepList ClipSteps = new(Steps.Clip);
    static int lastCreationOrder;
    static bool isLoadingScene;

    /// <summary>
    /// Whether this frame's animation step has started. A tween or clip that starts later in the frame must apply its
    /// first values itself.
    /// </summary>
    internal static bool HasAnimationStarted { get; private set; }

    /// <summary>
    /// Number of the frame that will show changes made now: the current one, or the next one while a scene loads.
    /// </summary>
    internal static int NextDrawnFrame => isLoadingScene ? Clock.Frame + 1 : Clock.Frame;

    internal static void RunStepsBeforeDrawing(float length = Clock.FrameLength, int fixedSteps = 1)
    {
        Clock.Next(length);
        HasAnimationStarted = false;
        AudioDevice.BeginFrame();
        CallbackQueue.Run();
        Input.Read();

        StartNewComponents();
        WidgetEvents.Run();
        StartNewComponents();

        for (int i = 0; i < fixedSteps && Clock.Scale != 0; i++)
            FixedSteps.Run();

        StartNewComponents();
        FrameSteps.Run();
        Routines.Run();
        StartNewComponents();
        LateSteps.Run();
        StartNewComponents();

        HasAnimationStarted = true;
        TweenSteps.Run();
        ClipSteps.Run();
        Afterimage.Run();
    }

    internal static void RunStepsAfterDrawing()
    {
        Routines.RunFrameEnd();
        DestroyEndedObjects();
        isLoadingScene = true;
        Scenes.LoadPendingScene();
        isLoadingScene = false;
    }

    internal static int GetNextCreationOrder() => ++lastCreationOrder;

    /// <summary>Creates and enables the components of all visible objects in the given trees.</summary>
    internal static void Activate(ReadOnlySpan<SceneObject> roots)
    {
        var changed = RentList();
        foreach (var root in roots)
            root.UpdateIsShown(changed);
        NotifyVisibilityChanged(changed);
        ReturnList(changed);
    }

    /// <summary>
    /// Returns an empty list from a pool. One shared list isn't enough, because hooks may show or hide other objects
    /// while the list is in use.
    /// </summary>
    internal static List<Component> RentList() => ListPool.TryPop(out var list) ? list : [];

    internal static void ReturnList(List<Component> list)
    {
        list.Clear();
        ListPool.Push(list);
    }

    /// <summary>Calls the hooks of components whose objects were shown or hidden.</summary>
    internal static void NotifyVisibilityChanged(List<Component> changed)
    {
        // Call each hook on all components before the next hook, because components use each other.
        foreach (var component in changed)
        {
            if (component.Self.IsShown)
                component.CallOnCreateOnce();
        }

        foreach (var component in changed)
        {
            component.UpdateIsLive();
            if (!component.Self.IsShown)
                component.StopRoutines();
        }

        foreach (var component in changed)
        {
            if (!component.Self.IsShown)
                component.CallOnHiddenOrDestroyed();
        }
    }

    internal static void QueueStart(Component component) => PendingStarts.Add(component);

    internal static void AddToStepLists(Component component)
    {
        var (steps, order) = GetSteps(component.GetType());
        FixedSteps.Add(component, steps, order);
        FrameSteps.Add(component, steps, order);
        LateSteps.Add(component, steps, order);
        TweenSteps.Add(component, steps, order);
        ClipSteps.Add(component, steps, order);
    }

    /// <summary>
    /// Deactivates an object and its children. Later, <see cref="DestroyEndedObjects"/> calls their OnDisable and OnEnd
    /// hooks.
    /// </summary>
    internal static void Remove(SceneObject root)
    {
        ObjectsToDestroy.Add(root);

        foreach (var component in root.Components)
        {
            component.StopRoutines();
            bool wasLive = component.Deactivate();
            EndingComponents.Add((component, wasLive));
        }

        foreach (var child in root.ChildList)
            Remove(child);
    }

    /// <summary>Calls the OnDisable and OnEnd hooks of all removed objects and marks them as destroyed.</summary>
    internal static void DestroyEndedObjects()
    {
        while (ObjectsToDestroy.Count > 0)
        {
            var components = EndingComponents.ToArray();
            var objects = ObjectsToDestroy.ToArray();
            EndingComponents.Clear();
            ObjectsToDestroy.Clear();

            foreach (var (component, wasLive) in components)
                component.CallOnDisableAndOnEnd(wasLive);

            // The engine stops sounds only now, because the hooks of other components may still use them.
            foreach (var (component, _) in components)
            {
                component.CallOnHiddenOrDestroyed();
                component.IsDestroyed = true;
            }

            foreach (var endedObject in objects)
                endedObject.IsDestroyed = true;
        }
    }

    /// <summary>Removes all objects and resets the engine to its startup state.</summary>
    internal static void Reset()
    {
        PendingStarts.Clear();
        EndingComponents.Clear();
        ObjectsToDestroy.Clear();

        FixedSteps.Clear();
        FrameSteps.Clear();
        LateSteps.Clear();
        TweenSteps.Clear();
        ClipSteps.Clear();

        Afterimage.Reset();
        HasAnimationStarted = false;
        CallbackQueue.Reset();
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
        lastCreationOrder = 0;
    }

    static void StartNewComponents()
    {
        for (int i = 0; i < PendingStarts.Count; i++)
            PendingStarts[i].CallOnStartOnce();
        PendingStarts.Clear();
    }

    static (Steps Steps, int Order) GetSteps(Type type)
    {
        if (StepsByType.TryGetValue(type, out var cached))
            return cached;

        var steps = Steps.None;
        steps |= Overrides(type, "OnFixedStep") ? Steps.Fixed : 0;
        steps |= Overrides(type, "OnFrame") ? Steps.Frame : 0;
        steps |= Overrides(type, "OnLateFrame") ? Steps.Late : 0;
        steps |= typeof(Tween).IsAssignableFrom(type) ? Steps.Tween : 0;
        steps |= typeof(AnimPlayer).IsAssignableFrom(type) ? Steps.Clip : 0;

        int order = type.GetCustomAttribute<StepOrderAttribute>()?.Order ?? 0;
        StepsByType[type] = (steps, order);
        return (steps, order);
    }

    static bool Overrides(Type type, string hook) =>
        type.GetMethod(hook, BindingFlags.Instance | BindingFlags.NonPublic, [])!.DeclaringType != typeof(Component);
}
