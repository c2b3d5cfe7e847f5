namespace Velmira;

public class CharacterLuckCompare(bool upper) : CharacterBaseCompare(upper)
{
    public override int Compare(CharacterCardData? d1, CharacterCardData? d2) => CompareKeys(d1!.Luck, d2!.Luck, d1, d2);
}
