using net;
using vosk;

namespace Velmira.Server;

static class NewPlayer
{
    public static void Initialize(Player player, string name)
    {
        PlayerState state = player.State;
        state.Profile = new ProfileInfo
        {
            userId = player.UserId, name = name, comment = "", teamId = 1, titleId = TitleId.Default,
            userCode = player.UserCode, towerFloor = 1,
        };
        state.Resource = new ResourceInfo
        {
            rank = 1, freeJewel = ParseNumber(player.Master.GetStartValue("freeJewel")), ageageCoin = ParseNumber(player.Master.GetStartValue("ageageCoin")),
            stamina = player.Master.FindUserRank(1)!.stamina, staminaRecoverAt = player.World.Now,
        };
        state.Teams = [.. Enumerable.Range(1, TeamRules.TeamCount).Select(CreateEmptyTeam)];

        foreach ((string id, int count) in ParseCounts(player.Master.GetStartValue("items")))
            player.AddItem(id, count);
    }

    static TeamInfo CreateEmptyTeam(int id) => new() { teamId = id, name = "", memberUids = [.. new long[TeamRules.MemberCount]] };

    /// <summary>
    /// Gives the player the three idols of a starter set and the materials that every new player gets.
    /// </summary>
    public static void GiveStarterCards(Player player, string setId)
    {
        string[] idols = player.Master.GetStartValue(setId).Split(',', StringSplitOptions.RemoveEmptyEntries);
        bool isStarterSet = setId.StartsWith("tutorial_card_set_", StringComparison.Ordinal) && idols.Length > 0;
        if (!isStarterSet)
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);

        player.State.Teams[0].memberUids = [.. idols.Select(id => player.AddCard(id).uid)];
        foreach ((string id, int count) in ParseCounts(player.Master.GetStartValue("cards")))
            for (int i = 0; i < count; i++)
                player.AddCard(id);

        player.Profile.teamId = 1;
        player.UpdateLeader();
    }

    /// <summary>Parses a list of ids and counts, such as "pit_0001:3,pit_0002:1".</summary>
    static IEnumerable<(string Id, int Count)> ParseCounts(string list) =>
        from pair in list.Split(',', StringSplitOptions.RemoveEmptyEntries)
        let parts = pair.Split(':')
        select (parts[0], ParseNumber(parts[1]));

    static int ParseNumber(string text) => int.Parse(text);
}
