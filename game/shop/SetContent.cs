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
        var tables = WebMasterData.Instance;
        Name.Text = CharacterCardData.GetCardNameCR(reward.Type == ItemKind.Card ? ItemKind.Card : ItemKind.Item,
            tables.GetRewardName(reward.Type, reward.Id), reward.Count);
        var start = string.IsNullOrEmpty(reward.ConditionId)
            ? null : tables.Master?.masterPresentCondition?.Find(row => row.id == reward.ConditionId);
        Level.Self.SetActive(start != null);
        Luck.Self.Parent.SetActive(start != null);
        Level.Text = $"Lv{start?.card_level}";
        Luck.Text = $"{start?.card_luck_point}";
    }
}
