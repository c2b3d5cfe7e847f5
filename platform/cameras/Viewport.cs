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
            var (a, b) = (Pixel(TopLeft), Pixel(BottomRight));
            return new Rect(a.X, b.Y, Math.Max(b.X - a.X, 0), Math.Max(a.Y - b.Y, 0));
        }
    }

    /// <summary>A corner lies where the camera without a viewport shows it.</summary>
    static Vector2 Pixel(SceneObject corner)
    {
        DrawList.Refresh();
        var middle = new Vector2(Screen.Width / 2f, Screen.Height / 2f);
        foreach (var camera in DrawList.Cameras)
        {
            if (camera.Self.Scene == corner.Scene && camera.Sees == corner.Layer && camera.Get<Viewport>() == null)
            {
                middle -= camera.Self.World.Translation;
                break;
            }
        }
        return middle + corner.World.Translation;
    }
}
