namespace Platform;

/// <summary>
/// The values of one field over time. Numbers, vectors and colours slide from one to the next, all others jump.
/// </summary>
public class KeysT
{
    /// <summary>From the player's object to the one that moves.</summary>
    public string Path = ".";

    /// <summary>Active, Position, Angles, Scale or Class.Field.</summary>
    public string Field;

    public float[] T;
    public string[] V;
}
