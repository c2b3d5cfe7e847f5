using net;

namespace Velmira;

/// <summary>One of the items in an item set.</summary>
public sealed class SetContent : Component
{
    public Sprite Icon;
    public Label Name;

    // Initial level and luck of a card. Hidden for other items.
    public Label Level, Luck;

    public void Show(RewardSlot reward)
    {
        Common.SetIconAtlas(Icon, reward.Type, reward.Id);
        var masterData = WebMasterData.Instance;
        int nameFormat = reward.Type == ItemKind.Card ? ItemKind.Card : ItemKind.Item;
        Name.Text = CharacterCardData.GetCardNameCR(nameFormat, masterData.GetRewardName(reward.Type, reward.Id), reward.Count);
        var condition = string.IsNullOrEmpty(reward.ConditionId)
            ? null : masterData.Master?.masterPresentCondition?.Find(row => row.id == reward.ConditionId);
        Level.Self.SetActive(condition != null);
        Luck.Self.Parent.SetActive(condition != null);
        Level.Text = $"Lv{condition?.card_level}";
        Luck.Text = $"{condition?.card_luck_point}";
    }
}
