namespace Platform;

/// <summary>What happens on a click, a change or an end: handlers bound in scene files or added by code.</summary>
public sealed class Event
{
    private readonly List<Action<SceneObject>> handlers = [];

    internal bool Any => handlers.Count > 0;

    public void Add(Action handler) => handlers.Add(_ => handler());

    internal void Bind(Action<SceneObject> handler) => handlers.Add(handler);

    /// <summary>Runs all handlers; a fault in one is logged and does not stop the others.</summary>
    internal void Run(SceneObject sender)
    {
        for (int i = 0; i < handlers.Count; i++)
        {
            try
            {
                handlers[i](sender);
            }
            catch (Exception e)
            {
                Log.Fault(sender, e);
            }
        }
    }
}
