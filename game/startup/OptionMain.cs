namespace Velmira;

/// <summary>Three volumes, each set by touching or dragging over the marks of its slider.</summary>
public class OptionMain : ScreenMain
{
    const float MaxVolume = 5;

    public VolumeSlider Bgm = null!, Se = null!, Voice = null!;

    /// <summary>What this touch met last: a drag stays on its slider.</summary>
    SceneObject? LastTouch;

    static UserData User => UserPrefs.Instance.User;

    protected override void OnCreate()
    {
        base.OnCreate();
        UserPrefs.Instance.Load();
        ApplyVolumes();
    }

    protected override void OnStart()
    {
        Bars.Open();
        StartRoutine(FadeIn());
    }

    protected override void OnFrame()
    {
        if (busy || Input.Touches.Length == 0)
            return;
        var touch = Input.Touches[0];
        if (touch.Phase is TouchPhase.Ended or TouchPhase.Canceled)
            LastTouch = null;
        else if (Input.Pick(touch.Position) is { } mark && mark != LastTouch && (LastTouch == null || FindSlider(LastTouch) == FindSlider(mark)))
            SetVolumeFromMark(mark);
    }

    void SetVolumeFromMark(SceneObject mark)
    {
        LastTouch = mark;
        if (FindSlider(mark) is not { } slider)
            return;
        int volume = Array.IndexOf(slider.Marks, mark);
        if (slider == Bgm)
            User.BGMVolume = volume;
        else if (slider == Se)
            User.SEVolume = volume;
        else
            User.VoiceVolume = volume;
        ApplyVolumes();
        UserPrefs.Instance.Save();
        if (slider == Se)
            Common.PlaySe("SE_TAP");
        else if (slider == Voice)
            CommonVoice.PlayNavi(4);
    }

    VolumeSlider? FindSlider(SceneObject mark) => Array.Find([Bgm, Se, Voice], slider => slider.Marks.Contains(mark));

    void ApplyVolumes()
    {
        Bgm.Show(User.BGMVolume);
        Se.Show(User.SEVolume);
        Voice.Show(User.VoiceVolume);
        var sound = kx_uo.GetSound();
        sound.SetVolumeBgm(User.BGMVolume / MaxVolume);
        sound.SetVolumeSe(User.SEVolume / MaxVolume);
        sound.SetVolumeVoice(User.VoiceVolume / MaxVolume);
    }
}
