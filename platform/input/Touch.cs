using System.Numerics;

namespace Platform;

/// <summary>A finger, or the mouse with its left button down. Positions are pixels from the lower left.</summary>
public readonly record struct Touch(int Id, TouchPhase Phase, Vector2 Position, Vector2 Delta);
