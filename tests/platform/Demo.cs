namespace Velmira.Tests;

/// <summary>Runs the engine's demo scene, which combines all widgets, a list, music, a tween and a clip.</summary>
public sealed class Demo : Component
{
    public AudioSource Music;
    public Slider Position;
    public Label Seconds;
    public Sprite PlayIcon;
    public Grid Rows;
    public SceneObject Row;
    public TextInput Name;
    public Label Message;
    public SceneObject Stamp;

    /// <summary>The playback position on the label, in tenths of a second.</summary>
    int shownTenths = -1;

    public void PushPlay()
    {
        if (Music.IsPlaying)
            Music.Pause();
        else
            Music.Resume();
        UpdatePlayIcon();
    }

    public void ChangeCalm() => Music.Volume = Music.Volume < 1 ? 1 : 0.3f;

    public void Greet() => Message.Text = $"{Name.Text}さん、ようこそ！";

    public void PushTab(int step)
    {
        for (int i = 0; i < Rows.Self.ChildCount; i++)
            Rows.Self.Child(i).SetActive(i % step == 0);
        Rows.Reposition();
    }

    public void PushRow(SceneObject row)
    {
        Message.Text = $"{row.Index + 1}番をえらんだよ";
        // Restart the stamp's clip, even if it is still playing.
        Stamp.SetActive(false);
        Stamp.SetActive(true);
        Stamp.GetInChildren<Tween>().Restart();
    }

    public void StampDown() => Message.Text += "！";

    public void StampDone() => Stamp.SetActive(false);

    public void PushQuit() => Device.Quit();

    protected override void OnStart()
    {
        for (int i = 1; i < 50; i++)
            Row.Clone().SetParent(Rows.Self);
        for (int i = 0; i < Rows.Self.ChildCount; i++)
            Rows.Self.Child(i).FindChild("title").Get<Label>().Text = $"[emphasis]{i + 1}番[-]　ひなたP";
        Rows.Reposition();
        ScrollToFirstRow();
        Music.Play();
        UpdatePlayIcon();
    }

    protected override void OnFrame()
    {
        Position.Value = Music.Time / Music.Clip.Length;
        if ((int)(Music.Time * 10) != shownTenths)
        {
            shownTenths = (int)(Music.Time * 10);
            Seconds.Text = $"{Music.Time:0.0} 秒 / {Music.Clip.Length:0.0} 秒";
        }
    }

    /// <summary>Scrolls to the top of the list, at Y = 0. The position of the view is its center.</summary>
    static void ScrollToFirstRow()
    {
        float viewHeight = SceneObject.Find("ListTop").Position.Y - SceneObject.Find("ListEnd").Position.Y;
        SceneObject.Find("ListView").Position = new(0, -viewHeight / 2, 0);
    }

    void UpdatePlayIcon() => PlayIcon.SpriteName = Music.IsPlaying ? "ico_pause" : "ico_play";
}
