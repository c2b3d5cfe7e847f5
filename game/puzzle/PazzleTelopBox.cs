using net;

namespace Velmira;

/// <summary>The contents of a present.</summary>
public class PazzleTelopBox
{
    public PazzleItem.ItemType ItemType = PazzleItem.ItemType.VALUE;
    public string ItemId = "";

    /// <summary>For rewards from the server, the index in their list. Otherwise, the number of items.</summary>
    public int ItemNum;

    public PazzleTelopBox()
    {
    }

    public PazzleTelopBox(PazzleItem.ItemType type, int num)
    {
        ItemType = type;
        ItemId = $"item_{type - PazzleItem.ItemType.PRESENT_N}";
        ItemNum = num;
    }

    public PazzleTelopBox(RewardInfo reward, int num)
    {
        ItemId = reward.itemId ?? "";
        ItemNum = num;
        ItemType = reward.itemType == ItemKind.SkillItem ? GetSkillItemType(ItemId) : GetPresentType(reward.rarity);
    }

    internal void CopyFrom(PazzleTelopBox other)
    {
        ItemType = other.ItemType;
        ItemId = other.ItemId;
        ItemNum = other.ItemNum;
    }

    static PazzleItem.ItemType GetPresentType(int rarity)
    {
        int type = (int)PazzleItem.ItemType.PRESENT_N + rarity - 1;
        return (PazzleItem.ItemType)Math.Clamp(type, (int)PazzleItem.ItemType.PRESENT_N, (int)PazzleItem.ItemType.GATHER_FAILURE_5);
    }

    /// <summary>
    /// Returns the type for an ID like "pit_0001". The number is the type's position, starting at 1. An ID without a
    /// number stands for the first type, and an unknown number for coins.
    /// </summary>
    static PazzleItem.ItemType GetSkillItemType(string id)
    {
        string[] parts = id.Split('_');
        bool hasNumber = parts.Length >= 2;
        if (!hasNumber)
            return PazzleItem.ItemType.TENSION_UP;

        int number = PazzleData.ParseIntOrZero(parts[1]);
        bool isKnown = number is >= 1 and <= PazzleItem.PAZZLE_ITEM_COUNT;
        return isKnown ? (PazzleItem.ItemType)(number - 1) : PazzleItem.ItemType.COIN;
    }
}
