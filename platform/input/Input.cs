using System.Numerics;

namespace Platform;

/// <summary>What the player does with fingers, mouse and keys in this frame.</summary>
public static class Input
{
    public static Touch[] Touches => [];

    /// <summary>The pointer, in pixels from the lower left.</summary>
    public static Vector2 Mouse => default;

    public static bool Held(Key key) => false;

    /// <summary>Pressed in this frame.</summary>
    public static bool Down(Key key) => false;

    /// <summary>Released in this frame.</summary>
    public static bool Up(Key key) => false;

    /// <summary>The object of the topmost collider at a pixel, or null.</summary>
    public static SceneObject Pick(Vector2 pixel) => null!;

    internal static void Read()
    {
    }
}
