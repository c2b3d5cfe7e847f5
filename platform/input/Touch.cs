using System.Numerics;

namespace Platform;

/// <summary>
/// A touch, or the mouse while its left button is down. Positions are in pixels, as in <see
/// cref="Input.MousePosition"/>.
/// </summary>
public readonly record struct Touch(int Id, TouchPhase Phase, Vector2 Position, Vector2 Delta)
{
    /// <summary>Whether the touch has just ended or been canceled.</summary>
    public bool HasEnded => Phase is TouchPhase.Ended or TouchPhase.Canceled;
}
