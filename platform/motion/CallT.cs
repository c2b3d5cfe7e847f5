namespace Platform;

/// <summary>An event raised at a certain time in a clip.</summary>
public class CallT
{
    public float T;
    public Event Do = new();
}
