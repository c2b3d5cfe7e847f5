using net;

namespace Velmira;

/// <summary>A reward for reaching a certain rank in an event.</summary>
public sealed class PlaceReward : Component
{
    public Sprite Icon;
    public Label Name;

    /// <summary>Level and luck of the reward, if it's a card that has already been trained.</summary>
    public Label Level, Luck;

    /// <summary>Parent of the luck label and its icon.</summary>
    public SceneObject LuckSign;

    public void Show(RewardSlot reward)
    {
        Common.SetIconAtlas(Icon, reward.Type, reward.Id);
        string name = WebMasterData.Instance.GetRewardName(reward.Type, reward.Id);
        Name.Text = CharacterCardData.GetCardNameCR(reward.Type, name, reward.Count);

        var cardStatus = WebMasterData.Instance.Master?.masterPresentCondition?.Find(row => row.id == reward.ConditionId);
        Level.Text = cardStatus == null ? "" : "Lv" + cardStatus.card_level;
        LuckSign.SetActive(cardStatus != null);
        Luck.Text = $"{cardStatus?.card_luck_point}";
    }
}
