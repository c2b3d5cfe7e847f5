namespace Velmira;

/// <summary>One place of the card book.</summary>
public class CharaBookData(CharacterCardData card, int index)
{
    public CharacterCardData Card = card;
    public int Index = index;
}
