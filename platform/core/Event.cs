namespace Platform;

/// <summary>An event such as a click. Calls methods bound in scene files, and handlers added by code.</summary>
public sealed class Event
{
    readonly List<Action> handlers = [];

    /// <summary>Methods bound in a scene file. They run before the handlers.</summary>
    internal EventCall[] BoundCalls { get; set; } = [];

    public void Add(Action handler) => handlers.Add(handler);

    /// <summary>
    /// Calls everything bound to the event. If a call throws, the error is logged and the others still run.
    /// </summary>
    internal void Run(SceneObject sender)
    {
        foreach (var call in BoundCalls)
        {
            try
            {
                call.Run(sender);
            }
            catch (Exception e)
            {
                Log.Exception(sender, e);
            }
        }
        int count = handlers.Count;
        for (int i = 0; i < count; i++)
        {
            try
            {
                handlers[i]();
            }
            catch (Exception e)
            {
                Log.Exception(sender, e);
            }
        }
    }
}
