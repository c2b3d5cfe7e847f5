using System.Collections;

namespace Platform;

/// <summary>
/// Base class for components, which give scene objects their behavior. See <see cref="World"/> for the steps of a
/// frame.
/// </summary>
public abstract class Component : EngineObject
{
    bool enabled = true;
    List<Routine>? routines;

    /// <summary>The object that the component belongs to.</summary>
    public SceneObject Self { get; internal set; }

    public bool Enabled
    {
        get => enabled;
        set
        {
            if (enabled == value)
                return;
            enabled = value;
            OnEnabledChanged();
            UpdateIsLive();
        }
    }

    /// <summary>
    /// Whether the component is created, enabled and visible. Only live components receive updates and events.
    /// </summary>
    internal bool IsLive { get; private set; }

    internal bool IsCreated { get; private set; }

    internal bool IsStarted { get; private set; }

    /// <summary>
    /// Position in creation order. Components with the same <see cref="StepOrderAttribute"/> run in this order.
    /// </summary>
    internal int CreationOrder { get; private set; }

    public T Get<T>() => Self.Get<T>();

    /// <summary>Starts a coroutine and runs it until its first yield. Does nothing if the object is hidden.</summary>
    public Routine StartRoutine(IEnumerator body)
    {
        var routine = new Routine(this, body);
        if (!Self.IsShown)
        {
            routine.Stop();
            return routine;
        }

        routines ??= [];
        routines.RemoveAll(static r => r.Done);
        routines.Add(routine);
        Routines.Start(routine);

        return routine;
    }

    public void StopRoutine(Routine routine) => routine?.Stop();

    public void StopRoutines()
    {
        if (routines == null)
            return;
        foreach (var routine in routines.ToArray())
            routine.Stop();
        routines.Clear();
    }

    /// <summary>Called once, when the object is first shown.</summary>
    protected virtual void OnCreate()
    {
    }

    /// <summary>Called whenever the component becomes enabled and visible.</summary>
    protected virtual void OnEnable()
    {
    }

    /// <summary>Called once, before the component's first update or input event.</summary>
    protected virtual void OnStart()
    {
    }

    /// <summary>Called every frame before <see cref="OnFrame"/>, except during pauses.</summary>
    protected virtual void OnFixedStep()
    {
    }

    protected virtual void OnFrame()
    {
    }

    /// <summary>Called every frame, after <see cref="OnFrame"/> and the routines of all components.</summary>
    protected virtual void OnLateFrame()
    {
    }

    /// <summary>Called whenever the component becomes disabled or hidden.</summary>
    protected virtual void OnDisable()
    {
    }

    /// <summary>Called when the component is destroyed.</summary>
    protected virtual void OnEnd()
    {
    }

    /// <summary>
    /// Called when one of the component's routines throws. The error has already been logged, and the routine won't
    /// continue.
    /// </summary>
    protected virtual void OnRoutineError()
    {
    }

    /// <summary>Updates a tween or clip. Called after all game code in a frame.</summary>
    private protected virtual void OnAnimate()
    {
    }

    /// <summary>Called when <see cref="Enabled"/> changes, even if the object is hidden.</summary>
    private protected virtual void OnEnabledChanged()
    {
    }

    /// <summary>
    /// For the engine's own components. Called when the object is hidden or destroyed, after the other hooks of all
    /// components.
    /// </summary>
    private protected virtual void OnHiddenOrDestroyed()
    {
    }

    internal void CallOnCreateOnce()
    {
        if (IsCreated)
            return;

        IsCreated = true;
        CreationOrder = World.GetNextCreationOrder();

        try
        {
            OnCreate();
        }
        catch (Exception e)
        {
            Log.Exception(Self, e);
        }
    }

    /// <summary>
    /// Calls <see cref="OnEnable"/> or <see cref="OnDisable"/> if the component has become active or inactive.
    /// </summary>
    internal void UpdateIsLive()
    {
        bool isLive = IsCreated && enabled && Self.IsShown;
        if (isLive == IsLive)
            return;

        IsLive = isLive;

        try
        {
            if (isLive)
            {
                if (!IsStarted)
                    World.QueueStart(this);

                OnEnable();
            }
            else
            {
                OnDisable();
            }
        }
        catch (Exception e)
        {
            Log.Exception(Self, e);
        }
    }

    internal void CallOnStartOnce()
    {
        if (IsStarted || !IsLive)
            return;

        IsStarted = true;
        World.AddToStepLists(this);

        try
        {
            OnStart();
        }
        catch (Exception e)
        {
            Log.Exception(Self, e);
        }
    }

    internal void RunStep(Steps step)
    {
        try
        {
            switch (step)
            {
                case Steps.Fixed:
                    OnFixedStep();
                    break;
                case Steps.Frame:
                    OnFrame();
                    break;
                case Steps.Late:
                    OnLateFrame();
                    break;
                default:
                    OnAnimate();
                    break;
            }
        }
        catch (Exception e)
        {
            Log.Exception(Self, e);
        }
    }

    internal void CallOnRoutineError()
    {
        try
        {
            OnRoutineError();
        }
        catch (Exception e)
        {
            Log.Exception(Self, e);
        }
    }

    internal void CallOnHiddenOrDestroyed() => OnHiddenOrDestroyed();

    /// <summary>
    /// Stops all updates immediately. Returns whether the component was live, which must be passed to
    /// <see cref="CallOnDisableAndOnEnd"/>.
    /// </summary>
    internal bool Deactivate()
    {
        bool wasLive = IsLive;
        IsLive = false;
        return wasLive;
    }

    internal void CallOnDisableAndOnEnd(bool wasLive)
    {
        try
        {
            if (wasLive)
                OnDisable();
        }
        catch (Exception e)
        {
            Log.Exception(Self, e);
        }

        try
        {
            if (IsCreated)
                OnEnd();
        }
        catch (Exception e)
        {
            Log.Exception(Self, e);
        }
    }
}
