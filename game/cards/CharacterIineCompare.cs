namespace Velmira;

/// <summary>Compares cards by likes (♥).</summary>
public class CharacterIineCompare(bool upper) : CharacterBaseCompare(upper)
{
    public override int Compare(CharacterCardData? d1, CharacterCardData? d2) => CompareKeys(d1!.Power, d2!.Power, d1, d2);
}
