using net;

namespace Velmira;

/// <summary>One team of three, its totals and its merged piece bonuses.</summary>
public class CharacterTeamData
{
    public const int MEMBER_COUNT = 3;
    public const int TEAM_COUNT = 5;

    const string DefaultName = "ヴェルミラ候補生";

    /// <summary>A team without a leader has no name but this.</summary>
    const string EmptyName = " ";

    public string TeamName = "";

    /// <summary>0 to 4; the server counts from 1.</summary>
    public int TeamNum;

    /// <summary>The slots, the leader first. An empty slot holds the store's empty card.</summary>
    public List<CharacterCardData> Deck = [];

    public int Power;
    public int Luck;

    /// <summary>The leader's stage-drama skill.</summary>
    public string Making = "";

    /// <summary>The members' own bonuses, summed by piece.</summary>
    public List<CharacterFriendData> Friends = [];

    public bool EntryTeamChara(CharacterCardData chara)
    {
        if (Deck.Count >= MEMBER_COUNT)
            return false;
        Deck.Add(chara);
        AddTeamParam(chara, false);
        return true;
    }

    /// <summary>Counts a card in, or out; one that is counted already, or not at all, changes nothing.</summary>
    public void AddTeamParam(CharacterCardData chara, bool remove)
    {
        if (chara.IsEntryTeam(TeamNum) != remove)
            return;
        int sign = remove ? -1 : 1;
        Power += sign * chara.Power;
        Luck += sign * chara.Luck;
        foreach (var friend in chara.Friends ?? [])
            AddPieceBonus(friend.PieceId, sign * friend.Level);
        Friends.Sort(new CharacterFriendsCompare(true));
        chara.SetDeckFlag(TeamNum, remove);
    }

    public int GetMemberCount() => Deck.Count(static chara => chara.Id > 0);

    /// <summary>Counts all members anew, after one of them changed.</summary>
    public void UpdateTeamParam()
    {
        Power = Luck = 0;
        Friends.Clear();
        foreach (var chara in Deck)
            chara.DeckFlag &= ~(1 << TeamNum);
        foreach (var chara in Deck)
            AddTeamParam(chara, false);
        UpdateMakingSkill();
    }

    /// <param name="sw_num">The slot in which the card sits already, and with which it changes places; below 0 none.</param>
    public bool ChangeTeamChara(CharacterCardData chara, int num, int sw_num)
    {
        if (num >= Deck.Count)
            return false;
        if (sw_num < 0)
        {
            AddTeamParam(Deck[num], true);
            AddTeamParam(chara, false);
        }
        else
        {
            Deck[sw_num] = Deck[num];
        }
        Deck[num] = chara;
        if (chara.Id > 0 && TeamName is "" or EmptyName)
            SetTeamNameAuto();
        return true;
    }

    public void UpdateMakingSkill() => Making = Deck.Count > 0 ? Deck[0].Making : "";

    public void SetTeamNameAuto() => TeamName = Deck.Count > 0 && Deck[0].Id > 0 ? GetMasterTeamName(Deck) : EmptyName;

    /// <summary>The name for these three cards, these three idols, or two of them.</summary>
    public static string GetMasterTeamName(List<CharacterCardData> deck)
    {
        var row = CheckTeamMember(deck, 1, 3, false) ?? CheckTeamMember(deck, 2, 3, true) ?? CheckTeamMember(deck, 3, 2, true)
            ?? MasterNames.Find(static name => name.id_type == 0);
        return row?.name ?? DefaultName;
    }

    /// <summary>The first row of that kind that names at least <paramref name="same"/> of the members.</summary>
    public static MasterTeamName? CheckTeamMember(List<CharacterCardData> deck, int id_type, int same, bool chara_id) =>
        MasterNames.Find(row => row.id_type == id_type && deck.Sum(chara => CountMatches(row, chara_id ? chara.GetCharaId() : chara.CardId)) >= same);

    public TeamInfo GetWebTeamInfo() => new()
    {
        teamId = TeamNum + 1,
        name = TeamName,
        memberUids = Deck.ConvertAll(static chara => chara.Id),
    };

    static List<MasterTeamName> MasterNames =>
        (WebMasterData.Instance == null ? null : WebMasterData.Instance.Master?.masterTeamName) ?? [];

    static int CountMatches(MasterTeamName row, string key) =>
        key == "" ? 0 : (row.member1_id == key ? 1 : 0) + (row.member2_id == key ? 1 : 0) + (row.member3_id == key ? 1 : 0);

    void AddPieceBonus(int piece, int level)
    {
        var friend = Friends.Find(f => f.PieceId == piece);
        if (friend == null)
        {
            if (level > 0)
                Friends.Add(new CharacterFriendData(piece, level));
            return;
        }
        friend.Level = Math.Max(friend.Level + level, 0);
        if (friend.Level == 0)
            Friends.Remove(friend);
    }
}
