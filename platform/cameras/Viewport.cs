using System.Numerics;

namespace Platform;

/// <summary>Lets the camera on its object draw only between two corners.</summary>
public sealed class Viewport : Component
{
    public SceneObject TopLeft { get; set; }

    public SceneObject BottomRight { get; set; }

    /// <summary>In pixels of the screen.</summary>
    internal Rect Area
    {
        get
        {
            if (TopLeft == null || BottomRight == null)
                return new Rect(0, 0, Screen.Width, Screen.Height);
            var (a, b) = (GetPixel(TopLeft), GetPixel(BottomRight));
            return new Rect(a.X, b.Y, Math.Max(b.X - a.X, 0), Math.Max(a.Y - b.Y, 0));
        }
    }

    /// <summary>A corner lies where the camera without a viewport shows it.</summary>
    static Vector2 GetPixel(SceneObject corner)
    {
        DrawList.Refresh();
        var origin = new Vector2(Screen.Width / 2f, Screen.Height / 2f);
        foreach (var camera in DrawList.Cameras)
        {
            if (camera.Self.Scene == corner.Scene && camera.Sees == corner.Layer && camera.Get<Viewport>() == null)
            {
                origin -= camera.Self.World.Translation;
                break;
            }
        }
        return origin + corner.World.Translation;
    }
}
