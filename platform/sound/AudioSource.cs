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
        Silent,

        /// <summary>The music at this place is still being decoded.</summary>
        Waiting,
        Playing,
        Ended,
    }

    /// <summary>Another clip stops the one that plays; null lets go of it.</summary>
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

    /// <summary>0 to 1.</summary>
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
    /// The second that is heard while the frame is seen, also when frames were left out or the sound takes a while to the ear.
    /// It stands still during a frame.
    /// </summary>
    public float Time
    {
        get => (float)position.Visible;
        set
        {
            position = new PlaybackPosition(Math.Clamp(value, 0, clip == null ? 0 : clip.Length));
            if (IsPlaying)
                Begin();
        }
    }

    public bool IsPlaying => state != State.Silent;

    /// <summary>Plays from the beginning.</summary>
    public void Play()
    {
        position = default;
        Begin();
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
        state = State.Silent;
    }

    /// <summary>Plays on from <see cref="Time"/>.</summary>
    public void Resume()
    {
        if (!IsPlaying)
            Begin();
    }

    /// <summary>What the device tells, see <see cref="AudioDevice.Position"/>.</summary>
    internal double? AudiblePosition => voice == 0 ? null : AudioDevice.Position(voice, pitch);

    internal void UpdatePosition()
    {
        if (state == State.Ended)
        {
            Release();
        }
        else if (state == State.Waiting)
        {
            PlayWhenReady();
        }
        else if (state == State.Playing)
        {
            double? audible = AudioDevice.IsSilent ? AdvanceSilently() : AudiblePosition;
            if (AudioDevice.IsSilent)
                position = new PlaybackPosition(audible ?? clip.Length);
            else
                position.Update(audible, AudioDevice.ElapsedSeconds * pitch, loop ? clip.Length : 0);
            if (audible == null && position.Seconds >= clip.Length)
            {
                position = new PlaybackPosition(clip.Length);
                state = State.Ended;
            }
        }
    }

    /// <summary>Lets go of the device; <see cref="Resume"/> plays on.</summary>
    internal void Release()
    {
        state = State.Silent;
        AudioDevice.Remove(this);
        if (voice != 0)
        {
            AudioDevice.End(voice);
            voice = 0;
        }
        if (sound != null)
        {
            sound = null;
            clip.Release();
        }
    }

    private protected override void OnDeactivated() => Stop();

    void Begin()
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
        if (voice == 0)
        {
            sound = clip.Use();
            voice = AudioDevice.CreateVoice(sound.Buffer);
            if (voice == 0)
            {
                Release();
                return;
            }
            ApplySettings();
        }
        AudioDevice.Pause(voice);
        state = State.Waiting;
        PlayWhenReady();
    }

    /// <summary>The place after a frame in which nobody heard it; null at the end.</summary>
    double? AdvanceSilently()
    {
        double next = position.Seconds + (Clock.UnscaledDelta * pitch);
        if (loop)
            return next % clip.Length;
        // Frames add up to a length only nearly.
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
            AudioDevice.SetPosition(voice, sample);
            AudioDevice.Play(voice);
            state = State.Playing;
        }
    }
}
