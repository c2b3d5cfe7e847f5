namespace Velmira;

/// <summary>A place on a screen that shows one piece bonus: the piece, its percentage, and what raises it.</summary>
public class FriendPieceSlot : Component
{
    static readonly Color ticketColor = new(1, 0.95f, 0.05f);

    public Label Percent;

    /// <summary>Marks a bonus that the stage raises, and one that a friend ticket does.</summary>
    public SceneObject Special;

    public SceneObject Ticket;

    /// <summary>Only pieces that can be drawn take a place.</summary>
    public static bool CanShow(CharacterFriendData friend) => CharacterPiece.Instance.HasPieceCharaName(friend.PieceId);

    /// <summary>Fills the places in order and hides the others.</summary>
    /// <returns>How many were filled.</returns>
    public static int ShowAll(IReadOnlyList<FriendPieceSlot> slots, List<CharacterFriendData> friends, Action<FriendPieceSlot, CharacterFriendData>? customize = null)
    {
        foreach (var slot in slots)
            slot.Self.SetActive(false);
        int shownCount = 0;
        foreach (var friend in friends)
        {
            if (shownCount >= slots.Count || !CanShow(friend))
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
        CharacterPiece.Instance.SetupSprite(Get<Sprite>(), friend.PieceId, 1, "");
        Percent.Text = $"+{friend.Level}%";
        Percent.Color = friend.IsBondslip ? ticketColor : new Color(1, 1, 1);
        Special.SetActive(friend.IsSpAtk);
        Ticket.SetActive(friend.IsBondslip);
    }
}
