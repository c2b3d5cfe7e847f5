namespace Velmira;

/// <summary>A place on a screen that shows one piece bonus: the piece, and its percentage on a label below it.</summary>
public static class FriendPieceSlot
{
    static readonly Color ticket = new(1, 0.95f, 0.05f);

    /// <summary>Only pieces that can be drawn take a place.</summary>
    public static bool CanShow(CharacterFriendData friend) => CharacterPiece.Instance.HasPieceCharaName(friend.PieceId);

    /// <summary>Hides all places, then fills them in order.</summary>
    /// <param name="finish">Completes one place, whose bonus is given.</param>
    /// <returns>How many were filled.</returns>
    public static int ShowAll(IReadOnlyList<SceneObject> slots, List<CharacterFriendData> friends, Action<SceneObject, CharacterFriendData>? finish = null)
    {
        foreach (var slot in slots)
            slot.SetActive(false);
        int shown = 0;
        foreach (var friend in friends)
        {
            if (shown >= slots.Count || !CanShow(friend))
                continue;
            var slot = slots[shown++];
            Show(slot, friend, "");
            finish?.Invoke(slot, friend);
        }
        return shown;
    }

    /// <param name="ext">The stage's own look of the piece, or "".</param>
    public static void Show(SceneObject slot, CharacterFriendData friend, string ext)
    {
        slot.SetActive(true);
        CharacterPiece.Instance.SetupSprite(slot.Get<Sprite>(), friend.PieceId, 1, ext);
        var label = slot.GetInChildren<Label>(true);
        if (label == null)
            return;
        label.Text = $"+{friend.Level}%";
        label.Color = friend.IsBondslip ? ticket : new Color(1, 1, 1);
    }
}
