namespace Velmira;

public sealed class BonusPage : Component
{
    /// <summary>Background image. Null for the normal stamp card, whose background never changes.</summary>
    public Picture? Ground;

    public SceneObject Days;

    public DayBox GetDay(int index) => Days.Child(index).Get<DayBox>();
}
