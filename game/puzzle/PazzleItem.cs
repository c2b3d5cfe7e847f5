using System.Numerics;

namespace Velmira;

/// <summary>Gives the player what presents hold. An item flies to its place on the screen and acts there.</summary>
public class PazzleItem : Component
{
    public enum ItemType
    {
        TENSION_UP, CHARGE, CHARGE_ALL, TIME_5, COIN, PRESENT_N, PRESENT_R, PRESENT_P, PRESENT_S, PRESENT_G, PRESENT_W,
        MOFU, USAGI, HIYOKO, NEKO, HAM, GATHER_1, GATHER_2, GATHER_3, GATHER_4, GATHER_5,
        GATHER_FAILURE_1, GATHER_FAILURE_2, GATHER_FAILURE_3, GATHER_FAILURE_4, GATHER_FAILURE_5, VALUE,
    }

    /// <summary>Most items in flight.</summary>
    public const int GET_ITEM_CNT = 5;

    public const int SKILL_ITEM_CNT = 4;

    /// <summary>Kinds that act in the stage.</summary>
    public const int PAZZLE_ITEM_COUNT = 5;

    const int AddedSeconds = 5;

    /// <summary>Gather events of this type show what was gathered in the boxes of the presents.</summary>
    const int TimedGather = 2;

    /// <summary>Most presents counted of a rarity.</summary>
    public int PresentMax = 9;

    public int TensionUpValue = 3;
    public int ChargeUpValue = 50;
    public int ChargeAllUpValue = 50;
    public int AddCoin = 100;
    public Vector2 SkillItemPos;

    /// <summary>One entry for each kind of ornament.</summary>
    public List<PazzleTelopBox> CollectionItem = [];

    /// <summary>One entry for each item of the gather event.</summary>
    public List<PazzleTelopBox> GatherItem = [];

    /// <summary>Items in flight.</summary>
    public int getItemCnt;

    /// <summary>The item that started last acts first, whichever light arrives.</summary>
    readonly PazzleTelopBox[] flyingItems = [new(), new(), new(), new(), new()];

    readonly ItemType[] flyingSkillItems = new ItemType[SKILL_ITEM_CNT];
    readonly List<string> presentIds = [];
    readonly List<int> presentIndexes = [];
    int flyingSkillItemCount;
    int presentTrailCount;

    kx_SystemSound sound;
    PazzlePanelInfo infoPanel;
    PazzlePanelFront frontPanel;
    PazzleLocus trails;
    PazzleTensionGauge tensionGauge;
    PazzleCharaDeck deck;
    PazzleTime time;
    PazzleScore score;
    PazzleManager manager;

    /// <summary>Presents won of each rarity.</summary>
    public int[] Present { get; } = new int[6];

    public void Init()
    {
        getItemCnt = 0;
        for (var type = ItemType.MOFU; type <= ItemType.HAM; type++)
            CollectionItem.Add(new PazzleTelopBox { ItemType = type, ItemId = ItemTypeToItemId(type) });
        if (!manager.GatherEvent.Active)
            return;
        foreach (string id in manager.GatherEvent.ItemId)
            GatherItem.Add(new PazzleTelopBox { ItemType = ItemType.GATHER_1 + GatherItem.Count, ItemId = id });
    }

    // Presents of the board

    /// <summary>Takes the present of a piece that fell out of the board.</summary>
    public void GetPresentBlock(PazzleBlock block)
    {
        if (block.Data.Type != PazzleBlock.BlockType.PRESENT)
            return;
        sound.PlaySe("ITEM_GET");
        var pos = new Vector2(block.Self.Position.X, block.Self.Position.Y);
        if (GetTrailTarget(block.ItemBox.ItemType) is not { } target || !trails.Play(pos, target, GetItem) || getItemCnt >= GET_ITEM_CNT)
        {
            GetItemWithEvent(block);
            return;
        }
        var waiting = flyingItems[getItemCnt++];
        waiting.ItemType = block.ItemBox.ItemType;
        waiting.ItemId = block.ItemBox.ItemId;
        waiting.ItemNum = block.ItemBox.ItemNum;
    }

    /// <summary>Applies the item of a piece at once.</summary>
    public void GetItemWithEvent(PazzleBlock block)
    {
        var type = (ItemType)block.Data.Present;
        if (type is >= ItemType.MOFU and <= ItemType.HAM)
        {
            CntUpCollection(type);
        }
        else if (type is < ItemType.GATHER_1 or > ItemType.GATHER_5)
        {
            Apply(block.ItemBox);
        }
        else if (manager.GatherEvent.EventType == TimedGather)
        {
            AddGatheredItem(type);
        }
        else
        {
            CntUpGather(type, out _, out int point);
            frontPanel.PlayGatherPoint("", point, new Vector2(block.Self.Position.X, block.Self.Position.Y));
        }
    }

    /// <summary>A light arrived.</summary>
    public void GetItem()
    {
        if (getItemCnt > 0)
            GetItem(flyingItems[--getItemCnt]);
    }

    public void GetItem(PazzleTelopBox box)
    {
        if (box.ItemType is >= ItemType.GATHER_1 and <= ItemType.GATHER_5)
            AddGatheredItem(box.ItemType);
        else
            Apply(box);
    }

    public void AddPresent(PazzleTelopBox box)
    {
        int rarity = box.ItemType - ItemType.PRESENT_N;
        Present[rarity] = Math.Min(Present[rarity] + 1, PresentMax);
        infoPanel.DspOnPresentBox(presentIds.Count, rarity, 0);
        presentIds.Add(box.ItemId);
        presentIndexes.Add(box.ItemNum);
    }

    public void CntUpGather(ItemType type, out int cnt, out int point)
    {
        int index = GatherItem.FindIndex(box => box.ItemType == type);
        cnt = index < 0 ? 0 : ++GatherItem[index].ItemNum;
        point = index < 0 ? 0 : manager.GatherEvent.ItemPoint[index];
    }

    public void CntUpCollection(ItemType type)
    {
        if (CollectionItem.Find(box => box.ItemType == type) is { } found)
            found.ItemNum++;
    }

    public string[] GetPresentArray() => [.. presentIds];

    /// <summary>The places of these presents among the stage's rewards.</summary>
    public int[] GetPresentNumArray() => [.. presentIndexes];

    public bool HaveGetItem() => getItemCnt > 0;

    public static string ItemTypeToItemId(ItemType type) => type switch
    {
        ItemType.USAGI => "omt_usagi",
        ItemType.HIYOKO => "omt_hiyoko",
        ItemType.NEKO => "omt_neko",
        ItemType.HAM => "omt_ham",
        _ => "omt_mofu",
    };

    public static ItemType ItemIdToItemType(string? id) => id switch
    {
        "omt_usagi" => ItemType.USAGI,
        "omt_hiyoko" => ItemType.HIYOKO,
        "omt_neko" => ItemType.NEKO,
        "omt_ham" => ItemType.HAM,
        _ => ItemType.MOFU,
    };

    // Items chosen at the entrance

    public void PlaySkillItemAtStart()
    {
        flyingSkillItemCount = 0;
        foreach (string id in PazzleManager.SkillItem)
        {
            ItemType? type = id switch
            {
                "pit_0001" => ItemType.TENSION_UP,
                "pit_0002" => ItemType.CHARGE,
                "pit_0003" => ItemType.CHARGE_ALL,
                "pit_0004" => ItemType.TIME_5,
                _ => null,
            };
            if (type != null)
                PlaySkillItem(type.Value);
        }
    }

    public void PlaySkillItem(ItemType type)
    {
        if (type > ItemType.TIME_5 || flyingSkillItemCount >= SKILL_ITEM_CNT)
            return;
        flyingSkillItems[flyingSkillItemCount++] = type;
        foreach (var target in (ReadOnlySpan<PazzleLocus.PosType>)(type switch
        {
            ItemType.TENSION_UP => [PazzleLocus.PosType.TENSION],
            ItemType.CHARGE => [PazzleLocus.PosType.CHARA_C],
            ItemType.CHARGE_ALL => [PazzleLocus.PosType.CHARA_C, PazzleLocus.PosType.CHARA_L, PazzleLocus.PosType.CHARA_R],
            _ => [PazzleLocus.PosType.TIME],
        }))
        {
            trails.Play(SkillItemPos, target, GetSkillItem);
        }
    }

    /// <summary>A light arrived.</summary>
    public void GetSkillItem()
    {
        if (flyingSkillItemCount > 0)
            GetSkillItem(flyingSkillItems[--flyingSkillItemCount]);
    }

    public void GetSkillItem(ItemType type)
    {
        switch (type)
        {
            case ItemType.TENSION_UP:
                tensionGauge.AddValue(TensionUpValue, false);
                break;
            case ItemType.CHARGE:
                deck.AddCharge(0, ChargeUpValue);
                break;
            case ItemType.CHARGE_ALL:
                deck.AddCharge(ChargeAllUpValue);
                break;
            case ItemType.TIME_5:
                time.AddGameSec(AddedSeconds);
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

    /// <summary>Where the light of an item flies to; null for what has no place.</summary>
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
            >= ItemType.PRESENT_N and <= ItemType.PRESENT_W => PazzleLocus.PosType.PRESENT_0 + Math.Min(presentTrailCount++, LastBox),
            >= ItemType.GATHER_1 and <= ItemType.GATHER_5 when manager.GatherEvent.EventType == TimedGather =>
                PazzleLocus.PosType.PRESENT_0 + Math.Min(type - ItemType.GATHER_1, LastBox),
            _ => null,
        };
    }

    /// <summary>Charges and time are worth nothing any more once the clock ran out.</summary>
    void Apply(PazzleTelopBox box)
    {
        switch (box.ItemType)
        {
            case ItemType.TENSION_UP:
                tensionGauge.AddValue(TensionUpValue, false);
                break;
            case ItemType.CHARGE when time.IsPlay():
                deck.AddChargeMin(ChargeUpValue);
                break;
            case ItemType.CHARGE_ALL when time.IsPlay():
                deck.AddCharge(ChargeAllUpValue);
                break;
            case ItemType.TIME_5 when time.IsPlay():
                time.AddGameSec(AddedSeconds);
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
        infoPanel.DspOnPresentBox(slot, slot, cnt);
    }
}
