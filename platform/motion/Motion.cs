namespace Platform;

/// <summary>A clip bound to the objects of one player.</summary>
sealed class Motion
{
    readonly Track[] tracks;
    readonly CallT[] calls;

    /// <summary>Keys that don't fit the objects are left out and told in the list.</summary>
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

    /// <summary>Runs the calls between two times until one of them changes what the player plays.</summary>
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

    /// <summary>How often a call was due from the start to a time.</summary>
    int Count(CallT call, double time)
    {
        double since = time + Clock.Tolerance - call.T;
        if (since < 0)
            return 0;
        return Clip.Loop && Clip.Length > 0 ? 1 + (int)(since / Clip.Length) : 1;
    }
}
