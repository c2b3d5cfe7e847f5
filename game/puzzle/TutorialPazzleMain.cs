namespace Velmira;

/// <summary>Explains a practice stage before it begins.</summary>
public class TutorialPazzleMain : Component
{
    public SceneObject UiRoot;
    public Picture Bg;

    /// <summary>Shows another step than the stage's when it is 1 or more.</summary>
    public int DebugTutorialNo;
}
