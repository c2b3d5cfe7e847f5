namespace Velmira;

/// <summary>A card of the team that achieved a stage's high score.</summary>
public sealed class RecordCard : Component
{
    public Sprite Icon;
    public SceneObject Badge;
    public Label Level;
}
