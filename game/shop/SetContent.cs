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
        Name.Text = CharacterCardData.GetCardNameCR(reward.Type, masterData.GetRewardName(reward.Type, reward.Id), reward.Count);

        bool hasCondition = !string.IsNullOrEmpty(reward.ConditionId);
        var cardStatus = hasCondition ? masterData.Master?.masterPresentCondition?.Find(row => row.id == reward.ConditionId) : null;
        Level.Self.SetActive(cardStatus != null);
        Luck.Self.Parent.SetActive(cardStatus != null);
        Level.Text = $"Lv{cardStatus?.card_level}";
        Luck.Text = $"{cardStatus?.card_luck_point}";
    }
}
