namespace Platform;

/// <summary>An event, such as a click. Scene files can bind methods to it, and code can add handlers.</summary>
public sealed class Event
{
    readonly List<Action> handlers = [];

    /// <summary>Methods bound in a scene file. They run before the handlers.</summary>
    internal EventCall[] BoundCalls { get; set; } = [];

    public void Add(Action handler) => handlers.Add(handler);

    /// <summary>Calls the bound methods and the handlers. If one of them throws, the others still run.</summary>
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

        // Don't call handlers that are added during this loop.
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
