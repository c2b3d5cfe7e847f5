using System.Diagnostics.CodeAnalysis;

namespace Platform;

/// <summary>Plays one clip at a time.</summary>
public sealed class AudioSource : Component
{
    AudioClip clip;
    float volume = 1;
    float pitch = 1;
    PlaybackPosition position;
    bool loop;
    Sound? sound;
    uint voice;
    State state;

    enum State
    {
        Idle,

        /// <summary>The clip hasn't been decoded up to the playback position yet.</summary>
        Waiting,
        Playing,
        Ended,
    }

    /// <summary>The clip to play. Changing it stops the current one.</summary>
    [AllowNull]
    public AudioClip Clip
    {
        get => clip;
        set
        {
            if (!ReferenceEquals(clip, value))
            {
                Stop();
                clip = value!;
            }
        }
    }

    /// <summary>Volume from 0 to 1.</summary>
    public float Volume
    {
        get => volume;
        set
        {
            volume = Math.Clamp(value, 0, 1);
            ApplySettings();
        }
    }

    public float Pitch
    {
        get => pitch;
        set
        {
            pitch = value;
            ApplySettings();
        }
    }

    public bool Loop
    {
        get => loop;
        set
        {
            loop = value;
            ApplySettings();
        }
    }

    /// <summary>
    /// The position that is audible while the current frame is visible, in seconds. Accounts for skipped frames and the
    /// device's latency. Doesn't change during a frame.
    /// </summary>
    public float Time
    {
        get => (float)position.ClampedSeconds;
        set
        {
            position = new PlaybackPosition(Math.Clamp(value, 0, clip == null ? 0 : clip.Length));
            if (IsPlaying)
                PlayFromPosition();
        }
    }

    public bool IsPlaying => state != State.Idle;

    /// <summary>Plays the clip from the beginning.</summary>
    public void Play()
    {
        position = default;
        PlayFromPosition();
        if (IsPlaying)
            AudioDevice.ClipStarted?.Invoke(clip.Name);
    }

    public void Stop()
    {
        position = default;
        Release();
    }

    public void Pause()
    {
        if (voice != 0)
            AudioDevice.Pause(voice);
        state = State.Idle;
    }

    /// <summary>Continues playing at <see cref="Time"/>.</summary>
    public void Resume()
    {
        if (!IsPlaying)
            PlayFromPosition();
    }

    /// <summary>The position reported by the device, or null. See <see cref="AudioDevice.GetPosition"/>.</summary>
    internal double? AudiblePosition => voice == 0 ? null : AudioDevice.GetPosition(voice, pitch);

    internal void UpdatePlayback()
    {
        switch (state)
        {
            case State.Waiting:
                PlayWhenReady();
                break;
            case State.Playing:
                Advance();
                break;
            case State.Ended:
                Release();
                break;
            default:
                break;
        }
    }

    /// <summary>Stops playing and frees the voice, but keeps the position for <see cref="Resume"/>.</summary>
    internal void Release()
    {
        state = State.Idle;
        AudioDevice.Remove(this);

        if (voice != 0)
        {
            AudioDevice.DeleteVoice(voice);
            voice = 0;
        }

        if (sound != null)
        {
            sound = null;
            clip.ReleaseSound();
        }
    }

    private protected override void OnHiddenOrDestroyed() => Stop();

    void PlayFromPosition()
    {
        if (clip == null || !Self.IsShown)
            return;

        position = new PlaybackPosition(Time);
        AudioDevice.Add(this);
        if (AudioDevice.IsSilent)
        {
            state = State.Playing;
            return;
        }

        if (voice == 0 && !TryCreateVoice())
            return;

        // Stay silent until the sound has been decoded up to the new position.
        AudioDevice.Pause(voice);
        state = State.Waiting;
        PlayWhenReady();
    }

    /// <summary>Creates the voice. Returns false if the device can't play more sounds.</summary>
    bool TryCreateVoice()
    {
        sound = clip.AcquireSound();
        voice = AudioDevice.CreateVoice(sound.Buffer);
        if (voice == 0)
        {
            Release();
            return false;
        }

        ApplySettings();
        return true;
    }

    void Advance()
    {
        bool hasEnded;

        if (AudioDevice.IsSilent)
        {
            double? next = GetNextSilentPosition();
            position = new PlaybackPosition(next ?? clip.Length);
            hasEnded = next == null;
        }
        else
        {
            double? audible = AudiblePosition;
            double? loopLength = loop ? clip.Length : null;
            position.Update(audible, AudioDevice.ElapsedSeconds * pitch, loopLength);

            // The device mixes sound ahead of time, so the end of the clip may not be audible yet.
            bool isMixedToEnd = audible == null;
            hasEnded = isMixedToEnd && position.Seconds >= clip.Length;
        }

        if (hasEnded)
        {
            position = new PlaybackPosition(clip.Length);
            state = State.Ended;
        }
    }

    /// <summary>
    /// Returns the next playback position, or null at the end of the clip. Used while there is no device.
    /// </summary>
    double? GetNextSilentPosition()
    {
        double next = position.Seconds + (Clock.UnscaledDelta * pitch);
        if (loop)
            return next % clip.Length;
        // The sum of the frame times isn't exact, so allow for a small error.
        return next > clip.Length - Clock.Tolerance ? null : next;
    }

    void ApplySettings()
    {
        if (voice != 0)
        {
            AudioDevice.SetVolume(voice, volume);
            AudioDevice.SetPitch(voice, pitch);
            AudioDevice.SetLoop(voice, loop);
        }
    }

    void PlayWhenReady()
    {
        int sample = Math.Min((int)MathF.Round(Time * clip.Rate), clip.SampleCount - 1);
        if (sound!.IsDecoded(sample))
        {
            AudioDevice.Seek(voice, sample);
            AudioDevice.Play(voice);
            state = State.Playing;
        }
    }
}
