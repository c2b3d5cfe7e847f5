using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>How far the player has come on the way to an event's next reward.</summary>
public sealed class RewardWay : Component
{
    public Label Text;

    public void Show(EpisodeInfoT episode, bool isOver)
    {
        int score = episode.Score, next = episode.EventReward.FindIndex(reward => reward.Point > score);
        int from = next > 0 ? episode.EventReward[next - 1].Point : 0;
        int to = next < 0 ? score : episode.EventReward[next].Point;
        Self.SetActive(episode.EventReward.Count > 0);
        Get<Slider>().Value = next < 0 ? 1 : (float)(score - from) / (to - from);
        Text.Text = isOver ? "おつかれさま！" : next < 0 ? "ぜんぶ もらったよ！" : $"つぎのごほうびまで あと{to - score:N0}{episode.RewardUnit}";
    }
}
