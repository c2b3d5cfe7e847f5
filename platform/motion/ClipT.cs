namespace Platform;

/// <summary>A named animation of an object and its children.</summary>
public class ClipT
{
    public string Name;
    public float Length;
    public bool Loop;
    public List<KeyframeTrack> Keys = [];
    public List<AnimationEvent> Calls = [];
}
