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
        source.Clip = AudioClip.Open("Sound/ramp.wav", Ramp(Frame * 4));
    }

    public void Dispose() => World.Reset();

    [Fact]
    public void Positions_are_exact_and_the_end_lasts_one_frame()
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
    public void Paused_sound_goes_on_where_time_was_set()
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
        source.Clip = AudioClip.Open("Sound/other.wav", Ramp(Frame));
        Assert.False(source.IsPlaying, "Another clip ends the one that plays.");
    }

    [Fact]
    public void A_looped_sound_begins_anew()
    {
        source.Loop = true;
        source.Play();
        Frames(6);
        Assert.True(source.IsPlaying);
        Assert.Equal(2 * Frame / 44100f, source.Time, 1e-6);
    }

    [Fact]
    public void What_plays_goes_on_at_its_place_when_a_device_comes_or_goes()
    {
        source.Play();
        Frames(1);
        using (var ear = new Ear())
            Assert.InRange(ear.Hear(Frame)[^1], 1.9 * Frame, 2 * Frame);
        Frames(1);
        Assert.Equal(2 * Frame / 44100f, source.Time, 1e-6);
        source.Pause();
        using (var ear = new Ear())
        {
            Assert.InRange(ear.Hear(Frame)[^1], -1, 1);
            source.Resume();
            Assert.InRange(ear.Hear(Frame)[^1], 2.9 * Frame, 3 * Frame);
        }
    }

    [Fact]
    public void A_device_that_falls_asleep_holds_no_sound_up_for_long()
    {
        using var ear = new Ear();
        source.Play();
        ear.Hear(Frame);
        Frames(30);
        Assert.True(source.IsPlaying, "It may only be late.");
        Frames(40);
        Assert.False(source.IsPlaying);
    }

    [Fact]
    public void Hiding_stops_after_every_on_disable()
    {
        bool heard = false;
        player.Add<WhenHidden>().Do = () => heard = source.IsPlaying;
        source.Play();
        player.SetActive(false);
        Assert.Equal((true, false), (heard, source.IsPlaying));
        source.Play();
        Assert.False(source.IsPlaying);
    }

    /// <summary>The decoder's own seek function never returns for this position.</summary>
    [Fact]
    public void A_song_is_heard_from_any_place_while_it_is_decoded()
    {
        string file = Path.Combine(AppContext.BaseDirectory, "../../../../content/songs/BGM_3.ogg");
        source.Clip = AudioClip.Open("Sound/BGM_3.ogg", File.ReadAllBytes(file));
        source.Time = 2;
        using var ear = new Ear();
        source.Resume();
        bool heard = false;
        for (int i = 0; i < 10_000 && !heard; i++)
        {
            Frames(1);
            heard = Array.Exists(ear.Hear(Frame), static sample => Math.Abs((int)sample) > 100);
            Thread.Sleep(5);
        }
        Assert.True(heard);
    }

    [Fact]
    public void Damaged_files_are_no_sounds()
    {
        Assert.Throws<InvalidDataException>(() => AudioClip.Open("a.ogg", "OggS and nothing more"u8.ToArray()));
        Assert.Throws<InvalidDataException>(() => AudioClip.Open("a.wav", Ramp(100)[..30]));
    }

    /// <summary>The device reports its position only in steps, and the game once draws nothing for 0.3 seconds.</summary>
    [Theory]
    [InlineData(0.005)]
    [InlineData(0.023)]
    [InlineData(0.046)]
    public void Time_is_smooth_and_never_a_frame_off_what_is_heard(double step)
    {
        const double Frame = 1 / 60.0, Hitch = 0.3, Delay = 0.04;
        var place = new SoundPlace(0);
        double now = 0, due = 0;
        for (int i = 0; i < 1200; i++)
        {
            double before = due;
            due += Frame;
            now = Math.Max(now, due + (i % 7 * 0.0005));
            if (i == 600)
                now += Hitch;
            // Like the game window, catch up on at most four late frames.
            due = Math.Max(due, now - (3 * Frame) - 0.004);
            double mixed = (Math.Floor((now + Delay) / step) * step) - Delay, was = place.Seconds;
            place.Follow(mixed - (now - due), due - before, 0);
            Assert.InRange(place.Seconds - due, -Frame, Frame);
            if (i is > 60 and not 600)
                Assert.InRange(place.Seconds - was, 0.5 * Frame, 1.5 * Frame);
        }
    }

    [Fact]
    public void After_a_minimised_window_time_is_what_is_heard()
    {
        var place = new SoundPlace(20);
        place.Follow(20.01, 0.017, 0);
        place.Follow(20.1, 6, 0);
        Assert.Equal(20.1, place.Seconds, 1e-6);
    }

    [Fact]
    public void Sound_that_goes_on_waits_at_its_place_until_it_is_heard()
    {
        const double Frame = 1 / 60.0, Delay = 0.06;
        var place = new SoundPlace(20);
        for (double heard = 20 - Delay; heard < 21; heard += Frame)
        {
            place.Follow(heard, Frame, 0);
            Assert.Equal(Math.Max(heard, 20), place.Seen, 1e-6);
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
    static byte[] Ramp(int samples)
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
