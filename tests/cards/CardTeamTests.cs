using net;

namespace Velmira.Tests.Cards;

public sealed class CardTeamTests : IDisposable
{
    readonly CardWorld world = new();

    static CharacterData Store => CardWorld.Store;

    public void Dispose() => world.Dispose();

    [Fact]
    public void Incomplete_profile_still_creates_five_teams()
    {
        CardWorld.SetCards(["crd_01_0099", "crd_01_0001", "crd_07_0002"], [2, 1, 3], [3]);
        Assert.Equal(0, Store.GetChara(0)!.ListNum);
        Assert.Equal(1, Store.GetChara(1)!.ListNum);
        Assert.Equal("2 0 3|3 0 0|0 0 0|0 0 0|0 0 0", DescribeTeams());
        Assert.Equal(["a pair", "anyone", " ", " ", " "], Store.GetWebTeamList().Select(team => team.name));
        // DeckFlag has one bit for each team that contains the card.
        Assert.Equal(0b01, Store.GetChara(0)!.DeckFlag);
        Assert.Equal(0b11, Store.GetChara(1)!.DeckFlag);
    }

    [Fact]
    public void Team_totals_count_each_member_once()
    {
        CardWorld.SetCards(["crd_01_0001", "crd_07_0003"], [1, 2, 2]);
        var team = Store.Team;
        Assert.Equal(800, team.Power);
        Assert.Equal(2, team.Luck);
        Assert.Equal("drm_1", team.Making);
        Assert.Equal([(2, 20)], team.Friends.Select(friend => (friend.PieceId, friend.Level)));

        Store.OverrideCard(team.Deck[0], new CardInfo { uid = 1, cardId = "crd_01_0001", level = 10, luckPoint = 5 });
        Assert.Equal(1700, team.Power);
        Assert.Equal(6, team.Luck);
        Assert.Equal(30, team.Friends[0].Level);
        Store.ClearTeamChara(0);
        Assert.Equal(1000, team.Power);
        Assert.Equal(5, team.Luck);
        Assert.Equal(20, team.Friends[0].Level);
    }

    [Fact]
    public void Swapping_members_keeps_the_team_name()
    {
        CardWorld.SetCards(["crd_01_0001", "crd_01_0002", "crd_01_0003", "crd_01_0004"], [1, 2, 3]);
        var team = Store.Team;
        Assert.Equal("a trio", team.TeamName);
        Assert.True(team.ChangeTeamChara(team.Deck[2], 0, 2));
        Assert.False(team.ChangeTeamChara(team.Deck[2], 3, -1));
        Store.ChangeTeamChara(0, 1, 3);
        Assert.Equal("3 4 1", DescribeTeams()[..5]);
        Assert.Equal("a trio", team.TeamName);
        Assert.Equal(300, team.Power);
        Store.ChangeTeamChara(1, 0, 3);
        Assert.Equal("anyone", Store.GetTeam(1).TeamName);
    }

    [Fact]
    public void Removed_card_leaves_its_teams()
    {
        CardWorld.SetCards(["crd_01_0001", "crd_01_0002", "crd_01_0003"], [1, 2], [2, 3]);
        Store.RemoveUid([2, 77]);
        Assert.Equal("1 0 0|0 3 0|0 0 0|0 0 0|0 0 0", DescribeTeams());
        Assert.Equal(100, Store.GetTeam(1).Power);
        Assert.Equal("", Store.GetTeam(1).Making);
        Assert.Equal(1, Store.GetChara(1)!.ListNum);
    }

    [Fact]
    public void Main_team_needs_a_leader_and_stage_team_needs_three_members()
    {
        CardWorld.SetCards(["crd_01_0001", "crd_01_0002", "crd_01_0003"], [1, 2, 0], [0, 2, 3], [3, 2, 1]);
        Assert.Null(Store.SetSelectTeamNum(0));
        Assert.Same(Store.Team, Store.GetSelectTeam());
        Assert.NotNull(Store.SetSelectTeamNum(2));
        Assert.Null(Store.SetSelectTeamNum(1));
        Assert.Null(Store.ChangeTeam(1));
        Assert.NotNull(Store.ChangeTeam(2));
        Assert.Equal(2, Store.TeamNum);
        Assert.Equal(2, Store.TeamSelectNum);
        Assert.Equal(2, Store.GetSelectTeam().TeamNum);

        Store.ClearTeamChara(0);
        Store.ClearTeamChara(2);
        Assert.Equal("0 0 0|0 2 3|3 0 0", DescribeTeams()[..17]);
    }

    [Fact]
    public void Recommended_team_contains_the_three_best_idols()
    {
        CardWorld.SetCards(["crd_01_0003", "crd_07_0001", "crd_01_0000", "crd_01_0001", "crd_07_0002", "crd_07_1000"], [4]);
        Store.CoordinateTeam(0);
        Assert.Equal([1, 2, 3], Store.Team.Deck.Select(card => card.CharaId).Order());
        Assert.Equal(1500, Store.Team.Power);
    }

    /// <summary>
    /// Both teams consist of cards 1 and 2 and an empty slot. Cards 1 and 4 show the same idol. Card 5 is a material.
    /// </summary>
    [Theory]
    [InlineData(0, 0, "2 3 4")]
    [InlineData(0, 1, "1 3")]
    [InlineData(0, 2, "2 3")]
    [InlineData(1, 2, "1 2 3")]
    public void Card_list_offers_only_cards_allowed_in_the_slot(int team, int slot, string expectedIds)
    {
        CardWorld.SetCards(["crd_01_0001", "crd_01_0002", "crd_01_0003", "crd_07_0001", "crd_01_0000"], [1, 2, 0], [1, 2, 0]);
        var cell = Resources.Load<SceneObject>("Cards/Cell").Clone().Get<CharacterListObj>();
        var allowedIds = new List<long>();
        for (int i = 0; i < Store.GetCharaCount(); i++)
        {
            var card = Store.GetChara(i)!;
            cell.Setup(card, Store.GetTeam(team), slot);
            if (!cell.IsSelect())
                allowedIds.Add(card.Id);
        }

        Assert.Equal(expectedIds, string.Join(' ', allowedIds));
    }

    [Fact]
    public void Evolution_prefers_cards_outside_teams_and_never_uses_locked_ones()
    {
        CardWorld.SetCards([.. Enumerable.Repeat("crd_01_0001", 6)], [1, 2]);
        Store.GetChara(4)!.Favorite = true;
        var grid = new SceneObject("Grid").Add<CharacterList>();
        grid.ListChara.AddRange(Enumerable.Range(0, 6).Select(i => Store.GetChara(i)!));

        string[] materials = [.. Enumerable.Repeat("crd_01_0001", 4), "crd_01_0002"];
        Assert.Equal([3, 4, 2], grid.GetCardUidList(materials, Store.GetChara(5)));
        Assert.Equal([true, true, true, false, false], grid.CheckHaveChara(materials, Store.GetChara(5)));
    }

    static string DescribeTeams() => string.Join('|', Store.GetWebTeamList().Select(team => string.Join(' ', team.memberUids)));
}
