namespace Velmira;

/// <summary>Shows one of the day's bonuses.</summary>
public sealed class BonusPage : Component
{
    /// <summary>The bonus brings its own, except for the stamp card.</summary>
    public Picture? Ground;

    public SceneObject Days;

    public DayBox GetDay(int index) => Days.Child(index).Get<DayBox>();
}
