namespace Platform;

/// <summary>
/// While this component is disabled, drags that start on its object's collider don't scroll the
/// <see cref="DragCamera"/> behind it.
/// </summary>
public sealed class DragView : Component
{
}
