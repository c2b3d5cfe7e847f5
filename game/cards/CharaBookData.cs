namespace Velmira;

/// <summary>A card in the card book, with the index of its slot.</summary>
public class CharaBookData(CharacterCardData card, int index)
{
    public CharacterCardData Card = card;
    public int Index = index;
}
