namespace Velmira;

public class CharacterCharaCompare(bool upper) : CharacterBaseCompare(upper)
{
    public override int Compare(CharacterCardData? d1, CharacterCardData? d2) => CompareByCharacter(d1!, d2!);
}
