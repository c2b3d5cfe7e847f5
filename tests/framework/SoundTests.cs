using Velmira.Tests.Shell;

namespace Velmira.Tests.Framework;

public class SoundTests
{
    /// <summary>Number of the line that an idol speaks when her skill is ready. Its sound is VO_SKILL_MAX.</summary>
    const int SkillReadyLine = 1;

    /// <summary>Number of the line that a piece speaks when three pieces are cleared. Its sound is VO_ERASE_3.</summary>
    const int ThreePiecesLine = 6;

    [Fact]
    public void Current_music_continues_when_it_is_played_again()
    {
        using var host = new TestHost("TestSystem");
        var sound = PlayMusic("MENU", volume: 0.8f);

        host.RunFrames(60);
        sound.PlayBgm("MENU", force_stop: false);

        Assert.Equal(1, sound.Bgm.Time, 0.05f);
    }

    [Fact]
    public void Music_cross_fades_in_half_a_second()
    {
        using var host = new TestHost("TestSystem");
        var sound = PlayMusic("MENU", volume: 0.8f);
        var previousMusic = sound.Bgm;

        sound.PlayBgm("GACHA", force_stop: false);

        host.RunFrames(15);
        Assert.Equal(0.4f, previousMusic.Volume);
        Assert.Equal(0.4f, sound.Bgm.Volume);

        host.RunFrames(15);
        Assert.False(sound.IsBgmFade());
        Assert.False(previousMusic.IsPlaying);
        Assert.Equal("GACHA", sound.GetBgmNameCurrent());
        Assert.Equal(0.8f, sound.Bgm.Volume);
    }

    [Fact]
    public void Paused_music_resumes_at_its_position()
    {
        using var host = new TestHost("TestSystem");
        var music = PlayMusic("MENU", volume: 0.8f).Bgm;
        host.RunFrames(30);
        float position = music.Time;

        music.Pause();
        host.RunFrames(30);
        Assert.Equal(position, music.Time);

        music.Resume();
        host.RunFrames(30);
        Assert.Equal(position + 0.5f, music.Time, 0.05f);
    }

    [Fact]
    public void Second_cross_fade_does_not_make_the_interrupted_music_louder()
    {
        using var host = new TestHost("TestSystem");
        var sound = StartCrossFade(host, volume: 0.8f);
        var interruptedMusic = sound.Bgm;
        float interruptedVolume = interruptedMusic.Volume;

        sound.PlayBgm("TOWER", force_stop: false);

        host.RunFrames();
        Assert.True(interruptedMusic.Volume <= interruptedVolume);
        host.RunFrames(29);
        Assert.Equal(0.8f, sound.Bgm.Volume);
    }

    [Fact]
    public void Volume_set_during_a_cross_fade_applies_after_the_music_stops()
    {
        using var host = new TestHost("TestSystem");
        var sound = StartCrossFade(host, volume: 0.8f);

        sound.SetVolumeBgm(0.6f);
        sound.StopBgm();
        Assert.False(sound.IsBgmPlay());

        sound.PlayBgm("MENU");
        Assert.Equal(0.6f, sound.Bgm.Volume);
    }

    [Fact]
    public void Music_that_interrupts_a_cross_fade_starts_at_full_volume()
    {
        using var host = new TestHost("TestSystem");
        var sound = StartCrossFade(host, volume: 0.8f);

        sound.PlayBgm("MENU", force_stop: true);

        Assert.False(sound.IsBgmFade());
        Assert.Equal(0.8f, sound.Bgm.Volume);
    }

    [Fact]
    public void Ninth_sound_effect_replaces_the_oldest()
    {
        using var host = new TestHost("TestSystem");
        var sound = kx_uo.GetSound();
        var firstSource = sound.PlaySe("SE_OK");
        host.RunFrames();
        for (int i = 2; i <= 8; i++)
            Assert.NotSame(firstSource, sound.PlaySe("RES_SUCCESS"));

        var ninthSource = sound.PlaySe("SE_CANCEL");

        Assert.Same(firstSource, ninthSource);
        Assert.False(sound.IsPlaySe("SE_OK"));
        Assert.True(sound.IsPlaySe("SE_CANCEL"));
    }

    [Fact]
    public void Sound_effects_stop_together_or_by_the_index_of_their_source()
    {
        const int SourceCount = 8;
        using var host = new TestHost("TestSystem");
        var sound = kx_uo.GetSound();
        sound.PlaySe("SE_OK");

        sound.StopSe(-1);
        sound.StopSe(SourceCount);
        Assert.True(sound.IsPlaySe());

        sound.StopSe();
        Assert.False(sound.IsPlaySe());
    }

    [Fact]
    public void Unknown_sound_effect_is_ignored()
    {
        using var host = new TestHost("TestSystem");
        Assert.Null(kx_uo.GetSound().PlaySe("SE_UNKNOWN"));
    }

    [Fact]
    public void Delayed_sound_effect_plays_unless_muted()
    {
        const int Delay = 10;
        using var host = new TestHost("TestSystem");
        var sound = kx_uo.GetSound();

        sound.PlaySeDelay("SE_OK", Delay);
        host.RunFrames(Delay - 1);
        Assert.False(sound.IsPlaySe());
        host.RunFrames();
        Assert.True(sound.IsPlaySe("SE_OK"));

        sound.StopSe();
        sound.PlaySeDelay("SE_OK", Delay);
        sound.SetVolumeSe(0);
        host.RunFrames(2 * Delay);
        Assert.False(sound.IsPlaySe());
    }

    [Fact]
    public void Team_members_and_pieces_speak_with_their_own_voices()
    {
        const int TeamMember = 1, Piece = 2;
        using var host = new TestHost("TestSystem");
        var loader = DownloadVoices(host);

        loader.LoadVoices([TeamMember], [Piece]);

        Assert.Equal(GetClipName(TeamMember, SkillReadyLine), FindVoice("VO_SKILL_MAX_0"));
        Assert.Equal(GetClipName(Piece, ThreePiecesLine), FindVoice($"VO_ERASE_3_{Piece}"));
    }

    [Fact]
    public void Team_member_without_voices_uses_the_default_voice_except_for_skills()
    {
        const int UnknownIdol = 500;
        using var host = new TestHost("TestSystem");
        var loader = DownloadVoices(host);

        loader.LoadVoices([UnknownIdol], []);

        Assert.Equal(GetClipName(loader.VoiceCharaDef, SkillReadyLine), FindVoice("VO_SKILL_MAX_0"));
        Assert.Null(FindVoice("VO_SKILL_PLAY_0"));
    }

    [Fact]
    public void Loading_voices_replaces_only_those_of_the_previous_team_and_pieces()
    {
        using var host = new TestHost("TestSystem");
        var loader = DownloadVoices(host);
        var sound = kx_uo.GetSound();

        loader.LoadVoices([1], [2]);
        int count = sound.ClipVoice.Length;
        loader.LoadVoices([1], [2]);

        Assert.Equal(count, sound.ClipVoice.Length);
        // The goat's voice is always available.
        Assert.NotNull(sound.PlayVoice("VO_ERASE_6_1002"));
    }

    [Fact]
    public void Unknown_team_number_loads_the_voices_of_the_main_team()
    {
        const int UnknownTeam = 9;
        using var host = new TestHost("TestSystem");
        var loader = DownloadVoices(host);
        loader.LoadVoices([], [2]);

        loader.Load(UnknownTeam, chara_array: null);

        int leader = CharacterData.Instance.Team.Deck[0].CharaId;
        Assert.Equal(GetClipName(leader, SkillReadyLine), FindVoice("VO_SKILL_MAX_0"));
        Assert.Null(FindVoice("VO_ERASE_3_2"));
    }

    /// <summary>Plays music and interrupts it with other music. Stops in the middle of the cross-fade.</summary>
    static kx_SystemSound StartCrossFade(TestHost host, float volume)
    {
        var sound = PlayMusic("MENU", volume);
        sound.PlayBgm("GACHA", force_stop: false);
        host.RunFrames(6);
        return sound;
    }

    static kx_SoundLoader DownloadVoices(TestHost host)
    {
        const string Bundle = "SoundVoice";
        using var content = new ContentServer();
        content.AddBundles("AssetBundleVersion", Bundle);
        content.Files[Bundle + ".assetBundle"] = File.ReadAllBytes(Path.Combine(BuiltContent.Folder, "Bundles", Bundle + ".assetBundle"));
        ContentServer.Download(host, Bundle);
        return kx_uo.GetSound().Get<kx_SoundLoader>();
    }

    static string GetClipName(int character, int line) => $"VO_{character:0000}_{line:00}";

    /// <summary>Returns the name of the clip that plays for a sound name, or null if there is none.</summary>
    static string? FindVoice(string name) => Array.Find(kx_uo.GetSound().ClipVoice, voice => voice.name == name)?.clip_name;

    static kx_SystemSound PlayMusic(string music, float volume)
    {
        var sound = kx_uo.GetSound();
        sound.SetVolumeBgm(volume);
        sound.PlayBgm(music);
        return sound;
    }
}
