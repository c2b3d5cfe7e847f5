using net;
using vosk;

namespace Velmira.Server;

static class Teams
{
    /// <summary>Maximum length of a team's name, counted like in text fields: an emoji is one character.</summary>
    const int MaxNameLength = 20;

    /// <summary>
    /// Returns the teams that the game shows. Cards that are missing from the tables leave an empty slot. If the leader
    /// of the main team is missing, another idol replaces her, because the home screen needs a leader.
    /// </summary>
    public static List<TeamInfo> GetAll(Player player)
    {
        List<long> idols = [.. player.State.Cards.Where(card => player.Master.FindCard(card.cardId) is { IsIdol: true }).Select(card => card.uid)];
        List<TeamInfo> teams = player.State.Teams.ConvertAll(team => new TeamInfo
        {
            teamId = team.teamId, name = team.name, memberUids = team.memberUids.ConvertAll(uid => idols.Contains(uid) ? uid : 0),
        });

        List<long> mainMembers = teams[player.Profile.teamId - 1].memberUids;
        if (mainMembers[0] == 0)
        {
            // Choose another member if possible. Her old slot is then empty.
            long leader = mainMembers.Concat(idols).FirstOrDefault(uid => uid != 0);
            int oldSlot = mainMembers.IndexOf(leader);
            if (oldSlot >= 0)
                mainMembers[oldSlot] = 0;
            mainMembers[0] = leader;
        }

        return teams;
    }

    public static ResponseCardModifyTeam ModifyTeams(Player player, RequestCardModifyTeam request)
    {
        List<TeamInfo> teams = player.State.Teams;
        if (request.teams == null || request.mainTeamId < 1 || request.mainTeamId > teams.Count)
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);

        IEnumerable<int> requestedIds = request.teams.Select(team => team?.teamId ?? 0);
        if (!requestedIds.SequenceEqual(teams.Select(team => team.teamId)))
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);

        List<TeamInfo> newTeams = [.. request.teams.Select(team => CreateValidTeam(player, team))];
        KeepMissingMembers(newTeams, player);
        if (newTeams[request.mainTeamId - 1].memberUids[0] == 0)
            throw new RequestException(SystemErrorCode.TEAM_MEMBER_EMPTY);

        player.State.Teams = newTeams;
        player.Profile.teamId = request.mainTeamId;
        player.UpdateLeader();
        player.CountForMissions(MissionCondition.TeamSaved);
        List<CardInfo> markedCards = Favorites.Mark(player, request.favoriteUids, request.unfavoriteUids);

        return new ResponseCardModifyTeam
        {
            mainTeamId = request.mainTeamId, teams = GetAll(player), cards = markedCards, missions = Missions.GetChanged(player),
        };
    }

    /// <summary>
    /// Restores the members whose cards are missing from the tables, so that they are back when their cards return.
    /// Skips teams that the player has changed.
    /// </summary>
    static void KeepMissingMembers(List<TeamInfo> newTeams, Player player)
    {
        List<TeamInfo> shownTeams = GetAll(player);
        for (int i = 0; i < newTeams.Count; i++)
            if (newTeams[i].memberUids.SequenceEqual(shownTeams[i].memberUids))
                newTeams[i].memberUids = player.State.Teams[i].memberUids;
    }

    /// <summary>
    /// Returns the team with exactly three slots, where 0 means empty. Throws if the team contains a material card or
    /// two cards of the same idol.
    /// </summary>
    static TeamInfo CreateValidTeam(Player player, TeamInfo team)
    {
        List<long> members = [.. team.memberUids ?? []];
        if (members.Count > TeamRules.MemberCount)
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);

        List<MasterCard> idols = [.. members.Where(uid => uid != 0).Select(uid => player.GetMasterCard(player.GetCard(uid)))];
        if (!idols.TrueForAll(card => card.IsIdol))
            throw new RequestException(SystemErrorCode.TEAM_CHARACTER_WRONG);
        if (idols.DistinctBy(idol => idol.character_id).Count() != idols.Count)
            throw new RequestException(SystemErrorCode.TEAM_CHARACTER_DUPLICATION);

        while (members.Count < TeamRules.MemberCount)
            members.Add(0);

        string name = string.Concat((team.name ?? "").EnumerateRunes().Take(MaxNameLength));
        return new TeamInfo { teamId = team.teamId, name = name, memberUids = members };
    }
}
