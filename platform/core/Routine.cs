using System.Collections;

namespace Platform;

/// <summary>A coroutine. It stops early if its component's object is hidden.</summary>
public sealed class Routine : IWaitable
{
    readonly Component owner;
    /// <summary>The coroutine and the nested ones that it is waiting for. The innermost one is on top.</summary>
    readonly Stack<IEnumerator> callStack = new();
    object? currentWait;
    double wakeTime;
    int waitStartFrame;

    internal Routine(Component owner, IEnumerator body)
    {
        this.owner = owner;
        callStack.Push(body);
    }

    public bool Done { get; private set; }

    internal bool IsWaitingForFrameEnd => ReferenceEquals(currentWait, Wait.FrameEnd);

    /// <summary>Whether the current wait is over. Each wait takes at least one frame.</summary>
    internal bool IsReady
    {
        get
        {
            if (IsWaitingForFrameEnd || Clock.Frame <= waitStartFrame)
                return false;
            return currentWait switch
            {
                Wait => Clock.GameTime >= wakeTime,
                IWaitable pending => pending.Done,
                _ => true,
            };
        }
    }

    internal void Stop() => Done = true;

    /// <summary>
    /// Runs the coroutine until its next yield. When a nested coroutine ends, its caller continues in the same frame.
    /// </summary>
    internal void Resume()
    {
        while (!Done)
        {
            object? next;
            try
            {
                bool hasEnded = !callStack.Peek().MoveNext();
                if (hasEnded)
                {
                    callStack.Pop();
                    if (callStack.Count == 0)
                        Done = true;

                    continue;
                }

                next = callStack.Peek().Current;
            }
            catch (Exception e)
            {
                Done = true;
                Log.Exception(owner.Self, e);
                owner.CallOnRoutineError();
                return;
            }

            if (next is IEnumerator inner)
            {
                callStack.Push(inner);
                continue;
            }

            currentWait = next;
            waitStartFrame = Clock.Frame;
            if (next is Wait delay)
                wakeTime = Clock.GameTime + delay.Length - Clock.Tolerance;

            return;
        }
    }
}
