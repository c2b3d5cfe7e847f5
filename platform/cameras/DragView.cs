namespace Platform;

/// <summary>
/// Controls whether drags that start on this object's collider can scroll the <see cref="DragCamera"/> behind it.
/// Disable this component to prevent scrolling.
/// </summary>
public sealed class DragView : Component
{
}
