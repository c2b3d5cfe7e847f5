namespace Velmira;

/// <summary>
/// Plays the song and all sounds in the rhythm game. The song is on channel 0, and its position defines when notes,
/// effects and animations start.
/// </summary>
public class RhythmSound : Component
{
    public enum BgmId
    {
        Bgm00, Bgm01, Bgm02, Bgm03, Bgm04, Cnt,
    }

    public enum SeId
    {
        RhythmPartSuccess1, RhythmPartSuccess2, RhythmPartSuccess3, RhythmPartSuccess4, Cnt,
    }

    const float InaudibleVolume = 0.001f;

    /// <summary>The song is loaded into the first entry.</summary>
    public AudioClipInfo[] ClipBgm = [new()];

    /// <summary>The four hit sounds, followed by the sound of the finish bonus.</summary>
    public AudioClipInfo[] ClipSe = [];

    // Number of channels for songs, sound effects and hit sounds.
    public int BgmMultiPlayCnt = 2, SeMultiPlayCnt = 4, RhythmMultiPlayCnt = 4;

    /// <summary>Index of the most recent song, or -1.</summary>
    public int BgmNowId = -1;

    public float BgmVolume = 1, SeVolume = 1;

    /// <summary>Channels of the most recent and the next hit sound.</summary>
    public int RhythmDspIdx, RhythmUseIdx;

    public readonly List<SoundCtrl> BgmList = [], SeList = [], RhythmList = [];

    protected override void OnFrame()
    {
        foreach (var channel in BgmList)
            channel.UpdateSub(Clock.Delta);
        foreach (var channel in SeList)
            channel.UpdateSub(Clock.Delta);
        foreach (var channel in RhythmList)
            channel.UpdateSub(Clock.Delta);
    }

    public void Init()
    {
        var user = UserPrefs.Instance.User;
        BgmVolume = user.BGMVolume / (float)UserData.MaxVolume;
        SeVolume = user.SEVolume / (float)UserData.MaxVolume;

        AddChannels(BgmList, BgmMultiPlayCnt, loop: true);
        AddChannels(SeList, SeMultiPlayCnt, loop: false);
        AddChannels(RhythmList, RhythmMultiPlayCnt, loop: false);
    }

    // The song

    public void PlayBgm(int channel, int index, float volume, bool loop)
    {
        if (!CanPlayBgm(channel, index) || BgmList[channel].IsPlaying())
            return;
        Start(BgmList[channel], ClipBgm[index], BgmVolume * volume);
        BgmList[channel].EnableLoop(loop);
    }

    public void PlayBgm(int channel, int index)
    {
        if (!CanPlayBgm(channel, index) || (BgmList[channel].IsPlaying() && index == BgmNowId))
            return;
        BgmList[channel].Stop();
        Start(BgmList[channel], ClipBgm[index], BgmVolume);
        BgmNowId = index;
    }

    public void StopBgm(int channel) => GetBgmChannel(channel)?.Stop();

    public void StopBgm(int channel, float fade_time) => GetBgmChannel(channel)?.FadeStop(fade_time);

    public void StopBgmAll() => BgmList.ForEach(static channel => channel.Stop());

    public bool IsPlayBgm(int channel) => GetBgmChannel(channel)?.IsPlaying() ?? false;

    public float GetPlayTimeBgm(int channel) => GetBgmChannel(channel)?.GetTime() ?? 0;

    public float GetLengthBgm(int channel) => GetBgmChannel(channel)?.GetLength() ?? 0;

    public void SetBgmTime(int channel, float time) => GetBgmChannel(channel)?.SetTime(time);

    public void EnableLoopBgm(int channel, bool enable) => GetBgmChannel(channel)?.EnableLoop(enable);

    public void EnablePauseBgm(int channel, bool enable)
    {
        if (IsPlayBgm(channel) == enable)
            GetBgmChannel(channel)?.Pause(enable);
    }

    public void SetVolumeBgm(int channel, float volume) => GetBgmChannel(channel)?.SetVolume(BgmVolume * volume);

    public void SetMasterVolumeBgm(float volume)
    {
        BgmVolume = volume;
        SetVolume(BgmList, volume);
    }

    // Sound effects

    public void SetMasterVolumeSe(float volume)
    {
        SeVolume = volume;
        SetVolume(SeList, volume);
    }

    public void StopSeAll() => SeList.ForEach(static channel => channel.Stop());

    public void PlaySe(int index)
    {
        if (index >= ClipSe.Length)
        {
            kx_u.PRINT($"PlaySe({index}) no play!");
            return;
        }

        var channel = PickSeChannel();
        channel.Stop();
        Start(channel, ClipSe[index], SeVolume);
    }

    // Hit sounds

    /// <summary>Plays all hit sounds almost silently, so that the first hit isn't delayed.</summary>
    public void InitPlayRhythmSe()
    {
        int hitSoundCount = Math.Min((int)SeId.Cnt, ClipSe.Length);
        if (hitSoundCount == 0)
            return;

        for (int i = 0; i < RhythmList.Count; i++)
        {
            RhythmList[i].Stop();
            Start(RhythmList[i], ClipSe[i % hitSoundCount], InaudibleVolume);
        }
    }

    /// <summary>Prepares the hit sound of an upcoming note. Returns its channel, or -1 if there is none.</summary>
    public int PrePlayRhythmSe(int index)
    {
        if (index >= ClipSe.Length)
        {
            kx_u.PRINT($"PlayRhythmSe({index}) no play!");
            return -1;
        }

        int channel = RhythmUseIdx;
        RhythmList[channel].Stop();
        RhythmList[channel].SetAudio(ClipSe[index]);
        RhythmList[channel].PrePlayRhythm();

        RhythmUseIdx = (channel + 1) % RhythmList.Count;
        return channel;
    }

    public void PlayRhythmSe(int channel)
    {
        if (channel < 0 || channel >= RhythmList.Count)
        {
            kx_u.PRINT($"PlayRhythmSe() idx={channel} Err!");
            return;
        }

        if (!RhythmList[channel].IsRhythmPrePlay())
            return;

        RhythmList[channel].PlayRhythm();
        RhythmList[channel].SetVolume(SeVolume);
        RhythmDspIdx = channel;
    }

    public void ReStart()
    {
        foreach (var channel in BgmList.Concat(SeList).Concat(RhythmList))
            channel.ReStart();
    }

    void AddChannels(List<SoundCtrl> list, int count, bool loop)
    {
        for (int i = 0; i < count; i++)
        {
            var channel = new SoundCtrl();
            channel.Init(Self.Add<AudioSource>());
            channel.EnableLoop(loop);
            list.Add(channel);
        }
    }

    SoundCtrl? GetBgmChannel(int channel) => channel >= 0 && channel < BgmList.Count ? BgmList[channel] : null;

    bool CanPlayBgm(int channel, int index)
    {
        if (GetBgmChannel(channel) != null && index >= 0 && index < ClipBgm.Length)
            return true;
        kx_u.PRINT($"PlayBgm(ch={channel}, idx={index}) no play!");
        return false;
    }

    /// <summary>Returns a free channel, or the one that has been playing for the longest time.</summary>
    SoundCtrl PickSeChannel()
    {
        var longestPlaying = SeList[0];
        foreach (var channel in SeList)
        {
            if (!channel.IsPlaying())
                return channel;
            if (channel.GetTime() > longestPlaying.GetTime())
                longestPlaying = channel;
        }

        return longestPlaying;
    }

    static void Start(SoundCtrl channel, AudioClipInfo clip, float volume)
    {
        channel.SetAudio(clip);
        channel.Play();
        channel.SetVolume(volume);
    }

    static void SetVolume(List<SoundCtrl> channels, float volume)
    {
        foreach (var channel in channels.Where(static channel => channel.IsPlaying()))
            channel.SetVolume(volume);
    }
}
