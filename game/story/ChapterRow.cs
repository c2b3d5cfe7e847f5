using net;
using static Velmira.ScenarioData;

namespace Velmira;

public sealed class ChapterRow : Component
{
    public Picture Picture;
    public Sprite Frame;
    public Label Name;

    /// <summary>Explains how to unlock the chapter.</summary>
    public Label Condition;

    public SceneObject Read, New, Lock;

    /// <summary>Tint of locked chapters.</summary>
    public Color GrayColor = new(1, 1, 1);

    public void Show(ChapterT chapter)
    {
        bool isOpen = chapter.State != ChapterState.Closed;
        CommonResourceLoad.LoadTextureBanner(chapter.MasterChapter.image_path, Picture);
        Name.Text = chapter.MasterChapter.name;
        Condition.Text = chapter.MasterChapter.description;
        Condition.Self.SetActive(!isOpen);

        Read.SetActive(chapter.State == ChapterState.Read);
        New.SetActive(chapter.State == ChapterState.Open);
        Lock.SetActive(!isOpen);

        var tint = isOpen ? new Color(1, 1, 1) : GrayColor;
        Picture.Color = tint;
        Frame.Color = tint;
        Name.Color = tint;

        Get<Button>().Enabled = isOpen;
        Get<PressScale>().Enabled = isOpen;
    }
}
