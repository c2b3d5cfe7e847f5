using net;

namespace Velmira;

/// <summary>One of the presents for a place.</summary>
public sealed class PlaceReward : Component
{
    public Sprite Icon;
    public Label Name;

    /// <summary>Of a card that comes trained.</summary>
    public Label Level, Luck;

    /// <summary>Holds the luck with its sign.</summary>
    public SceneObject LuckSign;

    public void Show(RewardSlot reward)
    {
        Common.SetIconAtlas(Icon, reward.Type, reward.Id);
        Name.Text = CharacterCardData.GetCardNameCR(
            reward.Type == ItemKind.Card ? 3 : 1, WebMasterData.Instance.GetRewardName(reward.Type, reward.Id), reward.Count);
        var trained = WebMasterData.Instance.Master?.masterPresentCondition?.Find(row => row.id == reward.ConditionId);
        Level.Text = trained == null ? "" : "Lv" + trained.card_level;
        LuckSign.SetActive(trained != null);
        Luck.Text = $"{trained?.card_luck_point}";
    }
}
