namespace Velmira;

public class CharacterRareCompare(bool upper) : CharacterBaseCompare(upper)
{
    public override int Compare(CharacterCardData? d1, CharacterCardData? d2) => CompareKeys(d1!.RareBase, d2!.RareBase, d1, d2);
}
