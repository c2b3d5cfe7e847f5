namespace Platform;

/// <summary>Plays the clips of an object.</summary>
public sealed class AnimPlayer : Component
{
    /// <summary>The name of the set of clips, by which code tells one motion from another.</summary>
    public string SetName { get; set; } = "";

    /// <summary>Plays the first clip whenever the object is shown or the player is enabled.</summary>
    public bool AutoPlay { get; set; } = true;

    /// <summary>Moves also while the time scale is 0.</summary>
    public bool RealTime { get; set; }

    public List<ClipT> Clips { get; set; } = [];

    public bool Playing { get; private set; }

    /// <summary>The name of the current clip, or null.</summary>
    public string Current { get; private set; }

    public float Time { get; set; }

    /// <summary>1 at the end of the clip; a looping one counts on.</summary>
    public float NormalizedTime => 1;

    /// <summary>Starts a clip from its beginning, the first one without a name. False when there is none.</summary>
    public bool Play(string? clip = null) => false;

    public void Stop()
    {
    }
}
