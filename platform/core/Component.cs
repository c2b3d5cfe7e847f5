using System.Collections;

namespace Platform;

/// <summary>A behaviour on a scene object. Its hooks are called by the frame; see <see cref="World"/>.</summary>
public abstract class Component : EngineObject
{
    bool enabled = true;
    List<Routine>? routines;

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
            UpdateLive();
        }
    }

    /// <summary>Shown, enabled and created: only then does it get steps and events.</summary>
    internal bool IsLive { get; private set; }

    internal bool IsCreated { get; private set; }

    internal bool IsStarted { get; private set; }

    /// <summary>Order of creation, the second key of every pass.</summary>
    internal int CreationOrder { get; private set; }

    public T Get<T>() => Self.Get<T>();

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

    protected virtual void OnCreate()
    {
    }

    protected virtual void OnEnable()
    {
    }

    protected virtual void OnStart()
    {
    }

    protected virtual void OnFixedStep()
    {
    }

    protected virtual void OnFrame()
    {
    }

    protected virtual void OnLateFrame()
    {
    }

    protected virtual void OnDisable()
    {
    }

    protected virtual void OnEnd()
    {
    }

    /// <summary>One of its routines ended with a fault, which is logged. What the routine was to do is left undone.</summary>
    protected virtual void OnRoutineFault()
    {
    }

    /// <summary>For the engine's own components: a tween's or clip's step after all game code.</summary>
    private protected virtual void OnMotion()
    {
    }

    /// <summary>For the engine's own components: the own switch was turned, whether shown or not.</summary>
    private protected virtual void OnEnabledChanged()
    {
    }

    /// <summary>For the engine's own components: hidden or ended, and all hooks about it have run.</summary>
    private protected virtual void OnDeactivated()
    {
    }

    internal void RunCreate()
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

    /// <summary>Calls the hook that fits when the component began or stopped being shown and enabled.</summary>
    internal void UpdateLive()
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

    internal void RunStart()
    {
        if (IsStarted || !IsLive)
            return;
        IsStarted = true;
        World.AddSteps(this);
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
                    OnMotion();
                    break;
            }
        }
        catch (Exception e)
        {
            Log.Exception(Self, e);
        }
    }

    internal void RunRoutineError()
    {
        try
        {
            OnRoutineFault();
        }
        catch (Exception e)
        {
            Log.Exception(Self, e);
        }
    }

    internal void RunDeactivated() => OnDeactivated();

    /// <summary>Takes the component out of every pass at once; its hooks follow with <see cref="RunEnd"/>.</summary>
    internal bool Deactivate()
    {
        bool wasLive = IsLive;
        IsLive = false;
        return wasLive;
    }

    internal void RunEnd(bool wasLive)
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
