namespace Platform;

/// <summary>
/// Controls whether dragging from a collider scrolls the view. Add it to the collider's object and disable it to
/// prevent that.
/// </summary>
public sealed class DragView : Component
{
}
