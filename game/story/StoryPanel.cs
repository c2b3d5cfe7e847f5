namespace Velmira;

/// <summary>A panel of the story screen; <see cref="StoryMain"/> shows one at a time.</summary>
public abstract class StoryPanel : Component
{
    /// <summary>The screen that shows it.</summary>
    internal StoryMain Main { get; set; }

    protected StoryScenarioData.EpisodeInfoT Episode => Main.Episode;

    /// <summary>Shows or hides the panel.</summary>
    public virtual void SetEnable(bool enable) => Self.SetActive(enable);

    /// <summary>Fills the panel, as a rule for the chosen episode.</summary>
    public abstract void MakeHud();

    /// <summary>Shows a part of the panel or hides it; the text goes to its first label.</summary>
    protected static void Set(SceneObject part, bool shown, string text)
    {
        part.SetActive(shown);
        part.GetInChildren<Label>(hidden: true).Text = text;
    }
}
