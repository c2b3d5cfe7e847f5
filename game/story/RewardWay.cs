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
        int next = FindNextReward(episode);
        Self.SetActive(rewards.Count > 0);

        if (next < 0)
        {
            Get<Slider>().Value = 1;
        }
        else
        {
            int previousPoints = next > 0 ? rewards[next - 1].Point : 0;
            Get<Slider>().Value = (float)(score - previousPoints) / (rewards[next].Point - previousPoints);
        }

        Text.Text = GetText(episode, isEventOver);
    }

    /// <summary>Returns how many points the player still needs for the next reward.</summary>
    public static string GetText(EpisodeInfoT episode, bool isEventOver)
    {
        if (isEventOver)
            return "おつかれさま！";

        int next = FindNextReward(episode);
        if (next < 0)
            return "ぜんぶ もらったよ！";

        int missingPoints = episode.EventReward[next].Point - episode.Score;
        return $"つぎのごほうびまで あと{missingPoints:N0}{episode.RewardUnit}";
    }

    /// <summary>Returns the index of the next reward, or -1 if the player has received all of them.</summary>
    static int FindNextReward(EpisodeInfoT episode) => episode.EventReward.FindIndex(reward => reward.Point > episode.Score);
}
