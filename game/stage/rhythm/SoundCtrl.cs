namespace Velmira;

/// <summary>A sound channel of the rhythm game. Hit sounds can be prepared, so that they play without delay.</summary>
public class SoundCtrl
{
    /// <summary>Position at which a prepared hit sound is paused, in seconds.</summary>
    const float PausePositionSeconds = 0.01f;

    public string Name = "";
    public AudioSource Audio;
    public float Volume = 1;
    public bool FadeExec;
    public float FadeVolume = 1;
    public float FadeAdd;

    /// <summary>Whether the channel is used for a hit sound.</summary>
    public bool RhythmUse;

    // Whether the hit sound has been prepared and played, and whether its latency has been measured.
    public bool RhythmPrePlayed, RhythmPlayed, RhythmDelayed;

    /// <summary>Value of <see cref="Clock.Real"/> when the hit sound was played.</summary>
    public double RhythmPlayReqTime;

    /// <summary>Playback position from which the prepared hit sound was resumed, in seconds.</summary>
    public float RhythmPlayTime;

    /// <summary>Latency of the hit sound: time between starting it and hearing it, in seconds.</summary>
    public float RhythmPlayDelayTime;

    float fadeStartVolume;

    public void Init(AudioSource source) => Audio = source;

    public void SetAudio(AudioClipInfo entry)
    {
        Name = entry.Name;
        Volume = entry.Volume;
        if (Audio != null)
            Audio.Clip = entry.Clip;
    }

    public void Play()
    {
        if (Audio == null || Audio.IsPlaying)
            return;
        RhythmUse = false;
        Start(Volume);
    }

    public void Stop()
    {
        if (Audio != null)
            Audio.Stop();
    }

    public void Pause(bool enable)
    {
        if (Audio == null)
            return;

        if (enable)
            Audio.Pause();
        else
            Audio.Resume();
    }

    public bool IsPlaying() => Audio != null && Audio.IsPlaying;

    public float GetTime() => Audio == null ? 0 : Audio.Time;

    public void SetTime(float time)
    {
        if (Audio != null)
            Audio.Time = time;
    }

    public float GetLength() => Audio == null || Audio.Clip == null ? 0 : Audio.Clip.Length;

    public string GetName() => Name;

    public void EnableLoop(bool enable)
    {
        if (Audio != null)
            Audio.Loop = enable;
    }

    public void SetVolume(float volume)
    {
        if (Audio != null)
            Audio.Volume = Volume * volume;
    }

    /// <summary>Fades out from the current volume, then stops.</summary>
    public void FadeStop(float fade_time)
    {
        if (Audio == null)
            return;

        fadeStartVolume = Audio.Volume;
        FadeVolume = 1;
        FadeAdd = -1 / fade_time;
        FadeExec = true;
    }

    /// <summary>Stops the sound and its fade-out.</summary>
    public void ReStart()
    {
        Stop();
        FadeExec = false;
    }

    /// <summary>Prepares a hit sound: plays it silently until the next update pauses it.</summary>
    public void PrePlayRhythm()
    {
        if (Audio == null || Audio.IsPlaying)
            return;

        RhythmUse = true;
        // None of the steps have happened yet. The next update sets RhythmPrePlayed.
        RhythmPrePlayed = RhythmPlayed = RhythmDelayed = false;
        Start(volume: 0);
    }

    /// <summary>Plays the prepared hit sound.</summary>
    public void PlayRhythm()
    {
        if (Audio == null || Audio.IsPlaying)
            return;

        RhythmPlayReqTime = Clock.Real;
        RhythmPlayTime = Audio.Time;
        RhythmPlayed = true;
        Audio.Volume = Volume;
        Audio.Resume();
    }

    /// <summary>Returns whether a hit sound is ready to play.</summary>
    public bool IsRhythmPrePlay() => RhythmUse && RhythmPrePlayed && !RhythmPlayed;

    /// <summary>Returns the latency of the hit sound in seconds, or 0 if it hasn't been measured yet.</summary>
    public float GetRhythmDelayTime() => RhythmUse && RhythmDelayed ? RhythmPlayDelayTime : 0;

    /// <summary>
    /// Called once per frame. Updates the fade-out and the phases of a hit sound: it starts silently, pauses until the
    /// hit, and then resumes. At the end, its latency is measured.
    /// </summary>
    public void UpdateSub(float delta_time)
    {
        if (FadeExec)
            UpdateFade(delta_time);
        if (!RhythmUse || !IsPlaying())
            return;

        if (!RhythmPrePlayed)
        {
            PauseUntilHit();
            return;
        }

        // When the position advances after the hit, the sound can be heard.
        bool needsLatency = RhythmPlayed && !RhythmDelayed;
        if (needsLatency && Audio.Time > RhythmPlayTime)
            MeasureLatency();
    }

    /// <summary>
    /// Pauses a hit sound that <see cref="PrePlayRhythm"/> has started silently. At the hit, resuming it is faster than
    /// starting it.
    /// </summary>
    void PauseUntilHit()
    {
        // Do this even if the device hasn't started playing the sound. With wireless headphones, waiting for that could
        // take longer than the note needs to reach the marker.
        Audio.Pause();
        Audio.Time = PausePositionSeconds;
        RhythmPrePlayed = true;
    }

    void MeasureLatency()
    {
        RhythmPlayDelayTime = (float)(Clock.Real - RhythmPlayReqTime);
        RhythmDelayed = true;
    }

    void Start(float volume)
    {
        FadeExec = false;
        FadeVolume = 1;
        Audio.Volume = volume;
        Audio.Play();
    }

    void UpdateFade(float delta_time)
    {
        FadeVolume = Math.Max(FadeVolume + (FadeAdd * delta_time), 0);
        Audio.Volume = fadeStartVolume * FadeVolume;
        if (FadeVolume == 0)
            ReStart();
    }
}
