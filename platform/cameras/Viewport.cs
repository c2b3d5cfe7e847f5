using System.Numerics;

namespace Platform;

/// <summary>
/// Limits the camera on the same object to the area between two other objects, which mark the corners.
/// </summary>
public sealed class Viewport : Component
{
    public SceneObject TopLeft { get; set; }

    public SceneObject BottomRight { get; set; }

    /// <summary>The area in pixels.</summary>
    internal Rect Area
    {
        get
        {
            if (TopLeft == null || BottomRight == null)
                return new Rect(0, 0, Screen.Width, Screen.Height);
            var topLeft = GetScreenPosition(TopLeft);
            var bottomRight = GetScreenPosition(BottomRight);
            float width = Math.Max(bottomRight.X - topLeft.X, 0);
            float height = Math.Max(topLeft.Y - bottomRight.Y, 0);
            return new Rect(topLeft.X, bottomRight.Y, width, height);
        }
    }

    /// <summary>
    /// Returns an object's screen position in pixels, as seen by the full-screen camera that draws its layer.
    /// </summary>
    static Vector2 GetScreenPosition(SceneObject corner)
    {
        var screenCenter = new Vector2(Screen.Width / 2f, Screen.Height / 2f);
        return screenCenter - FindFullScreenCameraPosition(corner.Scene, corner.Layer) + corner.WorldMatrix.Translation;
    }

    /// <summary>Returns the position of the camera that draws a layer to the whole screen.</summary>
    static Vector2 FindFullScreenCameraPosition(Scene? scene, string layer)
    {
        DrawList.Refresh();
        foreach (var camera in DrawList.Cameras)
        {
            bool drawsLayer = camera.Self.Scene == scene && camera.Sees == layer;
            if (drawsLayer && IsFullScreen(camera))
                return camera.Self.WorldMatrix.Translation;
        }

        return Vector2.Zero;
    }

    static bool IsFullScreen(UiCamera camera) => camera.Get<Viewport>() == null;
}
