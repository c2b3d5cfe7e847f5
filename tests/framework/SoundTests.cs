using Velmira.Tests.Shell;

namespace Velmira.Tests.Framework;

public class SoundTests
{
    [Fact]
    public void Music_cross_fades_and_resumes_at_its_position()
    {
        using var host = new TestHost("TestSystem");
        var sound = PlayMusic("MENU", 0.8f);
        var menu = sound.Bgm;
        host.RunFrames(60);
        sound.PlayBgm("MENU", force_stop: false);
        Assert.Equal(1, menu.Time, 0.05f);

        sound.PlayBgm("GACHA", force_stop: false);
        host.RunFrames(15);
        Assert.Equal((0.4f, 0.4f), (sound.Bgm.Volume, menu.Volume));
        host.RunFrames(15);
        Assert.Equal((0.8f, false, false), (sound.Bgm.Volume, menu.IsPlaying, sound.IsBgmFade()));
        Assert.Equal("GACHA", sound.GetBgmNameCurrent());

        float position = sound.Bgm.Time;
        sound.Bgm.Pause();
        host.RunFrames(30);
        Assert.Equal(position, sound.Bgm.Time);
        sound.Bgm.Resume();
        host.RunFrames(30);
        Assert.Equal(position + 0.5f, sound.Bgm.Time, 0.05f);
    }

    [Fact]
    public void Interrupting_a_cross_fade_keeps_the_volume()
    {
        using var host = new TestHost("TestSystem");
        var sound = PlayMusic("MENU", 0.8f);

        // Start a second cross-fade while the first one is still running.
        sound.PlayBgm("GACHA", force_stop: false);
        host.RunFrames(6);
        var interruptedMusic = sound.Bgm;
        float interruptedVolume = interruptedMusic.Volume;
        sound.PlayBgm("TOWER", force_stop: false);
        host.RunFrames();
        Assert.True(interruptedMusic.Volume <= interruptedVolume);
        host.RunFrames(29);
        Assert.Equal(0.8f, sound.Bgm.Volume);

        // Stop the music while a cross-fade is still running.
        sound.PlayBgm("MENU", force_stop: false);
        host.RunFrames(6);
        sound.SetVolumeBgm(0.6f);
        sound.StopBgm();
        Assert.False(sound.IsBgmPlay());
        sound.PlayBgm("MENU");
        Assert.Equal(0.6f, sound.Bgm.Volume);

        // Start music immediately while a cross-fade is still running.
        sound.PlayBgm("GACHA", force_stop: false);
        host.RunFrames(6);
        sound.PlayBgm("MENU", force_stop: true);
        Assert.Equal((0.6f, false), (sound.Bgm.Volume, sound.IsBgmFade()));
    }

    [Fact]
    public void Ninth_sound_effect_replaces_the_oldest()
    {
        using var host = new TestHost("TestSystem");
        var sound = kx_uo.GetSound();
        var first = sound.PlaySe("SE_OK");
        host.RunFrames();
        for (int i = 0; i < 7; i++)
            Assert.NotSame(first, sound.PlaySe("RES_SUCCESS"));
        Assert.Same(first, sound.PlaySe("SE_CANCEL"));
        Assert.False(sound.IsPlaySe("SE_OK"));
        sound.StopSe(8);
        sound.StopSe(-1);
        Assert.True(sound.IsPlaySe("SE_CANCEL"));
        sound.StopSe();
        Assert.False(sound.IsPlaySe());
        Assert.Null(sound.PlaySe("SE_UNKNOWN"));
    }

    [Fact]
    public void Delayed_sound_effect_plays_unless_muted()
    {
        using var host = new TestHost("TestSystem");
        var sound = kx_uo.GetSound();
        sound.PlaySeDelay("SE_OK", 10);
        host.RunFrames(9);
        Assert.False(sound.IsPlaySe());
        host.RunFrames();
        Assert.True(sound.IsPlaySe("SE_OK"));

        sound.StopSe();
        sound.PlaySeDelay("SE_OK", 10);
        sound.SetVolumeSe(0);
        host.RunFrames(20);
        Assert.False(sound.IsPlaySe());
    }

    [Fact]
    public void Idols_without_a_voice_line_use_the_default_voice()
    {
        const int Unknown = 500;
        using var host = new TestHost("TestSystem");
        using var content = new ContentServer();
        content.AddBundles("AssetBundleVersion", "SoundVoice");
        content.Files["SoundVoice.assetBundle"] = File.ReadAllBytes(Path.Combine(BuiltContent.Folder, "Bundles/SoundVoice.assetBundle"));
        ContentServer.Download(host, "SoundVoice");
        var sound = kx_uo.GetSound();
        var loader = sound.Get<kx_SoundLoader>();
        loader.LoadVoices([1, Unknown], [2]);
        int count = sound.ClipVoice.Length;
        loader.LoadVoices([1, Unknown], [2]);

        Assert.Equal(count, sound.ClipVoice.Length);
        Assert.Equal("VO_0001_01", GetClipName("VO_SKILL_MAX_0"));
        Assert.Equal("VO_0099_01", GetClipName("VO_SKILL_MAX_1"));
        Assert.Equal(-1, sound.GetVoiceIndex("VO_SKILL_PLAY_1"));
        Assert.Equal("VO_0002_06", GetClipName("VO_ERASE_3_2"));
        Assert.NotNull(sound.PlayVoice("VO_ERASE_6_1002"));

        loader.Load(9, null);
        Assert.Equal($"VO_{CharacterData.Instance.Team.Deck[0].CharaId:0000}_01", GetClipName("VO_SKILL_MAX_0"));
        Assert.Equal(-1, sound.GetVoiceIndex("VO_ERASE_3_2"));

        string GetClipName(string name) => sound.ClipVoice[sound.GetVoiceIndex(name)].clip_name;
    }

    static kx_SystemSound PlayMusic(string music, float volume)
    {
        var sound = kx_uo.GetSound();
        sound.SetVolumeBgm(volume);
        sound.PlayBgm(music);
        return sound;
    }
}
