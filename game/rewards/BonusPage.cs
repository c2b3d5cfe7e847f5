using System.Numerics;

namespace Velmira;

public sealed class BonusPage : Component
{
    /// <summary>Background image. Null for the normal stamp card, whose background never changes.</summary>
    public Picture? Ground;

    public SceneObject Days;

    /// <summary>Says on the seventh day that there are more rewards tomorrow. Null on the page for birthdays.</summary>
    public SceneObject? MoreTomorrow;

    public DayBox GetDay(int index) => Days.Child(index).Get<DayBox>();

    /// <summary>Centers the visible days on the page, because a bonus can have fewer than seven.</summary>
    public void CenterDays()
    {
        SceneObject[] shownDays = [.. Days.Children.Where(static day => day.Active)];
        float centerY = (shownDays[0].Position.Y + shownDays[^1].Position.Y) / 2;

        foreach (var row in Days.Children.GroupBy(static day => day.Position.Y))
        {
            float centerX = GetCenterX([.. row.Where(static day => day.Active)]);
            // Also move the hidden days, because the next bonus may show them.
            foreach (var day in row)
                day.Position -= new Vector3(centerX, centerY, 0);
        }
    }

    /// <summary>Returns the center of a row. Its last day can be wider than the others.</summary>
    static float GetCenterX(SceneObject[] row)
    {
        if (row.Length == 0)
            return 0;

        float left = row[0].Position.X - (row[0].Get<Sprite>().Width / 2f);
        float right = row[^1].Position.X + (row[^1].Get<Sprite>().Width / 2f);
        return (left + right) / 2;
    }
}
