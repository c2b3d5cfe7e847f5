namespace Velmira;

public class CharacterLevelCompare(bool upper) : CharacterBaseCompare(upper)
{
    public override int Compare(CharacterCardData? d1, CharacterCardData? d2) => CompareKeys(d1!.Level, d2!.Level, d1, d2);
}
