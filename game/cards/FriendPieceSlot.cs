namespace Velmira;

/// <summary>Shows a piece bonus in percent, with icons if a special attack or friend ticket increases it.</summary>
public class FriendPieceSlot : Component
{
    static readonly Color TicketColor = new(1, 0.95f, 0.05f);

    public Label Percent;

    /// <summary>Icon shown when a special attack increases the bonus.</summary>
    public SceneObject Special;

    /// <summary>Icon shown when a friend ticket increases the bonus.</summary>
    public SceneObject Ticket;

    /// <summary>Returns whether there is a sprite for the piece.</summary>
    public static bool HasSprite(CharacterFriendData friend) => CharacterPiece.Instance.HasPieceCharaName(friend.PieceId);

    /// <summary>Shows the bonuses in the slots and hides the other slots.</summary>
    /// <returns>The number of bonuses shown.</returns>
    public static int ShowAll(IReadOnlyList<FriendPieceSlot> slots, List<CharacterFriendData> friends,
        Action<FriendPieceSlot, CharacterFriendData>? customize = null)
    {
        foreach (var slot in slots)
            slot.Self.SetActive(false);
        int shownCount = 0;
        foreach (var friend in friends)
        {
            if (shownCount >= slots.Count || !HasSprite(friend))
                continue;
            var slot = slots[shownCount++];
            slot.Show(friend);
            customize?.Invoke(slot, friend);
        }

        return shownCount;
    }

    void Show(CharacterFriendData friend)
    {
        Self.SetActive(true);
        CharacterPiece.Instance.SetupSprite(Get<Sprite>(), friend.PieceId, face: 1, ext: "");
        Percent.Text = $"+{friend.Level}%";
        Percent.Color = friend.IsBondslip ? TicketColor : new Color(1, 1, 1);
        Special.SetActive(friend.IsSpAtk);
        Ticket.SetActive(friend.IsBondslip);
    }
}
