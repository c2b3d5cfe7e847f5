namespace Velmira;

/// <summary>
/// The settings screen with three volume sliders. The player sets a volume by tapping a slider's marks or dragging
/// across them.
/// </summary>
public class OptionMain : ScreenMain
{
    const int SampleLineId = 4;

    public VolumeSlider Bgm = null!, Se = null!, Voice = null!;

    /// <summary>
    /// The mark that the current touch last moved to. Until the touch ends, marks on other sliders are ignored.
    /// </summary>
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
        if (touch.HasEnded)
        {
            LastTouch = null;
            return;
        }

        if (Input.Pick(touch.Position) is not { } mark || mark == LastTouch)
            return;

        bool hasLeftSlider = LastTouch != null && FindSlider(LastTouch) != FindSlider(mark);
        if (hasLeftSlider)
            return;

        LastTouch = mark;
        SetVolumeFromMark(mark);
    }

    void SetVolumeFromMark(SceneObject mark)
    {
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
            CommonVoice.PlayNavi(SampleLineId);
    }

    VolumeSlider? FindSlider(SceneObject mark) => Array.Find([Bgm, Se, Voice], slider => slider.Marks.Contains(mark));

    void ApplyVolumes()
    {
        Bgm.Show(User.BGMVolume);
        Se.Show(User.SEVolume);
        Voice.Show(User.VoiceVolume);
        Common.ApplyVolumes(kx_uo.GetSound());
    }
}
