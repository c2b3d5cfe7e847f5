using net;
using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>A row of icons that shows the next event reward and those before and after it.</summary>
public sealed class RewardLadder : Component
{
    public RewardIcon[] Icons = [];

    public Grid Row;

    /// <summary>Tint of rewards that haven't been reached yet.</summary>
    public Color ToCome = new(1, 1, 1);

    public void Show(EpisodeInfoT episode, bool isEventOpen)
    {
        int score = episode.Score;
        var next = episode.EventReward.Find(reward => reward.Point > score);
        var rewards = GetVisibleRewards(episode.EventReward, next);

        for (int i = 0; i < Icons.Length; i++)
            Icons[i].Self.SetActive(i < rewards.Count);

        foreach (var (icon, reward) in Icons.Zip(rewards))
        {
            bool isReached = reward.Point <= score;
            icon.Show(reward, episode.RewardUnit, isReached);
            icon.Beat(isEventOpen && reward == next);
            icon.Get<Sprite>().Color = isReached ? new Color(1, 1, 1) : ToCome;
        }

        Row.Reposition();
    }

    /// <summary>
    /// Returns the rewards on the same page as the next reward. If the next reward wouldn't fit into the row, omits the
    /// lowest rewards.
    /// </summary>
    /// <param name="next">Null if all rewards have been reached.</param>
    List<PointReward> GetVisibleRewards(List<PointReward> eventRewards, PointReward? next)
    {
        var current = next ?? eventRewards.LastOrDefault();
        if (current == null)
            return [];

        var rewards = eventRewards.FindAll(reward => reward.Page == current.Page);
        int currentIndex = next == null ? rewards.Count - 1 : rewards.IndexOf(next);
        int firstVisibleIndex = Math.Max(0, currentIndex - Icons.Length + 1);
        return rewards[firstVisibleIndex..];
    }
}
