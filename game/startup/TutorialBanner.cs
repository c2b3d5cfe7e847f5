namespace Velmira;

/// <summary>Banner of a tutorial stage.</summary>
public sealed class TutorialBanner : Component
{
    /// <summary>Shown if the stage was already played.</summary>
    public SceneObject Done = null!;
}
