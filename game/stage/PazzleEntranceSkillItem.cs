using System.Collections;
using net;

namespace Velmira;

/// <summary>The skill items below the team. They help in the stage and are consumed when it starts.</summary>
public class PazzleEntranceSkillItem : Component
{
    public enum ModeT
    {
        DspItemList, ItemMenu, BuyConfirm, BuyLog, Shortage,
    }

    public class ItemInfoT
    {
        public MasterItemShop MasterShop;
        public MasterItem MasterItem;

        /// <summary>Number of these items that the player owns, not counting the one selected for this stage.</summary>
        public int ItemCnt;

        /// <summary>Whether the item is selected for this stage.</summary>
        public bool ItemUsed;
    }

    public SceneObject UIRoot;

    /// <summary>Contains one cell for each item, cloned from the first cell.</summary>
    public Grid ItemGrid;

    public SceneObject ItemBase;

    /// <summary>Dims the screen behind an open panel.</summary>
    public SceneObject MaskBg;

    /// <summary>Tint of items that aren't available.</summary>
    public Color ZeroColor = new(1, 1, 1);

    /// <summary>Tint of items selected for this stage.</summary>
    public Color UsedColor = new(1, 1, 1);

    public List<ItemInfoT> ItemList = [];

    /// <summary>Index of the item shown in the panels.</summary>
    public int SelectItem;

    PazzleEntranceSkillItemMenu menuPanel;
    PazzleEntranceSkillItemConfirm confirmPanel;
    PazzleEntranceSkillItemBuyLog buyLogPanel;
    PazzleEntranceSkillItemShortage shortagePanel;

    protected override void OnCreate()
    {
        menuPanel = Get<PazzleEntranceSkillItemMenu>();
        confirmPanel = Get<PazzleEntranceSkillItemConfirm>();
        buyLogPanel = Get<PazzleEntranceSkillItemBuyLog>();
        shortagePanel = Get<PazzleEntranceSkillItemShortage>();
    }

    public void Init()
    {
        MakeItemList();
        UIRoot.SetActive(ItemList.Count > 0);
        if (ItemList.Count > 0)
            CreateCells();
        SetModeActive(ModeT.DspItemList);
    }

    /// <summary>Cancels pending taps, which could change the selection, and returns the selected item IDs.</summary>
    public List<string> FinishSelection()
    {
        StopRoutines();
        return [.. ItemList.Where(static item => item.ItemUsed).Select(static item => item.MasterItem.id)];
    }

    /// <summary>Updates the counts from a server response.</summary>
    public void ModifyItemList(List<ItemInfo>? items)
    {
        foreach (var item in ItemList)
        {
            var ownedItem = items?.Find(owned => owned.itemId == item.MasterItem.id);
            if (ownedItem == null)
                continue;

            // The server's count includes the selected item until the stage starts.
            int selectedCount = item.ItemUsed ? 1 : 0;
            item.ItemCnt = ownedItem.count - selectedCount;
        }

        UpdateCells();
    }

    public void SetModeActive(ModeT mode)
    {
        menuPanel.SetActive(mode == ModeT.ItemMenu);
        confirmPanel.SetActive(mode == ModeT.BuyConfirm);
        buyLogPanel.SetActive(mode == ModeT.BuyLog);
        shortagePanel.SetActive(mode == ModeT.Shortage);
        MaskBg.SetActive(mode != ModeT.DspItemList);

        if (mode == ModeT.DspItemList)
            UpdateCells();
    }

    public void OnClickItem(SceneObject cell)
    {
        SelectItem = cell.Index;
        // Block the other buttons until the menu opens.
        MaskBg.SetActive(true);
        Common.PlaySe("SE_OK");
        StartRoutine(OpenMenu());
    }

    internal Color GetColor(ItemInfoT item)
    {
        if (item.ItemUsed)
            return UsedColor;
        return item.ItemCnt != 0 ? new Color(1, 1, 1) : ZeroColor;
    }

    void MakeItemList()
    {
        var master = WebMasterData.Instance.Master;
        var items =
            from offer in master?.masterItemShop ?? []
            where offer.IsInUse && !string.IsNullOrEmpty(offer.item_id)
            let item = master!.masterItem?.Find(row => row.id == offer.item_id)
            where item != null
            orderby offer.display_order descending
            select new ItemInfoT { MasterShop = offer, MasterItem = item, ItemCnt = GetOwnedCount(item.id) };
        ItemList = [.. items];
    }

    static int GetOwnedCount(string itemId) => UserPrefs.Instance.User.ItemInfo.Find(item => item.itemId == itemId)?.count ?? 0;

    void CreateCells()
    {
        for (int i = 1; i < ItemList.Count; i++)
            ItemBase.Clone().SetParent(ItemGrid.Self);
        ItemGrid.Reposition();
    }

    void UpdateCells()
    {
        bool isTutorial = PazzleData.TutorialNum >= 1;
        bool canUseItems = !isTutorial;

        for (int i = 0; i < ItemList.Count; i++)
        {
            var item = ItemList[i];
            var cell = ItemGrid.Self.Child(i);
            var count = cell.Get<PazzleEntranceSkillItemCell>().Count;
            var button = cell.Get<Button>();

            Common.SetIconAtlas(cell.Get<Sprite>(), ItemKind.SkillItem, item.MasterItem.id);
            count.Text = $"×{item.ItemCnt}";
            button.Enabled = canUseItems;
            cell.Get<Collider>().Enabled = canUseItems;

            if (!canUseItems)
                count.Color = ZeroColor;
            var color = canUseItems ? GetColor(item) : ZeroColor;
            Common.SetColorUIButton(button, color.R, color.G, color.B, color.A);
        }
    }

    IEnumerator OpenMenu()
    {
        yield return Wait.Seconds(TapDelay.Normal);
        SetModeActive(ModeT.ItemMenu);
    }
}
