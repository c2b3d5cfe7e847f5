using System.Numerics;

namespace Velmira;

/// <summary>Keeps its object where another camera shows a target, such as a name above a head.</summary>
public class kx_CameraScreenSync : Component
{
    /// <summary>Shows the target.</summary>
    public UiCamera TargetCamera;

    public SceneObject Target;

    /// <summary>Shows this object; without one the first camera of all.</summary>
    public UiCamera SelfCamera;

    /// <summary>Added to the target's place.</summary>
    public Vector3 Offset;

    /// <summary>The target counts as seen between these, in fractions of the camera's picture.</summary>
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
        m_outside = !(viewPosition.X > OutsideViewMin.X && viewPosition.X < OutsideViewMax.X && viewPosition.Y > OutsideViewMin.Y && viewPosition.Y < OutsideViewMax.Y);
        // Pictures are flat, so nothing hides behind a camera: it waits two screens beside.
        var pixel = m_outside ? new Vector2(-2 * Screen.Width, 0) : TargetCamera.ToPixel(Target.WorldPosition + Offset);
        Self.WorldPosition = camera.ToWorld(pixel) with { Z = m_default_pos.Z };
    }

    public bool IsOutside() => m_outside;
}
