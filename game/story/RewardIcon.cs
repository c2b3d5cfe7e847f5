using net;

namespace Velmira;

/// <summary>A reward for reaching a certain number of event points.</summary>
public sealed class RewardIcon : Component
{
    public Label Count;

    /// <summary>Number of points required.</summary>
    public Label Points;

    /// <summary>Check mark for a reward that the player has received.</summary>
    public SceneObject Done;

    public void Show(PointReward reward, string unit, bool isReached)
    {
        Common.SetIconAtlas(Get<Sprite>(), reward.Item.Type, reward.Item.Id);
        bool isSingleCard = reward.Item is { Type: ItemKind.Card, Count: 1 };
        Count.Text = isSingleCard ? "" : $"{reward.Item.Count:N0}";
        Points.Text = FormatPoints(reward.Point) + unit;
        Done.SetActive(isReached);
    }

    /// <summary>Starts or stops the pulse animation, which highlights the next reward.</summary>
    public void Beat(bool on)
    {
        Get<TweenScale>().Enabled = on;
        Self.Scale = System.Numerics.Vector3.One;
    }

    /// <summary>Formats points. Shortens multiples of 10,000, for example 150,000 to 15万.</summary>
    static string FormatPoints(int points)
    {
        const int Man = 10_000;
        return points >= Man && points % Man == 0 ? $"{points / Man}万" : $"{points:N0}";
    }
}
