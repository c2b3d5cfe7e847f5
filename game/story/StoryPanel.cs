namespace Velmira;

/// <summary>Base class for the panels of <see cref="StoryMain"/>. Only one is visible at a time.</summary>
public abstract class StoryPanel : Component
{
    internal StoryMain Main { get; set; }

    protected StoryScenarioData.EpisodeInfoT Episode => Main.Episode;

    public virtual void SetEnable(bool enable) => Self.SetActive(enable);

    /// <summary>Updates the contents for the selected episode.</summary>
    public abstract void MakeHud();

    /// <summary>Shows or hides an object and sets the text of its first label.</summary>
    protected static void Set(SceneObject target, bool isVisible, string text)
    {
        target.SetActive(isVisible);
        target.GetInChildren<Label>(includeHidden: true).Text = text;
    }
}
