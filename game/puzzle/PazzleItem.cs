using System.Numerics;

namespace Velmira;

/// <summary>Gives the player what presents hold.</summary>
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

    /// <summary>Presents won of each rarity.</summary>
    public int[] Present { get; } = new int[6];

    public void Init()
    {
    }

    /// <summary>Takes the present of a piece that fell out of the board.</summary>
    public void GetPresentBlock(PazzleBlock block)
    {
    }

    public string[] GetPresentArray() => [];

    public int[] GetPresentNumArray() => [];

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

    public void PlaySkillItemAtStart()
    {
    }
}
