namespace Velmira;

/// <summary>Three volumes from 0 to 5, each set by touching or dragging over the marks of its slider.</summary>
public class OptionMain : ScreenMain
{
    public SceneObject[] BGMScales = [];
    public SceneObject BGMMarker;
    public Label BGMText;
    public Sprite BGMBar;
    public SceneObject BGMBarPos;

    public SceneObject[] SEScales = [];
    public SceneObject SEMarker;
    public Label SEText;
    public Sprite SEBar;
    public SceneObject SEBarPos;

    public SceneObject[] VoiceScales = [];
    public SceneObject VoiceMarker;
    public Label VoiceText;
    public Sprite VoiceBar;
    public SceneObject VoiceBarPos;

    /// <summary>The mark that this touch set last: a drag stays on its slider.</summary>
    SceneObject? LastTouch;

    static UserData User => UserPrefs.Instance.User;

    protected override void OnCreate()
    {
        base.OnCreate();
        UserPrefs.Instance.Load();
        SetBGMVolume(User.BGMVolume);
        SetSEVolume(User.SEVolume);
        SetVoiceVolume(User.VoiceVolume);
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
        else if (Input.Pick(touch.Position) is { } mark && mark != LastTouch && (LastTouch == null || LastTouch.Tag == mark.Tag))
            TakeMark(mark);
    }

    public void SetBGMVolume(int volume)
    {
        ShowVolume(volume, BGMScales, BGMMarker, BGMBar, BGMBarPos);
        BGMText.Text = $"BGM 音量：{volume}";
        kx_uo.GetSound().SetVolumeBgm(volume / 5f);
    }

    public void SetSEVolume(int volume)
    {
        ShowVolume(volume, SEScales, SEMarker, SEBar, SEBarPos);
        SEText.Text = $"効果音 音量：{volume}";
        kx_uo.GetSound().SetVolumeSe(volume / 5f);
    }

    public void SetVoiceVolume(int volume)
    {
        ShowVolume(volume, VoiceScales, VoiceMarker, VoiceBar, VoiceBarPos);
        VoiceText.Text = $"ボイス 音量：{volume}";
        kx_uo.GetSound().SetVolumeVoice(volume / 5f);
    }

    void TakeMark(SceneObject mark)
    {
        LastTouch = mark;
        int volume = mark.Name[^1] - '0';
        switch (mark.Tag)
        {
            case "Volume_BGM":
                SetBGMVolume(User.BGMVolume = volume);
                UserPrefs.Instance.Save();
                break;
            case "Volume_SE":
                SetSEVolume(User.SEVolume = volume);
                Common.PlaySe("SE_TAP");
                UserPrefs.Instance.Save();
                break;
            case "Volume_Voice":
                SetVoiceVolume(User.VoiceVolume = volume);
                UserPrefs.Instance.Save();
                CommonVoice.PlayNavi(4);
                break;
        }
    }

    /// <summary>The bar reaches a little under the knob.</summary>
    static void ShowVolume(int volume, SceneObject[] marks, SceneObject knob, Sprite bar, SceneObject left)
    {
        float x = marks[volume].Position.X;
        knob.Position = knob.Position with { X = x };
        bar.Enabled = volume > 0;
        bar.Width = (int)(x - left.Position.X) + (volume == 5 ? 30 : 10);
        bar.Self.Position = bar.Self.Position with { X = left.Position.X };
    }
}
