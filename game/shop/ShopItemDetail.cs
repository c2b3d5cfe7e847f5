using net;

namespace Velmira;

/// <summary>What a set holds.</summary>
public class ShopItemDetail : ShopPage
{

    public SceneObject ItemDetailRoot;

    /// <summary>Picture, name, price, limit, period and stones of the set, in this order.</summary>
    public SceneObject SetItemObj;

    /// <summary>A place for each content.</summary>
    public SceneObject ItemsObj;

    protected override SceneObject Root => ItemDetailRoot;

    public void OnHud(int data_idx)
    {
        Open(ShopMain.ModeT.ItemDetail);
        MakeHud(data_idx);
    }

    public void MakeHud(int data_idx)
    {
        var set = Data.SetItem[data_idx];
        Main.BuyStone.ShowPicture(SetItemObj.Child(1), set.Item);
        SetItemObj.Child(2).Get<Label>().Text = set.Item.name;
        SetItemObj.Child(3).Get<Label>().Text = $"金額　{set.Dia.currency_num}円";
        ShopBuyStone.WriteOrHide(SetItemObj.Child(4), ShopBuyStone.GetLimit(set));
        ShopBuyStone.WriteOrHide(SetItemObj.Child(5), Main.BuyStone.SetItemPeriod);
        SetItemObj.Child(6).Child(1).Get<Label>().Text = $"ジュエル×{set.Dia.pay_num}(有償)";

        int slot = 0;
        foreach (var reward in set.Item.Rewards())
        {
            if (reward.Type != 0 && !string.IsNullOrEmpty(reward.Id))
                MakeContent(ItemsObj.Child(slot++), reward);
        }
        while (slot < ItemsObj.ChildCount)
            ItemsObj.Child(slot++).SetActive(false);
    }

    static void MakeContent(SceneObject place, RewardSlot reward)
    {
        place.SetActive(true);
        Common.SetIconAtlas(place.Child(0).Get<Sprite>(), reward.Type, reward.Id);
        var tables = WebMasterData.Instance;
        place.Child(1).Get<Label>().Text = reward.Type == ItemKind.Card
            ? CharacterCardData.GetCardNameCR(ItemKind.Card, tables.GetCardName(reward.Id), reward.Count)
            : CharacterCardData.GetCardNameCR(1, tables.GetItemName(reward.Id), reward.Count);

        var start = string.IsNullOrEmpty(reward.ConditionId)
            ? null : tables.Master?.masterPresentCondition?.Find(row => row.id == reward.ConditionId);
        place.Child(2).SetActive(start != null);
        place.Child(3).SetActive(start != null);
        if (start != null)
        {
            place.Child(2).Get<Label>().Text = $"Lv{start.card_level}";
            place.Child(3).Child(0).Get<Label>().Text = $"{start.card_luck_point}";
        }
    }
}
