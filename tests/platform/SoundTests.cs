using System.Buffers.Binary;

namespace Velmira.Tests;

public sealed class SoundTests : IDisposable
{
    const int Frame = 735;

    readonly SceneObject player;
    readonly AudioSource source;

    public SoundTests()
    {
        World.Reset();
        player = new SceneObject("player");
        source = player.Add<AudioSource>();
        source.Clip = AudioClip.Open("Sound/ramp.wav", CreateRamp(Frame * 4));
    }

    public void Dispose() => World.Reset();

    [Fact]
    public void Positions_are_exact_and_a_sound_stays_at_its_end_for_one_frame()
    {
        source.Play();
        Assert.Equal((0, true), (source.Time, source.IsPlaying));
        Frames(3);
        Assert.Equal(3 * Frame / 44100f, source.Time, 1e-6);
        Frames(1);
        Assert.Equal((source.Clip.Length, true), (source.Time, source.IsPlaying));
        Frames(1);
        Assert.Equal((source.Clip.Length, false), (source.Time, source.IsPlaying));
    }

    [Fact]
    public void A_paused_sound_resumes_at_the_time_that_was_set()
    {
        source.Play();
        Frames(1);
        source.Pause();
        Frames(5);
        Assert.Equal((Frame / 44100f, false), (source.Time, source.IsPlaying));
        source.Time = 2 * Frame / 44100f;
        Assert.Equal(2 * Frame / 44100f, source.Time);
        source.Resume();
        Frames(1);
        Assert.Equal(3 * Frame / 44100f, source.Time, 1e-6);
        source.Stop();
        Assert.Equal((0, false), (source.Time, source.IsPlaying));

        source.Play();
        source.Clip = AudioClip.Open("Sound/other.wav", CreateRamp(Frame));
        Assert.False(source.IsPlaying, "Another clip ends the one that plays.");
    }

    [Fact]
    public void A_looping_sound_starts_again()
    {
        source.Loop = true;
        source.Play();
        Frames(6);
        Assert.True(source.IsPlaying);
        Assert.Equal(2 * Frame / 44100f, source.Time, 1e-6);
    }

    [Fact]
    public void Sounds_keep_their_position_when_the_audio_device_changes()
    {
        source.Play();
        Frames(1);
        using (var ear = new LoopbackDevice())
            Assert.InRange(ear.ReadSamples(Frame)[^1], 1.9 * Frame, 2 * Frame);
        Frames(1);
        Assert.Equal(2 * Frame / 44100f, source.Time, 1e-6);
        source.Pause();
        using (var ear = new LoopbackDevice())
        {
            Assert.InRange(ear.ReadSamples(Frame)[^1], -1, 1);
            source.Resume();
            Assert.InRange(ear.ReadSamples(Frame)[^1], 2.9 * Frame, 3 * Frame);
        }
    }

    [Fact]
    public void A_stalled_device_does_not_block_sounds_for_long()
    {
        using var ear = new LoopbackDevice();
        source.Play();
        ear.ReadSamples(Frame);
        Frames(30);
        Assert.True(source.IsPlaying, "It may only be late.");
        Frames(40);
        Assert.False(source.IsPlaying);
    }

    [Fact]
    public void Hiding_an_object_stops_its_sound_after_OnDisable()
    {
        bool heard = false;
        player.Add<WhenHidden>().Do = () => heard = source.IsPlaying;
        source.Play();
        player.SetActive(false);
        Assert.Equal((true, false), (heard, source.IsPlaying));
        source.Play();
        Assert.False(source.IsPlaying);
    }

    /// <summary>A regression test: the decoder's own seek function never returns for this position.</summary>
    [Fact]
    public void A_song_can_start_at_any_position_while_it_is_being_decoded()
    {
        string file = Path.Combine(AppContext.BaseDirectory, "../../../../content/songs/BGM_3.ogg");
        source.Clip = AudioClip.Open("Sound/BGM_3.ogg", File.ReadAllBytes(file));
        source.Time = 2;
        using var ear = new LoopbackDevice();
        source.Resume();
        bool heard = false;
        for (int i = 0; i < 10_000 && !heard; i++)
        {
            Frames(1);
            heard = Array.Exists(ear.ReadSamples(Frame), static sample => Math.Abs((int)sample) > 100);
            Thread.Sleep(5);
        }
        Assert.True(heard);
    }

    [Fact]
    public void Damaged_sound_files_are_rejected()
    {
        Assert.Throws<InvalidDataException>(() => AudioClip.Open("a.ogg", "OggS and nothing more"u8.ToArray()));
        Assert.Throws<InvalidDataException>(() => AudioClip.Open("a.wav", CreateRamp(100)[..30]));
    }

    /// <summary>
    /// Simulates a device that reports its position in steps, irregular frame times, and a game that once freezes for 0.3
    /// seconds.
    /// </summary>
    [Theory]
    [InlineData(0.005)]
    [InlineData(0.023)]
    [InlineData(0.046)]
    public void Playback_time_is_smooth_and_within_a_frame_of_what_is_heard(double step)
    {
        const double Frame = 1 / 60.0, Hitch = 0.3, Delay = 0.04;
        var place = new PlaybackPosition(0);
        double now = 0, due = 0;
        for (int i = 0; i < 1200; i++)
        {
            double before = due;
            due += Frame;
            now = Math.Max(now, due + (i % 7 * 0.0005));
            if (i == 600)
                now += Hitch;
            // The game window catches up on at most four frames at once.
            due = Math.Max(due, now - (3 * Frame) - 0.004);
            double mixed = (Math.Floor((now + Delay) / step) * step) - Delay, was = place.Seconds;
            place.Update(mixed - (now - due), due - before, 0);
            Assert.InRange(place.Seconds - due, -Frame, Frame);
            if (i is > 60 and not 600)
                Assert.InRange(place.Seconds - was, 0.5 * Frame, 1.5 * Frame);
        }
    }

    [Fact]
    public void Playback_time_catches_up_after_the_window_was_minimised()
    {
        var place = new PlaybackPosition(20);
        place.Update(20.01, 0.017, 0);
        place.Update(20.1, 6, 0);
        Assert.Equal(20.1, place.Seconds, 1e-6);
    }

    [Fact]
    public void Playback_time_waits_until_a_resumed_sound_is_heard()
    {
        const double Frame = 1 / 60.0, Delay = 0.06;
        var place = new PlaybackPosition(20);
        for (double heard = 20 - Delay; heard < 21; heard += Frame)
        {
            place.Update(heard, Frame, 0);
            Assert.Equal(Math.Max(heard, 20), place.ClampedSeconds, 1e-6);
        }
    }

    static void Frames(int count)
    {
        for (int i = 0; i < count; i++)
        {
            World.RunFrame();
            World.FinishFrame();
        }
    }

    /// <summary>Creates a WAV file in which the value of each sample is its index.</summary>
    static byte[] CreateRamp(int samples)
    {
        byte[] file = new byte[44 + (samples * 2)];
        "RIFF"u8.CopyTo(file);
        "WAVEfmt "u8.CopyTo(file.AsSpan(8));
        "data"u8.CopyTo(file.AsSpan(36));
        (int At, int Value)[] head = [(4, file.Length - 8), (16, 16), (20, 0x10001), (24, 44100), (28, 88200), (32, 0x100002), (40, samples * 2)];
        foreach (var (at, value) in head)
        {
            BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(at), value);
        }
        for (int i = 0; i < samples; i++)
            BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(44 + (i * 2)), (short)i);
        return file;
    }

    sealed class WhenHidden : Component
    {
        public Action Do = static () => { };

        protected override void OnDisable() => Do();
    }
}
