using net;
using vosk;

namespace Velmira.Server;

static class Teams
{
    /// <summary>Maximum length of a team's name, counted like in text fields: an emoji is one character.</summary>
    const int MaxNameLength = 20;

    /// <summary>
    /// Returns the player's teams. If the leader of the main team is missing from the tables, another idol takes her
    /// place, because the home screen needs a leader. The saved team stays the same, so she can return.
    /// </summary>
    public static List<TeamInfo> GetAll(Player player)
    {
        List<TeamInfo> teams = player.State.Teams;
        TeamInfo mainTeam = teams[player.Profile.teamId - 1];
        long leader = mainTeam.memberUids[0];
        long[] idols = [.. player.State.Cards.Where(card => player.Master.FindCard(card.cardId) is { IsIdol: true }).Select(card => card.uid)];
        bool isLeaderMissing = leader != 0 && !idols.Contains(leader);
        if (!isLeaderMissing || idols.Length == 0)
            return teams;

        // Choose another member if possible. She and the leader then swap places.
        long substitute = mainTeam.memberUids.Find(idols.Contains);
        if (substitute == 0)
            substitute = idols[0];
        List<long> members = [.. mainTeam.memberUids.Select(uid => uid == substitute ? leader : uid)];
        members[0] = substitute;

        var shownTeam = new TeamInfo { teamId = mainTeam.teamId, name = mainTeam.name, memberUids = members };
        return [.. teams.Select(team => team == mainTeam ? shownTeam : team)];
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
        if (newTeams[request.mainTeamId - 1].memberUids[0] == 0)
            throw new RequestException(SystemErrorCode.TEAM_MEMBER_EMPTY);

        player.State.Teams = newTeams;
        player.Profile.teamId = request.mainTeamId;
        player.UpdateLeader();
        player.CountForMissions(MissionCondition.TeamSaved);
        List<CardInfo> markedCards = Favorites.Mark(player, request.favoriteUids, request.unfavoriteUids);

        return new ResponseCardModifyTeam
        {
            mainTeamId = request.mainTeamId, teams = newTeams, cards = markedCards, missions = Missions.GetChanged(player),
        };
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
