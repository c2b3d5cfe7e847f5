namespace Velmira;

/// <summary>An item in the row below the team.</summary>
public sealed class PazzleEntranceSkillItemCell : Component
{
    public Label Count;
}
