namespace Platform;

public class AnimationEvent
{
    /// <summary>Time in seconds at which the event is raised.</summary>
    public float T;
    public Event Do = new();
}
