namespace Velmira;

/// <summary>A practice stage to choose.</summary>
public sealed class TutorialBanner : Component
{
    /// <summary>Tells that it was played.</summary>
    public SceneObject Done = null!;
}
