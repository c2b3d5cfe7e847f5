using System.Numerics;

namespace Velmira;

/// <summary>
/// Keeps its object at the screen position of a target shown by another camera, for example to display a name above a
/// character.
/// </summary>
public class kx_CameraScreenSync : Component
{
    /// <summary>The camera that shows the target.</summary>
    public UiCamera TargetCamera;

    public SceneObject Target;

    /// <summary>The camera that shows this object. Defaults to the first one found.</summary>
    public UiCamera SelfCamera;

    /// <summary>Offset from the target's position.</summary>
    public Vector3 Offset;

    /// <summary>Bounds within which the target is considered visible, in fractions of the camera's view.</summary>
    public Vector2 OutsideViewMin = new(-0.2f, -0.2f), OutsideViewMax = new(1.2f, 1.2f);

    Vector3 m_default_pos;
    bool m_outside;

    protected override void OnStart() => m_default_pos = Self.WorldPosition;

    protected override void OnFixedStep()
    {
        if (Target == null || TargetCamera == null)
            return;

        var camera = SelfCamera != null ? SelfCamera : SceneObject.Find<UiCamera>();
        var viewPosition = TargetCamera.ToView(Target.WorldPosition);
        m_outside = !IsInView(viewPosition);

        var offScreenPixel = new Vector2(-2 * Screen.Width, 0);
        var pixel = m_outside ? offScreenPixel : TargetCamera.ToPixel(Target.WorldPosition + Offset);
        Self.WorldPosition = camera.ToWorld(pixel) with { Z = m_default_pos.Z };
    }

    public bool IsOutside() => m_outside;

    bool IsInView(Vector2 position) =>
        position.X > OutsideViewMin.X && position.X < OutsideViewMax.X && position.Y > OutsideViewMin.Y && position.Y < OutsideViewMax.Y;
}
