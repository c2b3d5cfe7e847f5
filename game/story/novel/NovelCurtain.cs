using System.Collections;

namespace Velmira;

/// <summary>The curtain at the beginning and end of a chapter, with one or two lines of text.</summary>
public class NovelCurtain : Component
{
    public Label Story, Chapter;

    AnimPlayer Anim => Get<AnimPlayer>();

    /// <summary>Shows the closed curtain without an animation.</summary>
    /// <param name="text">One or two lines, separated by "|".</param>
    public void ShowClosed(string text)
    {
        StartClosing(text);
        Anim.Time = Anim.Clips.Find(static clip => clip.Name == "close")!.Length;
    }

    public IEnumerator Open()
    {
        Anim.Play("open");
        while (Anim.IsPlaying)
            yield return null;
        Self.SetActive(false);
    }

    public IEnumerator Close(string text)
    {
        StartClosing(text);
        while (Anim.IsPlaying)
            yield return null;
    }

    void StartClosing(string text)
    {
        string[] lines = text.Split('|');
        Story.Text = lines[0];
        Chapter.Text = lines.ElementAtOrDefault(1) ?? "";
        Self.SetActive(true);
        Anim.Play("close");
    }
}
