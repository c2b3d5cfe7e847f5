namespace Velmira.Tests;

public sealed class SoundTests : IDisposable
{
    const int SampleRate = 44100, SamplesPerFrame = SampleRate / 60;
    const double FrameLength = (double)SamplesPerFrame / SampleRate;

    /// <summary>Length of the source's clip in frames.</summary>
    const int ClipFrames = 4;

    const double Tolerance = 1e-6;

    readonly SceneObject player;
    readonly AudioSource source;

    public SoundTests()
    {
        World.Reset();
        player = new SceneObject("player");
        source = player.Add<AudioSource>();
        source.Clip = AudioClip.Open("Sound/ramp.wav", CreateRamp(SamplesPerFrame * ClipFrames));
    }

    public void Dispose() => World.Reset();

    [Fact]
    public void A_sound_advances_with_the_frames_and_stays_at_its_end_for_one_frame()
    {
        source.Play();
        Assert.Equal(0, source.Time);
        Assert.True(source.IsPlaying);

        RunFrames(ClipFrames - 1);
        Assert.Equal((ClipFrames - 1) * FrameLength, source.Time, Tolerance);

        RunFrames(1);
        Assert.Equal(source.Clip.Length, source.Time);
        Assert.True(source.IsPlaying);

        RunFrames(1);
        Assert.Equal(source.Clip.Length, source.Time);
        Assert.False(source.IsPlaying);
    }

    [Fact]
    public void A_paused_sound_keeps_its_time_and_resumes_at_the_time_that_was_set()
    {
        source.Play();
        RunFrames(1);

        source.Pause();
        RunFrames(5);
        Assert.Equal(FrameLength, source.Time, Tolerance);
        Assert.False(source.IsPlaying);

        source.Time = (float)(2 * FrameLength);
        Assert.Equal(2 * FrameLength, source.Time, Tolerance);
        source.Resume();
        RunFrames(1);
        Assert.Equal(3 * FrameLength, source.Time, Tolerance);
    }

    [Fact]
    public void A_stopped_sound_returns_to_its_beginning()
    {
        source.Play();
        RunFrames(1);

        source.Stop();

        Assert.Equal(0, source.Time);
        Assert.False(source.IsPlaying);
    }

    [Fact]
    public void Changing_the_clip_stops_the_sound()
    {
        source.Play();

        source.Clip = AudioClip.Open("Sound/other.wav", CreateRamp(SamplesPerFrame));

        Assert.False(source.IsPlaying);
    }

    [Fact]
    public void A_looping_sound_starts_again()
    {
        source.Loop = true;
        source.Play();

        RunFrames(ClipFrames + 2);

        Assert.True(source.IsPlaying);
        Assert.Equal(2 * FrameLength, source.Time, Tolerance);
    }

    [Fact]
    public void A_sound_continues_at_its_position_when_a_device_is_connected()
    {
        // Without a device, the position advances with the frames.
        source.Play();
        RunFrames(1);

        using var device = new LoopbackDevice();

        AssertPlaysUpToFrame(2, device);
    }

    [Fact]
    public void A_sound_continues_at_its_position_when_the_device_is_removed()
    {
        // The device is removed at the end of this block.
        using (new LoopbackDevice())
        {
            source.Play();
            source.Time = (float)(2 * FrameLength);
        }

        RunFrames(1);

        Assert.Equal(3 * FrameLength, source.Time, Tolerance);
    }

    [Fact]
    public void A_paused_sound_stays_paused_on_a_new_device_until_it_is_resumed()
    {
        source.Play();
        RunFrames(2);
        source.Pause();

        using var device = new LoopbackDevice();
        short lastSample = device.ReadSamples(SamplesPerFrame)[^1];
        // Silence, except for dithering
        Assert.InRange(lastSample, -1, 1);

        source.Resume();
        AssertPlaysUpToFrame(3, device);
    }

    [Fact]
    public void A_stalled_device_does_not_block_sounds_for_long()
    {
        using var device = new LoopbackDevice();
        source.Play();
        device.ReadSamples(SamplesPerFrame);

        // The sound lasts only a few frames. From now on, the game runs, but the device plays nothing.
        RunFrames(30);
        Assert.True(source.IsPlaying, "After half a second, the device may only be late.");
        RunFrames(40);
        Assert.False(source.IsPlaying, "After more than a second, the sound must end without the device.");
    }

    [Fact]
    public void Hiding_an_object_stops_its_sound_after_OnDisable()
    {
        bool isPlayingInOnDisable = false;
        player.Add<DisableAction>().Do = () => isPlayingInOnDisable = source.IsPlaying;
        source.Play();

        player.SetActive(false);

        Assert.True(isPlayingInOnDisable);
        Assert.False(source.IsPlaying);
    }

    [Fact]
    public void A_hidden_object_plays_no_sound()
    {
        player.SetActive(false);
        source.Play();
        Assert.False(source.IsPlaying);
    }

    /// <summary>A regression test: the decoder's own seek function never returns for this position.</summary>
    [Fact]
    public void A_song_can_start_at_any_position_while_it_is_being_decoded()
    {
        const int MinAudibleSample = 100;
        string file = Path.Combine(AppContext.BaseDirectory, "../../../../content/songs/BGM_3.ogg");
        source.Clip = AudioClip.Open("Sound/BGM_3.ogg", File.ReadAllBytes(file));
        using var device = new LoopbackDevice();

        source.Time = 2;
        // Play would start from the beginning.
        source.Resume();

        // The song starts as soon as another thread has decoded it up to this position.
        bool isAudible = false;
        for (int i = 0; i < 10_000 && !isAudible; i++)
        {
            RunFrames(1);
            isAudible = Array.Exists(device.ReadSamples(SamplesPerFrame), static sample => Math.Abs((int)sample) > MinAudibleSample);
            Thread.Sleep(5);
        }

        Assert.True(isAudible, "The song never started.");
    }

    [Fact]
    public void Corrupted_sound_files_are_rejected()
    {
        Assert.Throws<InvalidDataException>(() => AudioClip.Open("a.ogg", "OggS and nothing more"u8.ToArray()));

        byte[] truncated = CreateRamp(sampleCount: 100)[..30];
        Assert.Throws<InvalidDataException>(() => AudioClip.Open("a.wav", truncated));
    }

    /// <summary>The device reports its position in steps. Frames are a bit late, and the game freezes once.</summary>
    [Theory]
    [InlineData(0.005)]
    [InlineData(0.023)]
    [InlineData(0.046)]
    public void Playback_time_is_smooth_and_within_a_frame_of_the_audible_sound(double deviceStep)
    {
        // Sound devices have their own clock, which is never exact.
        const double DeviceSpeed = 1.002;
        const int FrozenFrame = 600;
        // During the first second, the playback time may still adapt to the device.
        const int FirstSmoothFrame = 61;
        var window = new SimulatedWindow();
        var position = new PlaybackPosition(0);

        for (int frame = 0; frame < 1200; frame++)
        {
            double previousDueTime = window.DueTime;
            double previousPosition = position.Seconds;

            if (frame == FrozenFrame)
                window.Freeze(seconds: 0.3);
            // Each frame is up to 3 milliseconds late.
            window.RunFrame(lateness: frame % 7 * 0.0005);

            // The game needs the position that was audible when the frame was due, not when it actually ran.
            double timeSinceDue = window.Now - window.DueTime;
            double audible = GetReportedTime(window.Now * DeviceSpeed, deviceStep) - timeSinceDue;
            position.Update(audible, elapsed: window.DueTime - previousDueTime, loopLength: null);

            double exactPosition = window.DueTime * DeviceSpeed;
            Assert.InRange(position.Seconds, exactPosition - FrameLength, exactPosition + FrameLength);
            if (frame >= FirstSmoothFrame && frame != FrozenFrame)
                Assert.InRange(position.Seconds - previousPosition, 0.5 * FrameLength, 1.5 * FrameLength);
        }
    }

    [Fact]
    public void Playback_time_follows_the_device_after_the_window_was_minimized()
    {
        var position = new PlaybackPosition(20);
        position.Update(audible: 20.01, elapsed: FrameLength, loopLength: null);

        // Six seconds have passed, but the device has hardly played anything.
        position.Update(audible: 20.1, elapsed: 6, loopLength: null);

        Assert.Equal(20.1, position.Seconds, Tolerance);
    }

    [Fact]
    public void Playback_time_waits_until_a_resumed_sound_is_audible()
    {
        const double Start = 20, DeviceDelay = 0.06;
        var position = new PlaybackPosition(Start);

        // At first, the speakers are still silent, so the device reports positions before the start.
        for (double audibleTime = Start - DeviceDelay; audibleTime < Start + 1; audibleTime += FrameLength)
        {
            position.Update(audibleTime, FrameLength, loopLength: null);
            Assert.Equal(Math.Max(audibleTime, Start), position.ClampedSeconds, Tolerance);
        }
    }

    /// <summary>Plays the sound for the length of a frame and checks the position at the end.</summary>
    static void AssertPlaysUpToFrame(int frame, LoopbackDevice device)
    {
        // The value of each sample in the clip is its index. The device may be a few samples behind.
        short lastSample = device.ReadSamples(SamplesPerFrame)[^1];
        Assert.InRange(lastSample, (frame - 0.1) * SamplesPerFrame, frame * SamplesPerFrame);
    }

    /// <summary>
    /// Returns how many seconds of sound have been audible according to the device. Increases in steps, because devices
    /// mix sound in blocks.
    /// </summary>
    static double GetReportedTime(double playedTime, double step)
    {
        // Sound is mixed this long before it is audible.
        const double Delay = 0.04;
        double mixedTime = Math.Floor((playedTime + Delay) / step) * step;
        return mixedTime - Delay;
    }

    static void RunFrames(int count)
    {
        for (int i = 0; i < count; i++)
        {
            World.RunStepsBeforeDrawing();
            World.RunStepsAfterDrawing();
        }
    }

    /// <summary>Creates a WAV file in which the value of each sample is its index.</summary>
    static byte[] CreateRamp(int sampleCount)
    {
        const short PcmFormat = 1, Channels = 1, BytesPerSample = 2;
        const int FormatLength = 16, HeaderLength = 36;
        int dataLength = sampleCount * BytesPerSample;
        using var file = new MemoryStream();
        using var writer = new BinaryWriter(file);
        writer.Write("RIFF"u8);
        writer.Write(HeaderLength + dataLength);
        writer.Write("WAVEfmt "u8);
        writer.Write(FormatLength);
        writer.Write(PcmFormat);
        writer.Write(Channels);
        writer.Write(SampleRate);
        writer.Write(SampleRate * BytesPerSample);
        writer.Write(BytesPerSample);
        writer.Write((short)(BytesPerSample * 8));
        writer.Write("data"u8);
        writer.Write(dataLength);
        for (int i = 0; i < sampleCount; i++)
            writer.Write((short)i);
        return file.ToArray();
    }

    /// <summary>Simulates when the game window runs its frames. All times are in seconds.</summary>
    sealed class SimulatedWindow
    {
        internal double Now { get; private set; }

        /// <summary>When the current frame was due.</summary>
        internal double DueTime { get; private set; }

        internal void Freeze(double seconds) => Now += seconds;

        /// <summary>Waits until the next frame is due and runs it with a delay.</summary>
        internal void RunFrame(double lateness)
        {
            double nextDueTime = DueTime + FrameLength;
            Now = Math.Max(Now, nextDueTime + lateness);

            // After a freeze, the window skips all but the last four frames: the current one and the three before it.
            DueTime = Math.Max(nextDueTime, Now - 3 * FrameLength);
        }
    }

    sealed class DisableAction : Component
    {
        public Action Do = static () => { };

        protected override void OnDisable() => Do();
    }
}
