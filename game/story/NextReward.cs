using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>
/// The next reward for event points, with the player's progress toward it. Shown below the stage list.
/// </summary>
public sealed class NextReward : Component
{
    public Label Name, Percent;
    public Slider Way;
    public Sprite Icon;

    public void Show(EpisodeInfoT episode)
    {
        var (reward, progress) = episode.GetProgress();
        Percent.Text = StoryEventCollection.FormatPercent(progress);
        Way.Value = progress;

        Name.Text = "";
        Icon.SpriteName = "";
        if (reward?.Item is not { Id.Length: > 0 } item)
            return;

        bool isSingleCard = item is { Type: ItemKind.Card, Count: 1 };
        string count = isSingleCard ? "" : $"×{item.Count:N0}";
        Name.Text = WebMasterData.Instance.GetRewardName(item.Type, item.Id) + count;
        Common.SetIconAtlas(Icon, item.Type, item.Id);
    }
}
