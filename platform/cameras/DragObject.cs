namespace Platform;

/// <summary>Lets the player move its object with the finger.</summary>
public sealed class DragObject : Component
{
    public Event DragStart = new();

    public Event DragEnd = new();
}
