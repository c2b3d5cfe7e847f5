using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>What the points of an event bring next, below the list of its stages.</summary>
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
        (Name.Text, Icon.SpriteName) = ("", "");
        if (reward?.Item is not { Id.Length: > 0 } item)
            return;
        Name.Text = WebMasterData.Instance.GetRewardName(item.Type, item.Id) + (item is { Type: ItemKind.Card, Count: 1 } ? "" : $"×{item.Count:N0}");
        Common.SetIconAtlas(Icon, item.Type, item.Id);
    }
}
