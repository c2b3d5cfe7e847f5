namespace Platform;

/// <summary>A clip together with the objects that it animates.</summary>
sealed class BoundClip
{
    readonly Track[] tracks;
    readonly AnimationEvent[] events;

    /// <summary>
    /// Skips invalid keyframes, such as those for missing objects. Adds an error message to <paramref name="problems"/>
    /// for each.
    /// </summary>
    internal BoundClip(SceneObject root, ClipT clip, List<string> problems)
    {
        Clip = clip;

        var validTracks = new List<Track>();
        foreach (var keys in clip.Keys)
        {
            try
            {
                validTracks.Add(new Track(root, keys));
            }
            catch (FormatException e)
            {
                problems.Add($"Clip {clip.Name}: {e.Message}");
            }
        }

        tracks = validTracks.ToArray();
        events = clip.Calls.OrderBy(static c => c.T).ToArray();
    }

    internal ClipT Clip { get; }

    bool IsLooping => Clip.Loop && Clip.Length > 0;

    internal void Apply(double time)
    {
        float timeInClip = (float)(IsLooping ? time % Clip.Length : Math.Min(time, Clip.Length));
        foreach (var track in tracks)
            track.Apply(timeInClip);
    }

    internal void Reset()
    {
        foreach (var track in tracks)
            track.Reset();
    }

    /// <summary>
    /// Raises the events between two times. Stops early if an event stops the clip or starts another clip.
    /// </summary>
    internal void RaiseEvents(double after, double upTo, AnimPlayer player)
    {
        foreach (var call in events)
        {
            int dueCount = CountOccurrences(call, upTo) - CountOccurrences(call, after);
            for (int i = 0; i < dueCount; i++)
            {
                if (!player.IsCurrent(this))
                    return;

                call.Do.Run(player.Self);
            }
        }
    }

    /// <summary>
    /// Returns how many times an event should have been raised by this time, including earlier loops.
    /// </summary>
    int CountOccurrences(AnimationEvent call, double time)
    {
        double timeSinceFirst = time + Clock.Tolerance - call.T;
        if (timeSinceFirst < 0)
            return 0;
        return IsLooping ? 1 + (int)(timeSinceFirst / Clip.Length) : 1;
    }
}
