namespace Platform;

/// <summary>
/// The keyframes of one field. Numbers, vectors and colors are interpolated. Other values change at each keyframe.
/// </summary>
public class KeyframeTrack
{
    /// <summary>Path from the object with the <see cref="AnimPlayer"/> to the animated object.</summary>
    public string Path = ".";

    /// <summary>
    /// The field to animate: <c>Active</c>, <c>Position</c>, <c>Angles</c>, <c>Scale</c> or a component's field, such
    /// as <c>Sprite.Alpha</c>.
    /// </summary>
    public string Field;

    /// <summary>Times in seconds, in ascending order.</summary>
    public float[] T;

    /// <summary>The value at each time.</summary>
    public string[] V;
}
