using net;

namespace Velmira;

/// <summary>A reward on the way of an event.</summary>
public sealed class RewardIcon : Component
{
    public Label Count;

    /// <summary>What it takes.</summary>
    public Label Points;

    /// <summary>Ticks a reward that the player has.</summary>
    public SceneObject Done;

    public void Show(PointReward reward, string unit, bool isReached)
    {
        Common.SetIconAtlas(Get<Sprite>(), reward.Item.Type, reward.Item.Id);
        Count.Text = reward.Item is { Type: ItemKind.Card, Count: 1 } ? "" : $"{reward.Item.Count:N0}";
        Points.Text = (reward.Point >= 10_000 && reward.Point % 10_000 == 0 ? $"{reward.Point / 10_000}万" : $"{reward.Point:N0}") + unit;
        Done.SetActive(isReached);
    }

    /// <summary>Beats while it is what the player plays for.</summary>
    public void Beat(bool on)
    {
        Get<TweenScale>().Enabled = on;
        Self.Scale = System.Numerics.Vector3.One;
    }
}
