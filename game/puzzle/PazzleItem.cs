using System.Numerics;
using net;

namespace Velmira;

/// <summary>
/// Collects presents and applies items. Each item flies to its target on the screen and takes effect there.
/// </summary>
public class PazzleItem : Component
{
    public enum ItemType
    {
        TENSION_UP, CHARGE, CHARGE_ALL, TIME_5, COIN, PRESENT_N, PRESENT_R, PRESENT_P, PRESENT_S, PRESENT_G, PRESENT_W,
        MOFU, USAGI, HIYOKO, NEKO, HAM, GATHER_1, GATHER_2, GATHER_3, GATHER_4, GATHER_5,
        GATHER_FAILURE_1, GATHER_FAILURE_2, GATHER_FAILURE_3, GATHER_FAILURE_4, GATHER_FAILURE_5, VALUE,
    }

    /// <summary>Maximum number of items that can fly across the screen at the same time.</summary>
    public const int GET_ITEM_CNT = 5;

    public const int SKILL_ITEM_CNT = 4;

    /// <summary>Number of item types that take effect during the stage.</summary>
    public const int PAZZLE_ITEM_COUNT = 5;

    const int SecondsPerTimeItem = 5;

    /// <summary>Maximum number of presents per rarity.</summary>
    public int PresentMax = 9;

    public int TensionUpValue = 3;
    public int ChargeUpValue = 50;
    public int ChargeAllUpValue = 50;
    public int AddCoin = 100;
    public Vector2 SkillItemPos;

    /// <summary>Collected ornaments, with one entry per type.</summary>
    public List<PazzleTelopBox> CollectionItem = [];

    /// <summary>Collected event items, with one entry per type.</summary>
    public List<PazzleTelopBox> GatherItem = [];

    /// <summary>Number of items that are flying across the screen.</summary>
    public int getItemCnt;

    /// <summary>Stack of the flying items. Whichever trail arrives next, the top item takes effect.</summary>
    readonly PazzleTelopBox[] flyingItems = [new(), new(), new(), new(), new()];

    readonly ItemType[] flyingSkillItems = new ItemType[SKILL_ITEM_CNT];

    // The collected presents: their item IDs and their indexes in the stage's list of rewards.
    readonly List<string> presentIds = [];
    readonly List<int> rewardIndexes = [];

    int flyingSkillItemCount;

    /// <summary>Index of the box for the next present. If there is no such box, the last one is used.</summary>
    int nextPresentBox;

    kx_SystemSound sound;
    PazzlePanelInfo infoPanel;
    PazzlePanelFront frontPanel;
    PazzleLocus trails;
    PazzleTensionGauge tensionGauge;
    PazzleCharaDeck deck;
    PazzleTime time;
    PazzleScore score;
    PazzleManager manager;

    /// <summary>Number of collected presents, indexed by rarity.</summary>
    public int[] Present { get; } = new int[6];

    public void Init()
    {
        getItemCnt = 0;
        foreach (var mascot in OrnamentMascot.All)
            CollectionItem.Add(new PazzleTelopBox { ItemType = mascot.PieceType, ItemId = mascot.ItemId });

        if (!manager.GatherEvent.Active)
            return;
        foreach (string id in manager.GatherEvent.ItemId)
            GatherItem.Add(new PazzleTelopBox { ItemType = ItemType.GATHER_1 + GatherItem.Count, ItemId = id });
    }

    // Presents from the board

    /// <summary>Collects the present of a piece that has fallen off the board.</summary>
    public void GetPresentBlock(PazzleBlock block)
    {
        if (block.Data.Type != PazzleBlock.BlockType.PRESENT)
            return;

        sound.PlaySe("ITEM_GET");
        var pos = new Vector2(block.Self.Position.X, block.Self.Position.Y);
        var type = block.ItemBox.ItemType;

        bool hasTrail = false;
        if (GetTrailTarget(type) is { } target)
            hasTrail = trails.Play(pos, target, GetItem);

        if (type is >= ItemType.PRESENT_N and <= ItemType.PRESENT_W)
            nextPresentBox++;

        bool hasRoom = getItemCnt < GET_ITEM_CNT;
        if (hasTrail && hasRoom)
        {
            flyingItems[getItemCnt].CopyFrom(block.ItemBox);
            getItemCnt++;
        }
        else
        {
            // There is no trail, or no room to store the present until its trail arrives. So apply it immediately.
            GetItemWithEvent(block);
        }
    }

    /// <summary>Applies the present of a piece immediately, without a trail.</summary>
    public void GetItemWithEvent(PazzleBlock block)
    {
        var type = (ItemType)block.Data.Present;
        if (IsOrnament(type))
        {
            CntUpCollection(type);
        }
        else if (!IsGatherItem(type))
        {
            Apply(block.ItemBox);
        }
        else if (manager.GatherEvent.IsTimed)
        {
            AddGatheredItem(type);
        }
        else
        {
            // Only timed events have item counters on the screen. In other events, show the points where the piece was.
            CntUpGather(type, out _, out int point);
            frontPanel.PlayGatherPoint(head: "", point, new Vector2(block.Self.Position.X, block.Self.Position.Y));
        }
    }

    /// <summary>Called when the trail of a present arrives. Applies the present.</summary>
    public void GetItem()
    {
        if (getItemCnt == 0)
            return;
        getItemCnt--;
        GetItem(flyingItems[getItemCnt]);
    }

    public void GetItem(PazzleTelopBox box)
    {
        if (IsGatherItem(box.ItemType))
            AddGatheredItem(box.ItemType);
        else
            Apply(box);
    }

    public void AddPresent(PazzleTelopBox box)
    {
        int rarity = box.ItemType - ItemType.PRESENT_N;
        Present[rarity] = Math.Min(Present[rarity] + 1, PresentMax);
        infoPanel.DspOnPresentBox(idx: presentIds.Count, kind: rarity, cnt: 0);
        presentIds.Add(box.ItemId);
        rewardIndexes.Add(box.ItemNum);
    }

    /// <summary>Increments the count of collected event items of this type.</summary>
    /// <param name="cnt">The new count.</param>
    /// <param name="point">Event points for the item.</param>
    public void CntUpGather(ItemType type, out int cnt, out int point)
    {
        int index = GatherItem.FindIndex(box => box.ItemType == type);
        if (index < 0)
        {
            cnt = point = 0;
            return;
        }

        GatherItem[index].ItemNum++;
        cnt = GatherItem[index].ItemNum;
        point = manager.GatherEvent.ItemPoint[index];
    }

    /// <summary>Increments the count of collected ornaments of this type.</summary>
    public void CntUpCollection(ItemType type)
    {
        var ornament = CollectionItem.Find(box => box.ItemType == type);
        if (ornament != null)
            ornament.ItemNum++;
    }

    public string[] GetPresentArray() => [.. presentIds];

    /// <summary>Returns the indexes of the collected presents in the stage's list of rewards.</summary>
    public int[] GetPresentNumArray() => [.. rewardIndexes];

    public bool HaveGetItem() => getItemCnt > 0;

    /// <summary>Returns the item ID of an ornament. For other types, returns the ID of the first ornament.</summary>
    public static string ItemTypeToItemId(ItemType type) => (OrnamentMascot.Find(type) ?? OrnamentMascot.All[0]).ItemId;

    public static ItemType ItemIdToItemType(string? id) => OrnamentMascot.Find(id)?.PieceType ?? ItemType.MOFU;

    // Items chosen before the stage

    public void PlaySkillItemAtStart()
    {
        flyingSkillItemCount = 0;
        foreach (string id in PazzleManager.SkillItem)
        {
            ItemType? type = id switch
            {
                ItemIds.TensionUp => ItemType.TENSION_UP,
                ItemIds.Charge => ItemType.CHARGE,
                ItemIds.ChargeAll => ItemType.CHARGE_ALL,
                ItemIds.AddTime => ItemType.TIME_5,
                _ => null,
            };

            if (type != null)
                PlaySkillItem(type.Value);
        }
    }

    public void PlaySkillItem(ItemType type)
    {
        bool isSkillItem = type is >= ItemType.TENSION_UP and <= ItemType.TIME_5;
        if (!isSkillItem || flyingSkillItemCount >= SKILL_ITEM_CNT)
            return;

        flyingSkillItems[flyingSkillItemCount] = type;
        flyingSkillItemCount++;

        PazzleLocus.PosType[] targets = type switch
        {
            ItemType.TENSION_UP => [PazzleLocus.PosType.TENSION],
            ItemType.CHARGE => [PazzleLocus.PosType.CHARA_C],
            ItemType.CHARGE_ALL => [PazzleLocus.PosType.CHARA_C, PazzleLocus.PosType.CHARA_L, PazzleLocus.PosType.CHARA_R],
            _ => [PazzleLocus.PosType.TIME],
        };

        // Each arriving trail applies one stored item. CHARGE_ALL has three trails but is stored only once, so the last
        // two arrivals find no item left.
        foreach (var target in targets)
            trails.Play(SkillItemPos, target, GetSkillItem);
    }

    /// <summary>Called when a trail arrives. Applies an item that the player chose before the stage.</summary>
    public void GetSkillItem()
    {
        if (flyingSkillItemCount == 0)
            return;
        flyingSkillItemCount--;
        GetSkillItem(flyingSkillItems[flyingSkillItemCount]);
    }

    /// <summary>Applies the effect of an item.</summary>
    public void GetSkillItem(ItemType type)
    {
        const int CenterSlot = 0;
        switch (type)
        {
            case ItemType.TENSION_UP:
                tensionGauge.AddValue(TensionUpValue, combo_check: false);
                break;
            case ItemType.CHARGE:
                deck.AddCharge(CenterSlot, ChargeUpValue);
                break;
            case ItemType.CHARGE_ALL:
                deck.AddCharge(ChargeAllUpValue);
                break;
            case ItemType.TIME_5:
                time.AddGameSec(SecondsPerTimeItem);
                break;
        }
    }

    protected override void OnCreate()
    {
        sound = kx_uo.GetSound();
        infoPanel = SceneObject.Find<PazzlePanelInfo>();
        frontPanel = SceneObject.Find<PazzlePanelFront>();
        trails = SceneObject.Find<PazzleLocus>();
        tensionGauge = SceneObject.Find<PazzleTensionGauge>();
        deck = SceneObject.Find<PazzleCharaDeck>();
        time = SceneObject.Find<PazzleTime>();
        score = SceneObject.Find<PazzleScore>();
        manager = SceneObject.Find<PazzleManager>();
    }

    static bool IsOrnament(ItemType type) => type is >= ItemType.MOFU and <= ItemType.HAM;

    static bool IsGatherItem(ItemType type) => type is >= ItemType.GATHER_1 and <= ItemType.GATHER_5;

    /// <summary>Returns the target of an item's trail, or null if this type of item has no trail.</summary>
    PazzleLocus.PosType? GetTrailTarget(ItemType type)
    {
        const int LastBox = PazzleLocus.PosType.PRESENT_3 - PazzleLocus.PosType.PRESENT_0;
        return type switch
        {
            ItemType.TENSION_UP => PazzleLocus.PosType.TENSION,
            ItemType.CHARGE => PazzleLocus.PosType.CHARA_C + deck.GetChargeMinNum(),
            ItemType.CHARGE_ALL => PazzleLocus.PosType.CHARA_ALL,
            ItemType.TIME_5 => PazzleLocus.PosType.TIME,
            ItemType.COIN => PazzleLocus.PosType.COIN,
            >= ItemType.PRESENT_N and <= ItemType.PRESENT_W => PazzleLocus.PosType.PRESENT_0 + Math.Min(nextPresentBox, LastBox),
            >= ItemType.GATHER_1 and <= ItemType.GATHER_5 when manager.GatherEvent.IsTimed =>
                PazzleLocus.PosType.PRESENT_0 + Math.Min(type - ItemType.GATHER_1, LastBox),
            _ => null,
        };
    }

    /// <summary>Applies an item. Charge and extra time have no effect after the time has run out.</summary>
    void Apply(PazzleTelopBox box)
    {
        switch (box.ItemType)
        {
            case ItemType.TENSION_UP:
                tensionGauge.AddValue(TensionUpValue, combo_check: false);
                break;
            case ItemType.CHARGE when time.IsPlay():
                deck.AddChargeMin(ChargeUpValue);
                break;
            case ItemType.CHARGE_ALL when time.IsPlay():
                deck.AddCharge(ChargeAllUpValue);
                break;
            case ItemType.TIME_5 when time.IsPlay():
                time.AddGameSec(SecondsPerTimeItem);
                break;
            case ItemType.COIN:
                score.AddMoney(AddCoin);
                break;
            case >= ItemType.PRESENT_N and <= ItemType.PRESENT_W:
                AddPresent(box);
                break;
        }
    }

    void AddGatheredItem(ItemType type)
    {
        CntUpGather(type, out int cnt, out _);
        int slot = type - ItemType.GATHER_1;
        infoPanel.DspOnPresentBox(idx: slot, kind: slot, cnt);
    }
}
