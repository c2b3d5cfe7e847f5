namespace Velmira;

public sealed class TutorialBanner : Component
{
    /// <summary>Mark shown if the stage has been completed.</summary>
    public SceneObject Done = null!;
}
