namespace Platform;

/// <summary>A named motion of an object and those below it.</summary>
public class ClipT
{
    public string Name;
    public float Length;
    public bool Loop;
    public List<KeysT> Keys = [];
    public List<CallT> Calls = [];
}
