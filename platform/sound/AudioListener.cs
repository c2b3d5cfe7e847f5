namespace Platform;

/// <summary>Marks the listener in scene files. It has no effect, because sounds have no position.</summary>
public sealed class AudioListener : Component
{
}
