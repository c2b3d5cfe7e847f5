namespace Platform;

/// <summary>A clip bound to the objects that it animates.</summary>
sealed class Motion
{
    readonly Track[] tracks;
    readonly CallT[] calls;

    /// <summary>
    /// Skips keyframes that don't fit the objects, and adds an error message to <paramref name="problems"/> for each.
    /// </summary>
    internal Motion(SceneObject player, ClipT clip, List<string> problems)
    {
        Clip = clip;
        var fitting = new List<Track>();
        foreach (var keys in clip.Keys)
        {
            try
            {
                fitting.Add(new Track(player, keys));
            }
            catch (FormatException e)
            {
                problems.Add($"Clip {clip.Name}: {e.Message}");
            }
        }
        tracks = fitting.ToArray();
        calls = clip.Calls.OrderBy(static c => c.T).ToArray();
    }

    internal ClipT Clip { get; }

    internal void Show(double time)
    {
        float at = (float)(Clip.Loop && Clip.Length > 0 ? time % Clip.Length : Math.Min(time, Clip.Length));
        foreach (var track in tracks)
            track.Show(at);
    }

    internal void Forget()
    {
        foreach (var track in tracks)
            track.Forget();
    }

    /// <summary>
    /// Raises the events between two times. Stops if one of them stops the animation or starts another clip.
    /// </summary>
    internal void RunCalls(double after, double upTo, AnimPlayer player)
    {
        foreach (var call in calls)
        {
            for (int times = Count(call, upTo) - Count(call, after); times > 0; times--)
            {
                if (!player.Plays(this))
                    return;
                call.Do.Run(player.Self);
            }
        }
    }

    /// <summary>Returns how many times an event was due from the start of the clip up to the given time.</summary>
    int Count(CallT call, double time)
    {
        double since = time + Clock.Tolerance - call.T;
        if (since < 0)
            return 0;
        return Clip.Loop && Clip.Length > 0 ? 1 + (int)(since / Clip.Length) : 1;
    }
}
