namespace Velmira;

/// <summary>
/// Plays music, sound effects and voices from three tables. Music can cross-fade between two sources. Names that aren't
/// in the tables are ignored. Volumes range from 0 to 1.
/// </summary>
public class kx_SystemSound : Component
{
    const int BGM_RES_COUNT = 2;
    const int SE_PLAY_LIMIT = 8;
    const int VOICE_PLAY_LIMIT = 4;

    static kx_SystemSound? instance;

    public AudioClipData[] ClipBgm = [], ClipSe = [], ClipVoice = [];
    public float DefaultVolumeBgm = 0.5f, DefaultVolumeSe = 0.5f, DefaultVolumeVoice = 0.5f;

    /// <summary>Duration of a cross-fade in frames of 1/60 second.</summary>
    public int BgmFadeFrame = 30;

    public bool DontDestroy = true;

    readonly SoundDelayData[] m_se_delay = new SoundDelayData[SE_PLAY_LIMIT];
    AudioSource[] m_bgm_res, m_se, m_voice;
    AudioSource m_bgm;
    int m_bgm_current = -1;

    /// <summary>The music that is fading out. Null if there is no cross-fade.</summary>
    AudioSource? m_bgm_fade;
    float m_bgm_fade_frame, m_bgm_fade_frame_cur;

    /// <summary>The volume of the new music at the end of the cross-fade.</summary>
    float m_bgm_fade_vol = 0.5f;

    float m_master_vol_bgm, m_master_vol_se, m_master_vol_voice;

    /// <summary>The sound player. Null if it doesn't exist.</summary>
    public static kx_SystemSound Instance
    {
        get
        {
            if (instance == null)
                instance = SceneObject.Find<kx_SystemSound>();
            return instance;
        }
    }

    /// <summary>The audio source that plays the current music.</summary>
    public AudioSource Bgm => m_bgm;

    public static void DestroyInstance()
    {
        if (instance != null)
            instance.Self.End();
        instance = null;
    }

    protected override void OnCreate()
    {
        if (DontDestroy)
            Self.Keep();

        m_bgm_res = AddSources(BGM_RES_COUNT);
        foreach (var source in m_bgm_res)
            source.Loop = true;
        m_bgm = m_bgm_res[0];

        m_se = AddSources(SE_PLAY_LIMIT);
        m_voice = AddSources(VOICE_PLAY_LIMIT);
        for (int i = 0; i < m_se_delay.Length; i++)
            m_se_delay[i] = new SoundDelayData();

        SetVolumeBgm(DefaultVolumeBgm);
        SetVolumeSe(DefaultVolumeSe);
        SetVolumeVoice(DefaultVolumeVoice);
    }

    protected override void OnFixedStep()
    {
        float frames = kx_ManageFps.GetPassedFrame();
        UpdateBgmFade(frames);
        UpdateSeDelays(frames);
    }

    /// <param name="force_stop">
    /// Whether to stop the current music and start the new music without a cross-fade. If false, cross-fades to the new
    /// music, or does nothing if it is already playing.
    /// </param>
    /// <param name="fade_frame">Duration of the cross-fade. Defaults to <see cref="BgmFadeFrame"/>.</param>
    public void PlayBgm(string name, bool force_stop = true, int? fade_frame = null, bool pitch_reset = true) =>
        PlayBgm(GetBgmIndex(name), force_stop, fade_frame, pitch_reset);

    public void PlayBgm(int index, bool force_stop = true, int? fade_frame = null, bool pitch_reset = true)
    {
        if (!IsValidIndex(ClipBgm, index))
            return;

        bool isCurrentTrack = index == m_bgm_current;
        if (isCurrentTrack && !force_stop)
            return;

        // During a cross-fade, the source hasn't reached its final volume yet.
        float finalVolume = IsBgmFade() ? m_bgm_fade_vol : m_bgm.Volume;
        int fadeFrames = fade_frame ?? BgmFadeFrame;
        bool fadesIn = IsBgmPlay() && !force_stop && fadeFrames >= 1;
        if (fadesIn)
        {
            StartBgmFade(fadeFrames, finalVolume);
        }
        else
        {
            ClearBgmFade();
            m_bgm.Stop();
        }

        if (pitch_reset)
            m_bgm.Pitch = 1;

        m_bgm.Clip = ClipBgm[index].clip;
        m_bgm.Volume = fadesIn ? 0 : finalVolume;
        m_bgm.Play();
        m_bgm_current = index;
    }

    public void StopBgm()
    {
        ClearBgmFade();
        m_bgm.Stop();
        m_bgm_current = -1;
    }

    public bool IsBgmPlay() => m_bgm_current >= 0;

    public bool IsBgmFade() => m_bgm_fade != null;

    /// <summary>Ends a cross-fade immediately. Only the new music continues, at full volume.</summary>
    public void ClearBgmFade()
    {
        if (m_bgm_fade == null)
            return;

        m_bgm_fade.Stop();
        m_bgm_fade = null;
        m_bgm.Volume = m_bgm_fade_vol;
        m_bgm_fade_frame = m_bgm_fade_frame_cur = 0;
    }

    public int GetBgmIndex(string name) => IndexOf(ClipBgm, name);

    public string? GetBgmName(int index) => IsValidIndex(ClipBgm, index) ? ClipBgm[index].name : null;

    public int GetBgmIndexCurrent() => m_bgm_current;

    public string? GetBgmNameCurrent() => GetBgmName(m_bgm_current);

    public void SetVolumeBgm(float rate)
    {
        m_master_vol_bgm = m_bgm_fade_vol = rate;
        if (!IsBgmFade())
            m_bgm.Volume = rate;
    }

    public float GetMasterVolumeBgm() => m_master_vol_bgm;

    public void SetBgmPitch(float val) => m_bgm.Pitch = val;

    public float GetBgmPitch() => m_bgm.Pitch;

    /// <summary>Starts fading out the current music, and prepares the other source for the new music.</summary>
    void StartBgmFade(int frames, float newMusicVolume)
    {
        // If the previous cross-fade is still in progress, its old music has to stop, because its source is needed.
        if (m_bgm_fade != null)
            m_bgm_fade.Stop();

        m_bgm_fade = m_bgm;
        m_bgm = m_bgm_fade == m_bgm_res[0] ? m_bgm_res[1] : m_bgm_res[0];
        m_bgm.Pitch = m_bgm_fade.Pitch;

        m_bgm_fade_frame = frames;
        m_bgm_fade_frame_cur = 0;
        m_bgm_fade_vol = newMusicVolume;
    }

    void UpdateBgmFade(float frames)
    {
        if (m_bgm_fade == null)
            return;

        m_bgm_fade_frame_cur += frames;
        if (m_bgm_fade_frame_cur >= m_bgm_fade_frame)
        {
            ClearBgmFade();
            return;
        }

        m_bgm.Volume = m_bgm_fade_vol * m_bgm_fade_frame_cur / m_bgm_fade_frame;
        // The old music may still have been fading in when this cross-fade began. Don't let it get louder.
        m_bgm_fade.Volume = Math.Min(m_bgm_fade.Volume, m_bgm_fade_vol - m_bgm.Volume);
    }

    /// <summary>Returns the source that plays the sound, or null if it can't be played.</summary>
    public AudioSource? PlaySe(int index) => Play(ClipSe, index, m_se, isMuted: m_master_vol_se == 0);

    public AudioSource? PlaySe(string name) => PlaySe(GetSeIndex(name));

    /// <summary>Plays the sound after a delay, in frames of 1/60 second.</summary>
    public void PlaySeDelay(int index, float delay_frame)
    {
        if (!IsValidIndex(ClipSe, index))
            return;

        foreach (var delay in m_se_delay)
        {
            bool wasFree = delay.Set(index, delay_frame);
            if (wasFree)
                return;
        }
    }

    public void PlaySeDelay(string name, float delay_frame) => PlaySeDelay(GetSeIndex(name), delay_frame);

    public bool IsPlaySe() => Array.Exists(m_se, static source => source.IsPlaying);

    public bool IsPlaySe(int index) => IsPlay(ClipSe, index, m_se);

    public bool IsPlaySe(string name) => IsPlaySe(GetSeIndex(name));

    public void StopSe() => Stop(m_se);

    /// <param name="index">Index of an audio source, not of a sound.</param>
    public void StopSe(int index) => Stop(m_se, index);

    public int GetSeIndex(string name) => IndexOf(ClipSe, name);

    public void SetVolumeSe(float rate)
    {
        m_master_vol_se = rate;
        SetVolume(m_se, rate);
    }

    public float GetMasterVolumeSe() => m_master_vol_se;

    public void ResetSeDelay()
    {
        foreach (var delay in m_se_delay)
            delay.Clear();
    }

    void UpdateSeDelays(float frames)
    {
        foreach (var delay in m_se_delay)
        {
            if (delay.id < 0)
                continue;

            delay.frame -= frames;
            if (delay.frame > 0)
                continue;

            PlaySe(delay.id);
            delay.Clear();
        }
    }

    /// <summary>Returns the source that plays the voice, or null if it can't be played.</summary>
    public AudioSource? PlayVoice(int index) => Play(ClipVoice, index, m_voice, isMuted: m_master_vol_voice == 0);

    public AudioSource? PlayVoice(string name) => PlayVoice(GetVoiceIndex(name));

    public bool IsPlayVoice(int index) => IsPlay(ClipVoice, index, m_voice);

    public bool IsPlayVoice(string name) => IsPlayVoice(GetVoiceIndex(name));

    public void StopVoice() => Stop(m_voice);

    /// <param name="index">Index of an audio source, not of a voice.</param>
    public void StopVoice(int index) => Stop(m_voice, index);

    public int GetVoiceIndex(string name) => IndexOf(ClipVoice, name);

    public void SetVolumeVoice(float rate)
    {
        m_master_vol_voice = rate;
        SetVolume(m_voice, rate);
    }

    public float GetMasterVolumeVoice() => m_master_vol_voice;

    AudioSource[] AddSources(int count)
    {
        var sources = new AudioSource[count];
        for (int i = 0; i < count; i++)
            sources[i] = Self.Add<AudioSource>();
        return sources;
    }

    static bool IsValidIndex(AudioClipData[] table, int index) => index >= 0 && index < table.Length;

    static int IndexOf(AudioClipData[] table, string name)
    {
        for (int i = 0; i < table.Length; i++)
        {
            if (table[i].name == name)
                return i;
        }

        return -1;
    }

    static AudioSource? Play(AudioClipData[] table, int index, AudioSource[] sources, bool isMuted)
    {
        if (isMuted || !IsValidIndex(table, index))
            return null;

        var source = GetFreeSource(sources);
        source.Clip = table[index].clip;
        source.Play();
        return source;
    }

    /// <summary>
    /// Returns an idle source. If there is none, stops and returns the one that has been playing the longest.
    /// </summary>
    static AudioSource GetFreeSource(AudioSource[] sources)
    {
        var oldest = sources[0];
        foreach (var source in sources)
        {
            if (!source.IsPlaying)
                return source;

            if (source.Time > oldest.Time)
                oldest = source;
        }

        oldest.Stop();
        return oldest;
    }

    static bool IsPlay(AudioClipData[] table, int index, AudioSource[] sources)
    {
        if (!IsValidIndex(table, index))
            return false;

        foreach (var source in sources)
        {
            if (source.IsPlaying && source.Clip == table[index].clip)
                return true;
        }

        return false;
    }

    static void Stop(AudioSource[] sources)
    {
        foreach (var source in sources)
            source.Stop();
    }

    static void Stop(AudioSource[] sources, int index)
    {
        if (index >= 0 && index < sources.Length)
            sources[index].Stop();
    }

    static void SetVolume(AudioSource[] sources, float rate)
    {
        foreach (var source in sources)
            source.Volume = rate;
    }
}
