using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>Shows how close the player is to the next reward in an event.</summary>
public sealed class RewardWay : Component
{
    public Label Text;

    public void Show(EpisodeInfoT episode, bool isEventOver)
    {
        int score = episode.Score;
        var rewards = episode.EventReward;
        int next = rewards.FindIndex(reward => reward.Point > score);
        Self.SetActive(rewards.Count > 0);

        if (next < 0)
        {
            Get<Slider>().Value = 1;
            Text.Text = "ぜんぶ もらったよ！";
        }
        else
        {
            int previousPoints = next > 0 ? rewards[next - 1].Point : 0;
            int nextPoints = rewards[next].Point;

            Get<Slider>().Value = (float)(score - previousPoints) / (nextPoints - previousPoints);
            Text.Text = $"つぎのごほうびまで あと{nextPoints - score:N0}{episode.RewardUnit}";
        }

        if (isEventOver)
            Text.Text = "おつかれさま！";
    }
}
