namespace Velmira;

/// <summary>A card that is shown in the card book, and the index of its slot.</summary>
public class CharaBookData(CharacterCardData card, int index)
{
    public CharacterCardData Card = card;
    public int Index = index;
}
