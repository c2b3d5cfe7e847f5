namespace Velmira;

/// <summary>Three volumes, each set by touching or dragging over the marks of its slider.</summary>
public class OptionMain : ScreenMain
{
    const float Loudest = 5;

    public VolumeSlider Bgm = null!, Se = null!, Voice = null!;

    /// <summary>What this touch met last: a drag stays on its slider.</summary>
    SceneObject? LastTouch;

    static UserData User => UserPrefs.Instance.User;

    protected override void OnCreate()
    {
        base.OnCreate();
        UserPrefs.Instance.Load();
        SetVolumes();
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
        if (touch.Phase is TouchPhase.Ended or TouchPhase.Cancelled)
            LastTouch = null;
        else if (Input.Pick(touch.Position) is { } mark && mark != LastTouch && (LastTouch == null || SliderOf(LastTouch) == SliderOf(mark)))
            TakeMark(mark);
    }

    void TakeMark(SceneObject mark)
    {
        LastTouch = mark;
        if (SliderOf(mark) is not { } slider)
            return;
        int volume = Array.IndexOf(slider.Marks, mark);
        if (slider == Bgm)
            User.BGMVolume = volume;
        else if (slider == Se)
            User.SEVolume = volume;
        else
            User.VoiceVolume = volume;
        SetVolumes();
        UserPrefs.Instance.Save();
        if (slider == Se)
            Common.PlaySe("SE_TAP");
        else if (slider == Voice)
            CommonVoice.PlayNavi(4);
    }

    VolumeSlider? SliderOf(SceneObject mark) => Array.Find([Bgm, Se, Voice], slider => slider.Marks.Contains(mark));

    void SetVolumes()
    {
        Bgm.Show(User.BGMVolume);
        Se.Show(User.SEVolume);
        Voice.Show(User.VoiceVolume);
        var sound = kx_uo.GetSound();
        sound.SetVolumeBgm(User.BGMVolume / Loudest);
        sound.SetVolumeSe(User.SEVolume / Loudest);
        sound.SetVolumeVoice(User.VoiceVolume / Loudest);
    }
}
