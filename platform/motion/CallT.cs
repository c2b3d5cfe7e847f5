namespace Platform;

/// <summary>What happens at one time of a clip.</summary>
public class CallT
{
    public float T;
    public Event Do = new();
}
