using System.Collections;

namespace Platform;

/// <summary>A method that goes on over several frames, until it ends or its owner is hidden.</summary>
public sealed class Routine : IPending
{
    readonly Component owner;
    readonly Stack<IEnumerator> bodies = new();
    object? wait;
    double until;
    int since;

    internal Routine(Component owner, IEnumerator body)
    {
        this.owner = owner;
        bodies.Push(body);
    }

    public bool Done { get; private set; }

    internal bool WaitsForFrameEnd => ReferenceEquals(wait, Wait.FrameEnd);

    /// <summary>Whether the wait is over; never in the frame in which it began.</summary>
    internal bool Due => !WaitsForFrameEnd && Clock.Frame > since && wait switch
    {
        Wait => Clock.Scaled >= until,
        IPending pending => pending.Done,
        _ => true,
    };

    internal void Stop() => Done = true;

    /// <summary>Runs to the next wait. A finished inner routine costs no frame.</summary>
    internal void Advance()
    {
        while (!Done)
        {
            object? next;
            try
            {
                if (!bodies.Peek().MoveNext())
                {
                    bodies.Pop();
                    Done = Done || bodies.Count == 0;
                    continue;
                }
                next = bodies.Peek().Current;
            }
            catch (Exception e)
            {
                Done = true;
                Log.Fault(owner.Self, e);
                owner.RunRoutineFault();
                return;
            }
            if (next is IEnumerator inner)
            {
                bodies.Push(inner);
                continue;
            }
            wait = next;
            since = Clock.Frame;
            if (next is Wait time)
                until = Clock.Scaled + time.Length - Clock.Tolerance;
            return;
        }
    }
}
