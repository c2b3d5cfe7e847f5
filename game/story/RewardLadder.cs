using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>The rewards that an event's points bring, side by side: as many as there are icons, the next one among them.</summary>
public sealed class RewardLadder : Component
{
    public RewardIcon[] Icons = [];

    /// <summary>Lays the icons out.</summary>
    public Grid Row;

    /// <summary>Tints the rewards that are still to be reached.</summary>
    public Color ToCome = new(1, 1, 1);

    public void Show(EpisodeInfoT episode, bool isOpen)
    {
        int score = episode.Score;
        var next = episode.EventReward.Find(reward => reward.Point > score);
        int page = (next ?? episode.EventReward.LastOrDefault())?.Page ?? 0;
        var rewards = episode.EventReward.FindAll(reward => reward.Page == page);
        int nextIndex = next == null ? rewards.Count - 1 : rewards.IndexOf(next);
        rewards.RemoveRange(0, Math.Max(0, nextIndex - Icons.Length + 1));
        for (int i = 0; i < Icons.Length; i++)
        {
            Icons[i].Self.SetActive(i < rewards.Count);
            if (i >= rewards.Count)
                continue;
            bool isReached = rewards[i].Point <= score;
            Icons[i].Show(rewards[i], episode.RewardUnit, isReached);
            Icons[i].Beat(isOpen && rewards[i] == next);
            Icons[i].Get<Sprite>().Color = isReached ? new Color(1, 1, 1) : ToCome;
        }
        Row.Reposition();
    }
}
