namespace Platform;

/// <summary>Lets the camera on its object draw only between two corners.</summary>
public sealed class Viewport : Component
{
    public SceneObject TopLeft { get; set; }

    public SceneObject BottomRight { get; set; }
}
