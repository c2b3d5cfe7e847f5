namespace Platform;

/// <summary>Plays one clip at a time.</summary>
public sealed class AudioSource : Component
{
    AudioClip clip;
    float volume = 1;
    float pitch = 1;
    float time;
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

    /// <summary>Another clip stops the one that plays.</summary>
    public AudioClip Clip
    {
        get => clip;
        set
        {
            if (!ReferenceEquals(clip, value))
            {
                Stop();
                clip = value;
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
            Tune();
        }
    }

    public float Pitch
    {
        get => pitch;
        set
        {
            pitch = value;
            Tune();
        }
    }

    public bool Loop
    {
        get => loop;
        set
        {
            loop = value;
            Tune();
        }
    }

    /// <summary>The position in seconds. It stands still during a frame.</summary>
    public float Time
    {
        get => time;
        set
        {
            time = Math.Clamp(value, 0, clip == null ? 0 : clip.Length);
            if (IsPlaying)
                Begin();
        }
    }

    public bool IsPlaying => state != State.Silent;

    /// <summary>Plays from the beginning.</summary>
    public void Play()
    {
        time = 0;
        Begin();
        if (IsPlaying)
            AudioDevice.Started?.Invoke(clip.Name);
    }

    public void Stop()
    {
        time = 0;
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

    internal void ReadPosition()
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
            int sample = AudioDevice.Position(voice);
            if (sample < 0)
            {
                time = clip.Length;
                state = State.Ended;
            }
            else
            {
                Follow((float)sample / clip.Rate);
            }
        }
    }

    private protected override void OnGone() => Stop();

    /// <summary>
    /// Hardware moves on in steps longer than a frame, so the frames count the time and are led after the
    /// sound gently; only a jump (a loop, a long pause of the program) is taken over as it is.
    /// </summary>
    void Follow(float heard)
    {
        const float Jump = 0.1f;
        if (AudioDevice.ByFrames)
        {
            time = heard;
            return;
        }
        float counted = time + (Clock.RealDelta * pitch);
        float off = heard - counted;
        if (MathF.Abs(off) < Jump)
            time = Math.Clamp(counted + (off * 0.1f), time, clip.Length);
        else if (off > 0 || (loop && -off > clip.Length / 2))
            time = heard;
    }

    void Begin()
    {
        if (clip == null || !Self.Shown)
            return;
        if (voice == 0)
        {
            sound = clip.Use();
            voice = AudioDevice.Begin(this, sound.Buffer);
            if (voice == 0)
            {
                Release();
                return;
            }
            Tune();
        }
        AudioDevice.Pause(voice);
        state = State.Waiting;
        PlayWhenReady();
    }

    void Tune()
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
        int sample = Math.Min((int)MathF.Round(time * clip.Rate), clip.Samples - 1);
        if (sound!.Ready(sample))
        {
            AudioDevice.SetPosition(voice, sample);
            AudioDevice.Play(voice);
            state = State.Playing;
        }
    }

    void Release()
    {
        state = State.Silent;
        if (voice != 0)
        {
            AudioDevice.End(this, voice);
            voice = 0;
        }
        if (sound != null)
        {
            sound = null;
            clip.Drop();
        }
    }
}
