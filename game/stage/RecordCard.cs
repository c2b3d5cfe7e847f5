namespace Velmira;

/// <summary>A card of the team that set a stage's record.</summary>
public sealed class RecordCard : Component
{
    public Sprite Icon;
    public SceneObject Badge;
    public Label Level;
}
