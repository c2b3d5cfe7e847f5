using Velmira.Tests.Shell;

namespace Velmira.Tests.Framework;

public sealed class SoundTests : IDisposable
{
    /// <summary>Line that an idol speaks when her skill is ready. Its sound is called VO_SKILL_MAX.</summary>
    const int SkillReadyLine = 1;

    /// <summary>Line that a piece speaks when three pieces are cleared. Its sound is called VO_ERASE_3.</summary>
    const int ThreePiecesLine = 6;

    const int TeamMember = 1, Piece = 2;

    /// <summary>ID of an idol without any recordings.</summary>
    const int SilentIdol = 500;

    readonly TestHost host = new("TestSystem");
    readonly kx_SystemSound sound = kx_uo.GetSound();

    public void Dispose() => host.Dispose();

    [Fact]
    public void Current_music_continues_when_it_is_played_again()
    {
        const int Seconds = 1;
        sound.PlayBgm("MENU");
        host.RunFrames(Seconds * 60);

        sound.PlayBgm("MENU", force_stop: false);

        Assert.Equal(Seconds, sound.Bgm.Time, 0.05f);
    }

    [Fact]
    public void Music_cross_fades_in_half_a_second()
    {
        PlayMusic("MENU", volume: 0.8f);
        var previousMusic = sound.Bgm;

        sound.PlayBgm("GACHA", force_stop: false);

        // Halfway through the cross-fade, both play at half the volume.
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
        sound.PlayBgm("MENU");
        var music = sound.Bgm;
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
        StartCrossFade(volume: 0.8f);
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
        StartCrossFade(volume: 0.8f);

        sound.SetVolumeBgm(0.6f);
        sound.StopBgm();
        Assert.False(sound.IsBgmPlay());

        sound.PlayBgm("MENU");
        Assert.Equal(0.6f, sound.Bgm.Volume);
    }

    [Fact]
    public void Music_that_interrupts_a_cross_fade_starts_at_full_volume()
    {
        StartCrossFade(volume: 0.8f);

        sound.PlayBgm("MENU", force_stop: true);

        Assert.False(sound.IsBgmFade());
        Assert.Equal(0.8f, sound.Bgm.Volume);
    }

    [Fact]
    public void Ninth_sound_effect_replaces_the_oldest()
    {
        var firstSource = sound.PlaySe("SE_OK");
        // Make the first sound effect older than the others.
        host.RunFrames();
        for (int i = 2; i <= 8; i++)
            Assert.NotSame(firstSource, sound.PlaySe("RES_SUCCESS"));

        var ninthSource = sound.PlaySe("SE_CANCEL");

        Assert.Same(firstSource, ninthSource);
        Assert.False(sound.IsPlaySe("SE_OK"));
        Assert.True(sound.IsPlaySe("SE_CANCEL"));
    }

    [Fact]
    public void Sound_effects_can_be_stopped_together()
    {
        sound.PlaySe("SE_OK");
        sound.PlaySe("SE_CANCEL");

        sound.StopSe();

        Assert.False(sound.IsPlaySe());
    }

    /// <summary>The first sound effect plays on source 0. There are eight sources, so −1 and 8 are ignored.</summary>
    [Theory]
    [InlineData(0, true)]
    [InlineData(-1, false)]
    [InlineData(8, false)]
    public void Sound_effect_can_be_stopped_by_its_source_index(int index, bool isStopped)
    {
        sound.PlaySe("SE_OK");

        sound.StopSe(index);

        Assert.Equal(!isStopped, sound.IsPlaySe());
    }

    [Fact]
    public void Unknown_sound_effect_is_ignored()
    {
        Assert.Null(sound.PlaySe("SE_UNKNOWN"));
    }

    [Fact]
    public void Delayed_sound_effect_plays_after_the_given_frames()
    {
        sound.PlaySeDelay("SE_OK", 10);

        host.RunFrames(9);
        Assert.False(sound.IsPlaySe());
        host.RunFrames();
        Assert.True(sound.IsPlaySe("SE_OK"));
    }

    [Fact]
    public void Delayed_sound_effect_does_not_play_if_it_is_muted_in_the_meantime()
    {
        sound.PlaySeDelay("SE_OK", 10);

        sound.SetVolumeSe(0);
        host.RunFrames(10);

        Assert.False(sound.IsPlaySe());
    }

    [Fact]
    public void Team_members_and_pieces_speak_with_their_own_voices()
    {
        var loader = DownloadVoices();

        loader.LoadVoices([TeamMember], [Piece]);

        // The names end with the position in the team or with the piece's ID.
        Assert.Equal(GetClipName(TeamMember, SkillReadyLine), FindVoice("VO_SKILL_MAX_0"));
        Assert.Equal(GetClipName(Piece, ThreePiecesLine), FindVoice($"VO_ERASE_3_{Piece}"));
    }

    [Fact]
    public void Team_member_without_recordings_uses_the_default_voice()
    {
        var loader = DownloadVoices();

        loader.LoadVoices([SilentIdol], []);

        const int DefaultVoice = 99;
        Assert.Equal(GetClipName(DefaultVoice, SkillReadyLine), FindVoice("VO_SKILL_MAX_0"));
    }

    /// <summary>A skill fills the screen with its idol, so the default voice would be wrong.</summary>
    [Fact]
    public void Skill_without_a_recording_is_silent()
    {
        const int DefaultVoiceWithSkillRecording = 1;
        var loader = DownloadVoices();
        loader.VoiceCharaDef = DefaultVoiceWithSkillRecording;

        loader.LoadVoices([SilentIdol], []);

        Assert.Null(FindVoice("VO_SKILL_PLAY_0"));
    }

    [Fact]
    public void Voices_of_the_previous_team_and_pieces_are_replaced()
    {
        var loader = DownloadVoices();
        loader.LoadVoices([TeamMember], [Piece]);
        Assert.NotNull(FindVoice($"VO_ERASE_3_{Piece}"));

        loader.LoadVoices([], []);

        Assert.Null(FindVoice("VO_SKILL_MAX_0"));
        Assert.Null(FindVoice($"VO_ERASE_3_{Piece}"));
    }

    [Fact]
    public void Voice_of_the_goat_is_always_available()
    {
        const int Goat = 1002;
        var loader = DownloadVoices();

        loader.LoadVoices([TeamMember], [Piece]);

        Assert.NotNull(sound.PlayVoice($"VO_ERASE_6_{Goat}"));
    }

    [Fact]
    public void Unknown_team_number_loads_the_voices_of_the_main_team()
    {
        const int UnknownTeam = 9;
        var loader = DownloadVoices();

        loader.Load(UnknownTeam, chara_array: null);

        int leader = CharacterData.Instance.Team.Deck[0].CharaId;
        Assert.Equal(GetClipName(leader, SkillReadyLine), FindVoice("VO_SKILL_MAX_0"));
    }

    /// <summary>Plays music and interrupts it with other music. Stops in the middle of the cross-fade.</summary>
    void StartCrossFade(float volume)
    {
        PlayMusic("MENU", volume);
        sound.PlayBgm("GACHA", force_stop: false);
        host.RunFrames(6);
    }

    kx_SoundLoader DownloadVoices()
    {
        const string Bundle = "SoundVoice";
        using var content = new ContentServer();
        content.AddBundles("AssetBundleVersion", Bundle);
        content.Files[Bundle + ".assetBundle"] = File.ReadAllBytes(Path.Combine(BuiltContent.Folder, "Bundles", Bundle + ".assetBundle"));
        ContentServer.Download(host, Bundle);
        return sound.Get<kx_SoundLoader>();
    }

    static string GetClipName(int character, int line) => $"VO_{character:0000}_{line:00}";

    /// <summary>Returns the name of the clip that plays for a sound name, or null if there is none.</summary>
    string? FindVoice(string name) => Array.Find(sound.ClipVoice, voice => voice.name == name)?.clip_name;

    void PlayMusic(string music, float volume)
    {
        sound.SetVolumeBgm(volume);
        sound.PlayBgm(music);
    }
}
