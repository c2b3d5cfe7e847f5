using net;

namespace Velmira;

/// <summary>Page that shows the contents of an item set.</summary>
public class ShopItemDetail : ShopPage
{
    public SceneObject ItemDetailRoot;
    public SetPlate SetItemObj;

    public SetContent[] ItemsObj = [];

    protected override SceneObject Root => ItemDetailRoot;

    public void OnHud(int data_idx)
    {
        Open(ShopMain.ModeT.ItemDetail);
        var set = Data.SetItem[data_idx];
        SetItemObj.Show(set, Data.GetBannerTexture(set), $"ダイヤ×{set.Dia.pay_num}(有償)");

        List<RewardSlot> contents = [.. set.Item.Rewards().Where(static reward => reward.IsUsed)];
        for (int i = 0; i < ItemsObj.Length; i++)
        {
            ItemsObj[i].Self.SetActive(i < contents.Count);
            if (i < contents.Count)
                ItemsObj[i].Show(contents[i]);
        }
    }
}
