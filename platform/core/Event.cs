namespace Platform;

/// <summary>What happens on a click, a change or an end: methods bound in scene files and handlers added by code.</summary>
public sealed class Event
{
    readonly List<Action> handlers = [];

    /// <summary>The calls that a file binds; they run before the handlers.</summary>
    internal EventCall[] BoundCalls { get; set; } = [];

    public void Add(Action handler) => handlers.Add(handler);

    /// <summary>Runs everything bound; a fault in one is logged and does not stop the others.</summary>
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
