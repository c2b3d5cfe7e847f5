namespace Velmira;

public sealed class PazzleEntranceSkillItemCell : Component
{
    public Label Count;
}
