namespace Velmira;

/// <summary>A panel of the story screen; <see cref="StoryMain"/> shows one at a time.</summary>
public abstract class StoryPanel : Component
{
    public SceneObject UiRoot;

    protected StoryMain Main { get; private set; }

    protected StoryScenarioData.EpisodeInfoT Episode => Main.Episode;

    protected override void OnCreate() => Main = Get<StoryMain>();

    /// <summary>Shows or hides the panel.</summary>
    public virtual void SetEnable(bool enable) => UiRoot.SetActive(enable);

    /// <summary>Fills the panel, as a rule for the chosen episode.</summary>
    public abstract void MakeHud();

    /// <summary>Shows a part of the panel or hides it; the text goes to its first label.</summary>
    protected static void Set(SceneObject part, bool shown, string text = "")
    {
        part.SetActive(shown);
        if (text != "")
            part.GetInChildren<Label>(hidden: true).Text = text;
    }

    /// <summary>A mark that is hidden without a sprite.</summary>
    protected static void SetMark(SceneObject mark, string sprite)
    {
        mark.SetActive(sprite != "");
        mark.Get<Sprite>().SpriteName = sprite;
    }
}
