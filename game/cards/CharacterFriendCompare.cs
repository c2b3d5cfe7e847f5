namespace Velmira;

/// <summary>Compares cards by their bonus for the pieces of one character.</summary>
public class CharacterFriendCompare(bool upper, int piece) : CharacterBaseCompare(upper)
{
    readonly int m_friend_num = piece;

    public override int Compare(CharacterCardData? d1, CharacterCardData? d2) => CompareKeys(GetBonus(d1!), GetBonus(d2!), d1!, d2!);

    int GetBonus(CharacterCardData data)
    {
        foreach (var friend in data.Friends ?? [])
        {
            if (friend.PieceId == m_friend_num)
                return friend.Level;
        }

        return 0;
    }
}
