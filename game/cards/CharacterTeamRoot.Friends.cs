using System.Numerics;

namespace Velmira;

/// <summary>Shows the total piece bonuses of the team.</summary>
public partial class CharacterTeamRoot
{
    /// <summary>Parent of the bonus slots, which are arranged in two rows.</summary>
    public SceneObject RootFriends;

    public int FriendsDistX = 70;
    public int FriendsDistY = 70;

    /// <summary>Color for pieces that don't appear in the stage.</summary>
    public Color FriendGrayColor = new(0, 0, 0);

    readonly List<CharacterFriendData> teamBonuses = [];
    readonly List<CharacterFriendData> cardBonuses = [];
    Vector3 friendRootInitPos;

    public void SetFriendPieceInTeam(CharacterTeamData team_data)
    {
        SumPieceBonuses(team_data, static _ => 1);
        ShowPieceBonuses();
    }

    /// <summary>Shows the bonuses, including those from special attacks, and applies them to the puzzle.</summary>
    public void SetFriendPieceInPazzle(CharacterTeamData team_data)
    {
        SumPieceBonuses(team_data, static slot => PazzleData.SpattackFriendRate[slot]);
        PazzleData.FriendPiece.Clear();
        PazzleData.FriendPiece.AddRange(teamBonuses);
        ShowPieceBonuses(StyleSlotForStage);
    }

    /// <summary>
    /// Shows the piece in the stage's design. Grays out the bonus if the stage doesn't use the piece.
    /// </summary>
    void StyleSlotForStage(FriendPieceSlot slot, CharacterFriendData friend)
    {
        if (IsXmasCollection)
            slot.Get<Sprite>().SpriteName += PazzleData.GetExtraPiece(friend.PieceId);

        bool isUsed = PazzleData.IsMatchPiece(friend.PieceId);
        var iconColor = isUsed ? new Color(1, 1, 1) : FriendGrayColor;
        slot.Get<Sprite>().Color = iconColor;
        slot.Special.Get<Sprite>().Color = iconColor;
        slot.Ticket.Get<Sprite>().Color = iconColor;

        // For used pieces, keep the color of the percentage. It shows whether the bonus includes a friend ticket.
        if (!isUsed)
            slot.Percent.Color = FriendGrayColor;
    }

    void SumPieceBonuses(CharacterTeamData team_data, Func<int, float> getSpecialAttackRate)
    {
        teamBonuses.Clear();
        for (int slot = 0; slot < team_data.Deck.Count; slot++)
        {
            foreach (var bonus in GetPieceBonuses(team_data.Deck[slot], getSpecialAttackRate(slot)))
            {
                var sum = teamBonuses.Find(teamBonus => teamBonus.PieceId == bonus.PieceId);
                if (sum == null)
                {
                    teamBonuses.Add(bonus);
                    continue;
                }

                sum.Level += bonus.Level;
                sum.IsSpAtk |= bonus.IsSpAtk;
                sum.IsBondslip |= bonus.IsBondslip;
            }
        }

        teamBonuses.Sort(new CharacterFriendsCompare(upper: true));
    }

    /// <summary>Returns a card's piece bonuses. The next call reuses the list.</summary>
    List<CharacterFriendData> GetPieceBonuses(CharacterCardData card, float specialAttackRate)
    {
        CharacterCardData.CalcFriendPoint(card, cardBonuses, CharacterWindow.OwnPieceBonus, specialAttackRate);
        return cardBonuses;
    }

    /// <summary>Shows the bonuses. Centers them if they fit into one row.</summary>
    void ShowPieceBonuses(Action<FriendPieceSlot, CharacterFriendData>? customize = null)
    {
        int shownCount = FriendPieceSlot.ShowAll(RootFriends.GetAll<FriendPieceSlot>(includeHidden: true), teamBonuses, customize);

        int slotsPerRow = RootFriends.ChildCount / 2;
        int emptySlots = slotsPerRow - shownCount;
        bool fitsIntoOneRow = emptySlots >= 0;
        RootFriends.Position = friendRootInitPos;
        if (fitsIntoOneRow)
            RootFriends.Position += new Vector3(FriendsDistX / 2 * emptySlots, -(FriendsDistY / 2), 0);
    }
}
