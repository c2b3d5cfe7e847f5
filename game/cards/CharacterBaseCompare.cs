namespace Velmira;

/// <summary>Orders cards. Every order ends on the unique id, so it never depends on the way of sorting.</summary>
public class CharacterBaseCompare(bool upper) : IComparer<CharacterCardData>
{
    protected readonly bool m_upper = upper;

    public virtual int Compare(CharacterCardData? d1, CharacterCardData? d2) => CompareValue(d1!.Id, d2!.Id);

    protected int CompareValue(long first, long second) => m_upper ? first.CompareTo(second) : second.CompareTo(first);

    /// <summary>By the sort's own key, then by character, rarity and unique id.</summary>
    protected int CompareKeys(long first, long second, CharacterCardData d1, CharacterCardData d2)
    {
        int order = CompareValue(first, second);
        if (order == 0)
            order = CompareValue(GetCharaId(d1), GetCharaId(d2));
        if (order == 0)
            order = CompareValue(d1.RareBase, d2.RareBase);
        return order != 0 ? order : CompareValue(d1.Id, d2.Id);
    }

    /// <summary>Material cards come after all idols, and in the same order among themselves, in both directions.</summary>
    protected int GetCharaId(CharacterCardData data) =>
        !data.SynthesisOnly ? data.CharaId : m_upper ? data.CharaId + 1000000 : -data.CharaId;
}
