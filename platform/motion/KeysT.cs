namespace Platform;

/// <summary>
/// The keyframes of one field. Numbers, vectors and colours are interpolated; other values change at the keyframe.
/// </summary>
public class KeysT
{
    /// <summary>Path from the object with the <see cref="AnimPlayer"/> to the animated object.</summary>
    public string Path = ".";

    /// <summary>
    /// <c>Active</c>, <c>Position</c>, <c>Angles</c>, <c>Scale</c>, or a field of a component like <c>Sprite.Alpha</c>.
    /// </summary>
    public string Field;

    public float[] T;
    public string[] V;
}
