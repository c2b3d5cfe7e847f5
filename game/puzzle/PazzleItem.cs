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

    const int AddSec = 5;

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
    readonly PazzleTelopBox[] getItem = [new(), new(), new(), new(), new()];

    readonly ItemType[] skillItemType = new ItemType[SKILL_ITEM_CNT];
    readonly List<string> m_list_get_present = [];
    readonly List<int> m_list_get_present_num = [];
    int skillItemCnt;
    int m_present_locus;

    kx_SystemSound m_sound;
    PazzlePanelInfo m_info;
    PazzlePanelFront m_front;
    PazzleLocus m_locus;
    PazzleTensionGauge m_tension_gauge;
    PazzleCharaDeck m_chara_deck;
    PazzleTime m_time;
    PazzleScore m_score;
    PazzleManager m_manager;

    /// <summary>Presents won of each rarity.</summary>
    public int[] Present { get; } = new int[6];

    public void Init()
    {
        getItemCnt = 0;
        for (var type = ItemType.MOFU; type <= ItemType.HAM; type++)
            CollectionItem.Add(new PazzleTelopBox { ItemType = type, ItemId = ItemTypeToItemId(type) });
        if (!m_manager.GatherEvent.Active)
            return;
        foreach (string id in m_manager.GatherEvent.ItemId)
            GatherItem.Add(new PazzleTelopBox { ItemType = ItemType.GATHER_1 + GatherItem.Count, ItemId = id });
    }

    // Presents of the board

    /// <summary>Takes the present of a piece that fell out of the board.</summary>
    public void GetPresentBlock(PazzleBlock block)
    {
        if (block.Data.Type != PazzleBlock.BlockType.PRESENT)
            return;
        m_sound.PlaySe("ITEM_GET");
        var pos = new Vector2(block.Self.Position.X, block.Self.Position.Y);
        if (GetTarget(block.ItemBox.ItemType) is not { } target || !m_locus.Play(pos, target, GetItem) || getItemCnt >= GET_ITEM_CNT)
        {
            GetItemWithEvent(block);
            return;
        }
        var waiting = getItem[getItemCnt++];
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
        else if (m_manager.GatherEvent.EventType == TimedGather)
        {
            ShowGather(type);
        }
        else
        {
            CntUpGather(type, out _, out int point);
            m_front.PlayGatherPoint("", point, new Vector2(block.Self.Position.X, block.Self.Position.Y));
        }
    }

    /// <summary>A light arrived.</summary>
    public void GetItem()
    {
        if (getItemCnt > 0)
            GetItem(getItem[--getItemCnt]);
    }

    public void GetItem(PazzleTelopBox box)
    {
        if (box.ItemType is >= ItemType.GATHER_1 and <= ItemType.GATHER_5)
            ShowGather(box.ItemType);
        else
            Apply(box);
    }

    public void AddPresent(PazzleTelopBox box)
    {
        int rarity = box.ItemType - ItemType.PRESENT_N;
        Present[rarity] = Math.Min(Present[rarity] + 1, PresentMax);
        m_info.DspOnPresentBox(m_list_get_present.Count, rarity, 0);
        m_list_get_present.Add(box.ItemId);
        m_list_get_present_num.Add(box.ItemNum);
    }

    public void CntUpGather(ItemType type, out int cnt, out int point)
    {
        int index = GatherItem.FindIndex(box => box.ItemType == type);
        cnt = index < 0 ? 0 : ++GatherItem[index].ItemNum;
        point = index < 0 ? 0 : m_manager.GatherEvent.ItemPoint[index];
    }

    public void CntUpCollection(ItemType type)
    {
        if (CollectionItem.Find(box => box.ItemType == type) is { } found)
            found.ItemNum++;
    }

    public string[] GetPresentArray() => [.. m_list_get_present];

    /// <summary>The places of these presents among the stage's rewards.</summary>
    public int[] GetPresentNumArray() => [.. m_list_get_present_num];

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
        skillItemCnt = 0;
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
        if (type > ItemType.TIME_5 || skillItemCnt >= SKILL_ITEM_CNT)
            return;
        skillItemType[skillItemCnt++] = type;
        foreach (var target in (ReadOnlySpan<PazzleLocus.PosType>)(type switch
        {
            ItemType.TENSION_UP => [PazzleLocus.PosType.TENSION],
            ItemType.CHARGE => [PazzleLocus.PosType.CHARA_C],
            ItemType.CHARGE_ALL => [PazzleLocus.PosType.CHARA_C, PazzleLocus.PosType.CHARA_L, PazzleLocus.PosType.CHARA_R],
            _ => [PazzleLocus.PosType.TIME],
        }))
        {
            m_locus.Play(SkillItemPos, target, GetSkillItem);
        }
    }

    /// <summary>A light arrived.</summary>
    public void GetSkillItem()
    {
        if (skillItemCnt > 0)
            GetSkillItem(skillItemType[--skillItemCnt]);
    }

    public void GetSkillItem(ItemType type)
    {
        switch (type)
        {
            case ItemType.TENSION_UP:
                m_tension_gauge.AddValue(TensionUpValue, false);
                break;
            case ItemType.CHARGE:
                m_chara_deck.AddCharge(0, ChargeUpValue);
                break;
            case ItemType.CHARGE_ALL:
                m_chara_deck.AddCharge(ChargeAllUpValue);
                break;
            case ItemType.TIME_5:
                m_time.AddGameSec(AddSec);
                break;
        }
    }

    protected override void OnCreate()
    {
        m_sound = kx_uo.GetSound();
        m_info = SceneObject.Find<PazzlePanelInfo>();
        m_front = SceneObject.Find<PazzlePanelFront>();
        m_locus = SceneObject.Find<PazzleLocus>();
        m_tension_gauge = SceneObject.Find<PazzleTensionGauge>();
        m_chara_deck = SceneObject.Find<PazzleCharaDeck>();
        m_time = SceneObject.Find<PazzleTime>();
        m_score = SceneObject.Find<PazzleScore>();
        m_manager = SceneObject.Find<PazzleManager>();
    }

    /// <summary>Where the light of an item flies to; null for what has no place.</summary>
    PazzleLocus.PosType? GetTarget(ItemType type)
    {
        const int LastBox = PazzleLocus.PosType.PRESENT_3 - PazzleLocus.PosType.PRESENT_0;
        return type switch
        {
            ItemType.TENSION_UP => PazzleLocus.PosType.TENSION,
            ItemType.CHARGE => PazzleLocus.PosType.CHARA_C + m_chara_deck.GetChargeMinNum(),
            ItemType.CHARGE_ALL => PazzleLocus.PosType.CHARA_ALL,
            ItemType.TIME_5 => PazzleLocus.PosType.TIME,
            ItemType.COIN => PazzleLocus.PosType.COIN,
            >= ItemType.PRESENT_N and <= ItemType.PRESENT_W => PazzleLocus.PosType.PRESENT_0 + Math.Min(m_present_locus++, LastBox),
            >= ItemType.GATHER_1 and <= ItemType.GATHER_5 when m_manager.GatherEvent.EventType == TimedGather =>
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
                m_tension_gauge.AddValue(TensionUpValue, false);
                break;
            case ItemType.CHARGE when m_time.IsPlay():
                m_chara_deck.AddChargeMin(ChargeUpValue);
                break;
            case ItemType.CHARGE_ALL when m_time.IsPlay():
                m_chara_deck.AddCharge(ChargeAllUpValue);
                break;
            case ItemType.TIME_5 when m_time.IsPlay():
                m_time.AddGameSec(AddSec);
                break;
            case ItemType.COIN:
                m_score.AddMoney(AddCoin);
                break;
            case >= ItemType.PRESENT_N and <= ItemType.PRESENT_W:
                AddPresent(box);
                break;
        }
    }

    void ShowGather(ItemType type)
    {
        CntUpGather(type, out int cnt, out _);
        int slot = type - ItemType.GATHER_1;
        m_info.DspOnPresentBox(slot, slot, cnt);
    }
}
