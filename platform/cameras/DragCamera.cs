using System.Numerics;

namespace Platform;

/// <summary>Lets the player scroll the camera on its object, as far as the content reaches.</summary>
public sealed class DragCamera : Component
{
    /// <summary>1 for each axis that scrolls, else 0.</summary>
    public Vector2 Scale { get; set; } = Vector2.One;

    public SceneObject Content { get; set; }

    /// <summary>Stops a throw.</summary>
    public void Press()
    {
    }
}
