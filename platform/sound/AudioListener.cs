namespace Platform;

/// <summary>Marks the object that hears. Sounds have no place, so it changes nothing.</summary>
public sealed class AudioListener : Component
{
}
