namespace Platform;

/// <summary>Beside a collider and disabled: a drag that begins there scrolls nothing.</summary>
public sealed class DragView : Component
{
}
