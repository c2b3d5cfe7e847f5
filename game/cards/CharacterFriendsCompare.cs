namespace Velmira;

/// <summary>Compares piece bonuses by character number.</summary>
public class CharacterFriendsCompare(bool upper) : IComparer<CharacterFriendData>
{
    readonly bool m_upper = upper;

    public int Compare(CharacterFriendData? d1, CharacterFriendData? d2) =>
        m_upper ? d1!.PieceId.CompareTo(d2!.PieceId) : d2!.PieceId.CompareTo(d1!.PieceId);
}
