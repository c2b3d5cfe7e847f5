using net;

namespace Velmira;

/// <summary>A team of three cards, with the totals of their stats and piece bonuses.</summary>
public class CharacterTeamData
{
    public const int MEMBER_COUNT = TeamRules.MemberCount;
    public const int TEAM_COUNT = TeamRules.TeamCount;

    const string DefaultName = "ヴェルミラ候補生";

    /// <summary>Name of teams without a leader.</summary>
    const string EmptyName = " ";

    public string TeamName = "";

    /// <summary>Index from 0 to 4. The server counts from 1.</summary>
    public int TeamNum;

    /// <summary>Cards by slot, starting with the leader. Empty slots contain a card with the ID 0.</summary>
    public List<CharacterCardData> Deck = [];

    public int Power;
    public int Luck;

    /// <summary>ID of the leader's stage drama.</summary>
    public string Making = "";

    /// <summary>Sum of the members' piece bonuses, without tickets and special attacks.</summary>
    public List<CharacterFriendData> Friends = [];

    public bool EntryTeamChara(CharacterCardData chara)
    {
        if (Deck.Count >= MEMBER_COUNT)
            return false;
        Deck.Add(chara);
        AddTeamParam(chara, remove: false);
        return true;
    }

    /// <summary>
    /// Adds a card's stats to the team's totals, or subtracts them. Does nothing if this has already been done.
    /// </summary>
    public void AddTeamParam(CharacterCardData chara, bool remove)
    {
        bool isIncluded = chara.IsEntryTeam(TeamNum);
        bool isAlreadyDone = remove ? !isIncluded : isIncluded;
        if (isAlreadyDone)
            return;

        int sign = remove ? -1 : 1;
        Power += sign * chara.Power;
        Luck += sign * chara.Luck;

        foreach (var friend in chara.Friends ?? [])
            ChangePieceBonus(friend.PieceId, sign * friend.Level);
        Friends.Sort(new CharacterFriendsCompare(upper: true));

        chara.SetDeckFlag(TeamNum, remove: remove);
    }

    public int GetMemberCount() => Deck.Count(static chara => chara.Id > 0);

    /// <summary>Recalculates the totals from all members.</summary>
    public void UpdateTeamParam()
    {
        Power = Luck = 0;
        Friends.Clear();

        // AddTeamParam skips cards that are marked as members, so remove the marks first.
        foreach (var chara in Deck)
            chara.DeckFlag &= ~(1 << TeamNum);

        foreach (var chara in Deck)
            AddTeamParam(chara, remove: false);
        UpdateMakingSkill();
    }

    /// <param name="sw_num">
    /// Current slot of the card if it is already in the team. The member in slot <paramref name="num"/> then moves
    /// there. Negative if the card isn't in the team.
    /// </param>
    public bool ChangeTeamChara(CharacterCardData chara, int num, int sw_num)
    {
        if (num >= Deck.Count)
            return false;

        var previousMember = Deck[num];
        bool isAlreadyMember = sw_num >= 0;
        if (isAlreadyMember)
        {
            Deck[sw_num] = previousMember;
        }
        else
        {
            AddTeamParam(previousMember, remove: true);
            AddTeamParam(chara, remove: false);
        }

        Deck[num] = chara;

        bool hasName = TeamName is not ("" or EmptyName);
        if (chara.Id > 0 && !hasName)
            SetTeamNameAuto();

        return true;
    }

    public void UpdateMakingSkill() => Making = Deck.Count > 0 ? Deck[0].Making : "";

    public void SetTeamNameAuto() => TeamName = Deck.Count > 0 && Deck[0].Id > 0 ? GetMasterTeamName(Deck) : EmptyName;

    /// <summary>
    /// Returns the team name for these three cards. If there is none, looks for a name for their three characters, then
    /// for any two of them.
    /// </summary>
    public static string GetMasterTeamName(List<CharacterCardData> deck)
    {
        var row = CheckTeamMember(deck, TeamNameType.ThreeCards, same: 3, chara_id: false)
            ?? CheckTeamMember(deck, TeamNameType.ThreeIdols, same: 3, chara_id: true)
            ?? CheckTeamMember(deck, TeamNameType.TwoIdols, same: 2, chara_id: true)
            ?? TeamNameRows.Find(static name => name.id_type == TeamNameType.Default);
        return row?.name ?? DefaultName;
    }

    /// <summary>
    /// Returns the first team name of the given type for which at least <paramref name="same"/> of the members match.
    /// </summary>
    /// <param name="chara_id">Whether to match the members' characters instead of their cards.</param>
    public static MasterTeamName? CheckTeamMember(List<CharacterCardData> deck, int id_type, int same, bool chara_id)
    {
        List<string> ids = deck.ConvertAll(chara => chara_id ? chara.GetCharaId() : chara.CardId);
        return TeamNameRows.Find(row => row.id_type == id_type && ids.Sum(id => CountMatches(row, id)) >= same);
    }

    public TeamInfo GetWebTeamInfo() => new()
    {
        teamId = TeamNum + 1,
        name = TeamName,
        memberUids = Deck.ConvertAll(static chara => chara.Id),
    };

    static List<MasterTeamName> TeamNameRows =>
        (WebMasterData.Instance == null ? null : WebMasterData.Instance.Master?.masterTeamName) ?? [];

    static int CountMatches(MasterTeamName row, string key)
    {
        if (key == "")
            return 0;

        int count = 0;
        if (row.member1_id == key)
            count++;
        if (row.member2_id == key)
            count++;
        if (row.member3_id == key)
            count++;
        return count;
    }

    void ChangePieceBonus(int piece, int change)
    {
        var bonus = Friends.Find(friend => friend.PieceId == piece);
        if (bonus == null)
        {
            if (change > 0)
                Friends.Add(new CharacterFriendData(piece, change));
            return;
        }

        bonus.Level = Math.Max(bonus.Level + change, 0);
        if (bonus.Level == 0)
            Friends.Remove(bonus);
    }
}
