using System.Numerics;

namespace Platform;

public sealed class DragObject : Component
{
    public Event DragStart = new();

    public Event DragEnd = new();

    internal void Move(Vector2 delta)
    {
        var parentWorld = Self.Parent == null ? Matrix3x2.Identity : Self.Parent.WorldMatrix;
        if (Matrix3x2.Invert(parentWorld, out var inverse))
            Self.Position += new Vector3(Vector2.TransformNormal(delta, inverse), 0);
    }
}
