using net;

namespace Velmira;

/// <summary>What a present holds.</summary>
public class PazzleTelopBox
{
    public PazzleItem.ItemType ItemType = PazzleItem.ItemType.VALUE;
    public string ItemId = "";

    /// <summary>For rewards of the stage their place in the list of rewards, else a count.</summary>
    public int ItemNum;

    public PazzleTelopBox()
    {
    }

    public PazzleTelopBox(PazzleItem.ItemType type, int num)
    {
        ItemType = type;
        ItemId = $"item_{(int)type - 5}";
        ItemNum = num;
    }

    public PazzleTelopBox(RewardInfo reward, int num)
    {
        ItemId = reward.itemId ?? "";
        ItemNum = num;
        ItemType = reward.itemType == ItemKind.SkillItem
            ? GetSkillItemType(ItemId)
            : (PazzleItem.ItemType)Math.Clamp(reward.rarity + 4, (int)PazzleItem.ItemType.PRESENT_N, (int)PazzleItem.ItemType.GATHER_FAILURE_5);
    }

    static PazzleItem.ItemType GetSkillItemType(string id)
    {
        string[] parts = id.Split('_');
        if (parts.Length < 2)
            return PazzleItem.ItemType.TENSION_UP;
        return int.TryParse(parts[1], out int number) && number is >= 1 and <= 5
            ? (PazzleItem.ItemType)(number - 1)
            : PazzleItem.ItemType.COIN;
    }
}
