namespace Velmira;

public sealed class BonusPage : Component
{
    /// <summary>Background image of the bonus. Null for the normal stamp card, which has a fixed one.</summary>
    public Picture? Ground;

    public SceneObject Days;

    public DayBox GetDay(int index) => Days.Child(index).Get<DayBox>();
}
