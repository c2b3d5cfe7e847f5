using System.Numerics;

namespace Velmira;

/// <summary>The piece bonuses that the three cards of a team give together.</summary>
public partial class CharacterTeamRoot
{
    /// <summary>Its children are the places, in two rows.</summary>
    public SceneObject RootFriends;

    public int FriendsDistX = 70;
    public int FriendsDistY = 70;

    /// <summary>Colour of a piece that the stage does not use.</summary>
    public Color FriendGrayColor = new(0, 0, 0);

    readonly List<CharacterFriendData> teamBonuses = [];
    readonly List<CharacterFriendData> cardBonuses = [];
    Vector3 friendRootInitPos;

    public void SetFriendPieceInTeam(CharacterTeamData team_data)
    {
        SumPieceBonuses(team_data, static slot => 1);
        ShowFriends();
    }

    /// <summary>With what the stage makes of the bonuses; the stage is then played with them.</summary>
    public void SetFriendPieceInPazzle(CharacterTeamData team_data)
    {
        SumPieceBonuses(team_data, static slot => PazzleData.SpattackFriendRate[slot]);
        PazzleData.FriendPiece.Clear();
        PazzleData.FriendPiece.AddRange(teamBonuses);
        ShowFriends((slot, friend) =>
        {
            if (IsXmasCollection)
                slot.Get<Sprite>().SpriteName += PazzleData.GetExtraPiece(friend.PieceId);
            bool isUsed = PazzleData.IsMatchPiece(friend.PieceId);
            var color = isUsed ? new Color(1, 1, 1) : FriendGrayColor;
            slot.Get<Sprite>().Color = slot.Special.Get<Sprite>().Color = slot.Ticket.Get<Sprite>().Color = color;
            if (!isUsed)
                slot.Percent.Color = color;
        });
    }

    void SumPieceBonuses(CharacterTeamData team_data, Func<int, float> rate)
    {
        teamBonuses.Clear();
        for (int slot = 0; slot < team_data.Deck.Count; slot++)
        {
            CharacterCardData.CalcFriendPoint(team_data.Deck[slot], cardBonuses, CharacterWindow.OwnPieceBonus, rate(slot));
            foreach (var friend in cardBonuses)
            {
                var sum = teamBonuses.Find(f => f.PieceId == friend.PieceId);
                if (sum == null)
                {
                    teamBonuses.Add(friend);
                    continue;
                }
                sum.Level += friend.Level;
                sum.IsSpAtk |= friend.IsSpAtk;
                sum.IsBondslip |= friend.IsBondslip;
            }
        }
        teamBonuses.Sort(new CharacterFriendsCompare(true));
    }

    /// <summary>A list that fits into one row stands in the middle of both.</summary>
    void ShowFriends(Action<FriendPieceSlot, CharacterFriendData>? customize = null)
    {
        int shownCount = FriendPieceSlot.ShowAll(RootFriends.GetAll<FriendPieceSlot>(hidden: true), teamBonuses, customize);
        int half = RootFriends.ChildCount / 2;
        RootFriends.Position = half < shownCount
            ? friendRootInitPos
            : friendRootInitPos + new Vector3(FriendsDistX / 2 * (half - shownCount), -(FriendsDistY / 2), 0);
    }
}
