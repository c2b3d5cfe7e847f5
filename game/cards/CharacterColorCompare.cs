namespace Velmira;

/// <summary>Compares cards by charm color. The order is cyclic, with the given color first.</summary>
public class CharacterColorCompare(bool upper, int color) : CharacterBaseCompare(upper)
{
    const int ColorCount = 7;

    readonly int m_color_num = color;

    public override int Compare(CharacterCardData? d1, CharacterCardData? d2) =>
        CompareKeys(GetDistance(d1!), GetDistance(d2!), d1!, d2!);

    int GetDistance(CharacterCardData data) => kx_u.Repeat(m_color_num - data.Charm, 0, ColorCount - 1);
}
