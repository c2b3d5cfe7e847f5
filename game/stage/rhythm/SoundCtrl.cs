namespace Velmira;

/// <summary>One channel of the rhythm part. It can hold a hit sound ready, so that a tap is heard at once.</summary>
public class SoundCtrl
{
    /// <summary>Where in its clip a hit sound waits.</summary>
    const float HoldPosition = 0.01f;

    public string Name = "";
    public AudioSource Audio;
    public float Volume = 1;
    public bool FadeExec;
    public float FadeVolume = 1;
    public float FadeAdd;

    /// <summary>The channel plays a hit sound, which goes from held to released to measured.</summary>
    public bool RhythmUse;
    public bool RhythmPrePlayed, RhythmPlayed, RhythmDelayed;
    public double RhythmPlayReqTime;
    public float RhythmPlayTime;
    public float RhythmPlayDelayTime;

    /// <summary>The source's volume when the fade began.</summary>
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

    /// <summary>Falls silent from the volume that is heard now, then stops.</summary>
    public void FadeStop(float fade_time)
    {
        if (Audio == null)
            return;
        fadeStartVolume = Audio.Volume;
        FadeVolume = 1;
        FadeAdd = -1 / fade_time;
        FadeExec = true;
    }

    public void ReStart()
    {
        Stop();
        FadeExec = false;
    }

    /// <summary>Starts a hit sound unheard; the next step holds it.</summary>
    public void PrePlayRhythm()
    {
        if (Audio == null || Audio.IsPlaying)
            return;
        RhythmUse = true;
        RhythmPrePlayed = RhythmPlayed = RhythmDelayed = false;
        Start(0);
    }

    /// <summary>Lets the held sound go.</summary>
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

    /// <summary>Whether a hit sound is held.</summary>
    public bool IsRhythmPrePlay() => RhythmUse && RhythmPrePlayed && !RhythmPlayed;

    /// <summary>Seconds from the release of the hit sound until it was heard; 0 while that is not known.</summary>
    public float GetRhythmDelayTime() => RhythmUse && RhythmDelayed ? RhythmPlayDelayTime : 0;

    public void UpdateSub(float delta_time)
    {
        if (FadeExec)
            UpdateFade(delta_time);
        if (!RhythmUse || !IsPlaying())
            return;
        if (!RhythmPrePlayed)
        {
            // Not by its time: that tells what is heard, which wireless headphones may delay longer than a note has left.
            Audio.Pause();
            Audio.Time = HoldPosition;
            RhythmPrePlayed = true;
        }
        else if (RhythmPlayed && !RhythmDelayed && Audio.Time > RhythmPlayTime)
        {
            RhythmPlayDelayTime = (float)(Clock.Real - RhythmPlayReqTime);
            RhythmDelayed = true;
        }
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
