namespace Velmira;

/// <summary>Compares cards by unique ID. Derived comparers use the ID only if their own keys are equal.</summary>
/// <param name="upper">Whether the order is ascending.</param>
public class CharacterBaseCompare(bool upper) : IComparer<CharacterCardData>
{
    protected readonly bool m_upper = upper;

    public virtual int Compare(CharacterCardData? d1, CharacterCardData? d2) => CompareValue(d1!.Id, d2!.Id);

    protected int CompareValue(long first, long second) => m_upper ? first.CompareTo(second) : second.CompareTo(first);

    /// <summary>Compares by the given keys. If they are equal, compares by character, rarity and unique ID.</summary>
    protected int CompareKeys(long firstKey, long secondKey, CharacterCardData d1, CharacterCardData d2)
    {
        int order = CompareValue(firstKey, secondKey);
        return order != 0 ? order : CompareByCharacter(d1, d2);
    }

    /// <summary>Compares by character, then by rarity and unique ID.</summary>
    protected int CompareByCharacter(CharacterCardData d1, CharacterCardData d2)
    {
        int characterOrder = CompareValue(GetCharaId(d1), GetCharaId(d2));
        if (characterOrder != 0)
            return characterOrder;
        int rarityOrder = CompareValue(d1.RareBase, d2.RareBase);
        return rarityOrder != 0 ? rarityOrder : CompareValue(d1.Id, d2.Id);
    }

    /// <summary>
    /// Returns the character ID as a sort key. Material cards come last in both ascending and descending order.
    /// </summary>
    protected int GetCharaId(CharacterCardData data)
    {
        const int BehindAllIdols = 1000000;
        if (!data.SynthesisOnly)
            return data.CharaId;
        return m_upper ? data.CharaId + BehindAllIdols : -data.CharaId;
    }
}
