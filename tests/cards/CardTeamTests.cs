using net;

namespace Velmira.Tests.Cards;

public sealed class CardTeamTests : IDisposable
{
    readonly CardWorld world = new();

    static CharacterData Store => CardWorld.Store;

    public void Dispose() => world.Dispose();

    [Fact]
    public void A_profile_with_gaps_still_gives_five_whole_teams()
    {
        CardWorld.Own(["crd_01_0099", "crd_01_0001", "crd_07_0002"], [2, 1, 3], [3]);
        Assert.Equal([0, 1], [Store.GetChara(0)!.ListNum, Store.GetChara(1)!.ListNum]);
        Assert.Equal("2 0 3|3 0 0|0 0 0|0 0 0|0 0 0", Decks());
        Assert.Equal(["a pair", "anyone", " ", " ", " "], Store.GetWebTeamList().Select(team => team.name));
        Assert.Equal((0b01, 0b11), (Store.GetChara(0)!.DeckFlag, Store.GetChara(1)!.DeckFlag));
    }

    [Fact]
    public void A_team_sums_up_each_member_once()
    {
        CardWorld.Own(["crd_01_0001", "crd_07_0003"], [1, 2, 2]);
        var team = Store.Team;
        Assert.Equal((800, 2, "drm_1"), (team.Power, team.Luck, team.Making));
        Assert.Equal([(2, 20)], team.Friends.Select(friend => (friend.PieceId, friend.Level)));

        Store.OverrideCard(team.Deck[0], new CardInfo { uid = 1, cardId = "crd_01_0001", level = 10, luckPoint = 5 });
        Assert.Equal((1700, 6, 30), (team.Power, team.Luck, team.Friends[0].Level));
        Store.ClearTeamChara(0);
        Assert.Equal((1000, 5, 20), (team.Power, team.Luck, team.Friends[0].Level));
    }

    [Fact]
    public void Two_members_change_places_and_an_old_name_stays()
    {
        CardWorld.Own(["crd_01_0001", "crd_01_0002", "crd_01_0003", "crd_01_0004"], [1, 2, 3]);
        var team = Store.Team;
        Assert.Equal("a trio", team.TeamName);
        Assert.True(team.ChangeTeamChara(team.Deck[2], 0, 2));
        Assert.False(team.ChangeTeamChara(team.Deck[2], 3, -1));
        Store.ChangeTeamChara(0, 1, 3);
        Assert.Equal(("3 4 1", "a trio", 300), (Decks()[..5], team.TeamName, team.Power));
        Store.ChangeTeamChara(1, 0, 3);
        Assert.Equal("anyone", Store.GetTeam(1).TeamName);
    }

    [Fact]
    public void A_card_that_is_gone_leaves_its_teams()
    {
        CardWorld.Own(["crd_01_0001", "crd_01_0002", "crd_01_0003"], [1, 2], [2, 3]);
        Store.RemoveUid([2, 77]);
        Assert.Equal("1 0 0|0 3 0|0 0 0|0 0 0|0 0 0", Decks());
        Assert.Equal((100, "", 1), (Store.GetTeam(1).Power, Store.GetTeam(1).Making, Store.GetChara(1)!.ListNum));
    }

    [Fact]
    public void Only_a_led_team_is_the_main_one_and_only_a_full_one_plays()
    {
        CardWorld.Own(["crd_01_0001", "crd_01_0002", "crd_01_0003"], [1, 2, 0], [0, 2, 3], [3, 2, 1]);
        Assert.Null(Store.SetSelectTeamNum(0));
        Assert.Same(Store.Team, Store.GetSelectTeam());
        Assert.NotNull(Store.SetSelectTeamNum(2));
        Assert.Null(Store.SetSelectTeamNum(1));
        Assert.Null(Store.ChangeTeam(1));
        Assert.NotNull(Store.ChangeTeam(2));
        Assert.Equal((2, 2, 2), (Store.TeamNum, Store.TeamSelectNum, Store.GetSelectTeam().TeamNum));

        Store.ClearTeamChara(0);
        Store.ClearTeamChara(2);
        Assert.Equal("0 0 0|0 2 3|3 0 0", Decks()[..17]);
    }

    [Fact]
    public void The_recommended_team_has_the_three_best_idols()
    {
        CardWorld.Own(["crd_01_0003", "crd_07_0001", "crd_01_0000", "crd_01_0001", "crd_07_0002", "crd_07_1000"], [4]);
        Store.CoordinateTeam(0);
        Assert.Equal([1, 2, 3], Store.Team.Deck.Select(card => card.CharaId).Order());
        Assert.Equal(1500, Store.Team.Power);
    }

    /// <summary>Team 1 has the idols 1 and 2 and a free place.</summary>
    [Theory]
    [InlineData(0, 0, "2 3 4")]
    [InlineData(0, 1, "1 3")]
    [InlineData(0, 2, "2 3")]
    [InlineData(1, 2, "1 2 3")]
    public void The_grid_offers_only_who_may_take_the_place(int team, int slot, string expected)
    {
        CardWorld.Own(["crd_01_0001", "crd_01_0002", "crd_01_0003", "crd_07_0001", "crd_01_0000"], [1, 2, 0], [1, 2, 0]);
        var cell = Resources.Load<SceneObject>("Cards/Cell").Clone().Get<CharacterListObj>();
        var offered = new List<long>();
        for (int i = 0; i < Store.GetCharaCount(); i++)
        {
            cell.Setup(Store.GetChara(i)!, Store.GetTeam(team), slot);
            if (!cell.IsSelect())
                offered.Add(Store.GetChara(i)!.Id);
        }
        Assert.Equal(expected, string.Join(' ', offered));
    }

    [Fact]
    public void An_evolution_uses_up_free_cards_first_and_never_the_dear_ones()
    {
        CardWorld.Own([.. Enumerable.Repeat("crd_01_0001", 6)], [1, 2]);
        Store.GetChara(4)!.Favorite = true;
        var grid = new SceneObject("Grid").Add<CharacterList>();
        grid.ListChara.AddRange(Enumerable.Range(0, 6).Select(i => Store.GetChara(i)!));

        string[] wanted = [.. Enumerable.Repeat("crd_01_0001", 4), "crd_01_0002"];
        Assert.Equal([3, 4, 2], grid.GetCardUidList(wanted, Store.GetChara(5)));
        Assert.Equal([true, true, true, false, false], grid.CheckHaveChara(wanted, Store.GetChara(5)));
    }

    static string Decks() => string.Join('|', Store.GetWebTeamList().Select(team => string.Join(' ', team.memberUids)));
}
