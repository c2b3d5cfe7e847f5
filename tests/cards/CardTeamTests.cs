using net;
using static Velmira.Tests.Cards.CardWorld;

namespace Velmira.Tests.Cards;

public sealed class CardTeamTests : IDisposable
{
    const int MainTeam = 0, SecondTeam = 1, ThirdTeam = 2;
    const int AyasSlot = 0, BenisSlot = 1, EmptySlot = 2;

    /// <summary>Power of a normal card and an SR card at level 1.</summary>
    const int NormalPower = 100, SRPower = 700;

    readonly CardWorld world = new();

    public void Dispose() => world.Dispose();

    [Fact]
    public void Card_missing_in_the_master_data_is_ignored_and_leaves_its_slot_empty()
    {
        SetCards([UnknownCard, Aya, BeniSR], teams: [[Aya, UnknownCard, BeniSR]]);

        AssertOwnedCards(Aya, BeniSR);
        Assert.Equal([Aya, Empty, BeniSR], GetMembers(MainTeam));
    }

    [Fact]
    public void There_are_always_five_teams_named_after_their_members()
    {
        // The master data contains a name for Aya and Beni together, but none for Beni alone.
        SetCards([Aya, BeniSR], teams: [[Aya, BeniSR], [BeniSR]]);

        const string NameOfEmptyTeam = " ";
        Assert.Equal(
            [PairName, DefaultTeamName, NameOfEmptyTeam, NameOfEmptyTeam, NameOfEmptyTeam],
            Store.GetWebTeamList().Select(team => team.name));
    }

    [Fact]
    public void Card_can_be_in_several_teams()
    {
        SetCards([Aya, Beni], teams: [[Aya, Beni], [Beni]]);

        Assert.Equal([MainTeam], GetTeamsWith(Aya));
        Assert.Equal([MainTeam, SecondTeam], GetTeamsWith(Beni));

        static IEnumerable<int> GetTeamsWith(string id) => Enumerable.Range(0, CharacterTeamData.TEAM_COUNT).Where(GetCard(id).IsEntryTeam);
    }

    [Fact]
    public void Card_counts_only_once_in_the_team_totals_even_if_it_fills_two_slots()
    {
        SetCards([Aya, ChieSR], teams: [[Aya, ChieSR, ChieSR]]);

        AssertTotals(power: NormalPower + SRPower, luck: InitialLuck + InitialLuck, beniPieceBonus: MinBonus + MinBonus);
    }

    [Fact]
    public void Team_totals_include_changes_of_a_member()
    {
        const int MaxPower = 1000, NewLuck = 5;
        SetCards([Aya, ChieSR], teams: [[Aya, ChieSR]]);
        CharacterCardData aya = GetCard(Aya);

        Store.OverrideCard(aya, new CardInfo { uid = aya.Id, cardId = Aya, level = MaxLevel, luckPoint = NewLuck });

        AssertTotals(power: MaxPower + SRPower, luck: NewLuck + InitialLuck, beniPieceBonus: MaxBonus + MinBonus);
    }

    [Fact]
    public void Member_who_moves_to_another_slot_swaps_with_its_card()
    {
        SetCards([Aya, Beni, Chie], teams: [[Aya, Beni, Chie]]);

        Store.ChangeTeamChara(MainTeam, chara_slot: 0, GetCard(Chie).ListNum);

        Assert.Equal([Chie, Beni, Aya], GetMembers(MainTeam));
        Assert.Equal(3 * NormalPower, Store.Team.Power);
    }

    [Fact]
    public void New_member_replaces_the_card_in_the_slot()
    {
        SetCards([Aya, Beni, Chie, Dana], teams: [[Aya, Beni, Chie]]);

        Store.ChangeTeamChara(MainTeam, chara_slot: 1, GetCard(Dana).ListNum);

        Assert.Equal([Aya, Dana, Chie], GetMembers(MainTeam));
        Assert.Equal(3 * NormalPower, Store.Team.Power);
    }

    [Fact]
    public void Team_has_no_fourth_slot()
    {
        const int FourthSlot = 3, NotInTeam = -1;
        SetCards([Aya, Beni, Chie, Dana], teams: [[Aya, Beni, Chie]]);

        bool isChanged = Store.Team.ChangeTeamChara(GetCard(Dana), FourthSlot, sw_num: NotInTeam);

        Assert.False(isChanged);
        Assert.Equal([Aya, Beni, Chie], GetMembers(MainTeam));
    }

    [Fact]
    public void Team_keeps_its_name_when_its_members_change()
    {
        SetCards([Aya, Beni, Chie, Dana], teams: [[Aya, Beni, Chie]]);
        Assert.Equal(TrioName, Store.Team.TeamName);

        Store.ChangeTeamChara(MainTeam, chara_slot: 0, GetCard(Dana).ListNum);

        Assert.Equal(TrioName, Store.Team.TeamName);
    }

    [Fact]
    public void Empty_team_gets_a_name_with_its_first_member()
    {
        SetCards([Aya, Dana], teams: [[Aya]]);

        Store.ChangeTeamChara(SecondTeam, chara_slot: 0, GetCard(Dana).ListNum);

        Assert.Equal(DefaultTeamName, Store.GetTeam(SecondTeam).TeamName);
    }

    [Fact]
    public void Removed_card_leaves_its_teams()
    {
        // The server may send the ID of a card that the game doesn't have.
        const long UnknownUid = 77;
        SetCards([Aya, Beni, Chie], teams: [[Aya, Beni], [Beni, Chie]]);

        Store.RemoveUid([GetCard(Beni).Id, UnknownUid]);

        AssertOwnedCards(Aya, Chie);
        Assert.Equal([Aya, Empty, Empty], GetMembers(MainTeam));
        Assert.Equal([Empty, Chie, Empty], GetMembers(SecondTeam));
        Assert.Equal(NormalPower, Store.GetTeam(SecondTeam).Power);
    }

    [Fact]
    public void Stage_drama_comes_from_the_leader()
    {
        SetCards([Aya, Beni], teams: [[Aya, Beni]]);
        // Making is the ID of the stage drama.
        Assert.Equal(CharacterCardData.FindMasterCard(Aya)!.dorama_id, Store.Team.Making);

        // Beni doesn't become the leader.
        Store.RemoveUid([GetCard(Aya).Id]);
        Assert.Equal("", Store.Team.Making);
    }

    [Fact]
    public void Main_team_plays_a_stage_unless_another_team_is_selected()
    {
        SetCards([Aya, Beni, Chie], teams: [[Aya, Beni, Chie], [Chie, Beni, Aya]]);
        Assert.Same(Store.Team, Store.GetSelectTeam());

        Store.SetSelectTeamNum(SecondTeam);

        Assert.Same(Store.GetTeam(SecondTeam), Store.GetSelectTeam());
    }

    [Fact]
    public void Only_a_full_team_can_be_selected_for_a_stage()
    {
        SetCards([Aya, Beni, Chie], teams: [[Aya, Beni], [Empty, Beni, Chie], [Aya, Beni, Chie]]);

        Assert.NotNull(Store.SetSelectTeamNum(ThirdTeam));
        Assert.Null(Store.SetSelectTeamNum(MainTeam));
        Assert.Null(Store.SetSelectTeamNum(SecondTeam));

        Assert.Equal(ThirdTeam, Store.TeamSelectNum);
    }

    [Fact]
    public void Only_a_team_with_a_leader_can_become_the_main_team()
    {
        SetCards([Aya, Beni], teams: [[Aya], [Empty, Beni], [Beni]]);

        Assert.NotNull(Store.ChangeTeam(ThirdTeam));
        Assert.Null(Store.ChangeTeam(SecondTeam));

        Assert.Equal(ThirdTeam, Store.TeamNum);
    }

    [Fact]
    public void Clearing_a_team_keeps_only_the_leader_of_the_main_team()
    {
        SetCards([Aya, Beni, Chie], teams: [[Aya, Beni, Chie], [Aya, Beni, Chie]]);

        Store.ClearTeamChara(MainTeam);
        Store.ClearTeamChara(SecondTeam);

        Assert.Equal([Aya, Empty, Empty], GetMembers(MainTeam));
        AssertTotals(NormalPower, InitialLuck, MinBonus);
        Assert.Equal([Empty, Empty, Empty], GetMembers(SecondTeam));
    }

    [Fact]
    public void Recommended_team_contains_the_best_cards_of_three_idols()
    {
        SetCards([Chie, AyaSR, Note, Aya, BeniSR, BenisTicket], teams: [[Aya]]);

        Store.CoordinateTeam(MainTeam);

        Assert.Equivalent(new[] { AyaSR, BeniSR, Chie }, GetMembers(MainTeam), strict: true);
        Assert.Equal(SRPower + SRPower + NormalPower, Store.Team.Power);
    }

    /// <summary>Both teams consist of Aya, who is the leader, Beni and an empty slot.</summary>
    [Theory]
    // Beni can swap slots with Aya. Chie and Aya's other card can replace Aya.
    [InlineData(MainTeam, AyasSlot, Beni, Chie, AyaSR)]
    // Aya's other card can't join while she is in another slot.
    [InlineData(MainTeam, BenisSlot, Aya, Chie)]
    // Aya can't move to the empty slot, because the main team must keep its leader.
    [InlineData(MainTeam, EmptySlot, Beni, Chie)]
    // Other teams don't need a leader.
    [InlineData(SecondTeam, EmptySlot, Aya, Beni, Chie)]
    public void Card_list_offers_only_cards_allowed_in_the_slot(int team, int slot, params string[] allowedCards)
    {
        SetCards([Aya, Beni, Chie, AyaSR, Note], teams: [[Aya, Beni], [Aya, Beni]]);
        var cell = Resources.Load<SceneObject>("Cards/Cell").Clone().Get<CharacterListObj>();

        Assert.Equal(allowedCards, OwnedCards.Where(IsOffered).Select(card => card.CardId));

        bool IsOffered(CharacterCardData card)
        {
            cell.Setup(card, Store.GetTeam(team), slot);
            bool isDisabled = cell.IsSelect();
            return !isDisabled;
        }
    }

    [Fact]
    public void Evolution_uses_team_members_last_and_never_the_leader_or_a_locked_card()
    {
        SetCards([.. Enumerable.Repeat(Aya, 6)]);
        CharacterCardData leader = OwnedCards[0], member = OwnedCards[1], locked = OwnedCards[2], evolving = OwnedCards[3];
        CharacterCardData firstFree = OwnedCards[4], secondFree = OwnedCards[5];
        Store.ChangeTeamChara(MainTeam, chara_slot: 0, leader.ListNum);
        Store.ChangeTeamChara(MainTeam, chara_slot: 1, member.ListNum);
        locked.Favorite = true;
        var list = new SceneObject("Grid").Add<CharacterList>();
        list.ListChara.AddRange(OwnedCards);

        // This is one more card of Aya than the player can use, and there is no card of Beni.
        string[] materials = [Aya, Aya, Aya, Aya, Beni];
        List<long> usedCards = list.GetCardUidList(materials, keep: evolving);
        bool[] areAvailable = list.CheckHaveChara(materials, keep: evolving);

        Assert.Equal([firstFree.Id, secondFree.Id, member.Id], usedCards);
        Assert.Equal([true, true, true, false, false], areAvailable);
    }

    /// <summary>Returns the card ID in each slot, as the server receives it.</summary>
    static IEnumerable<string> GetMembers(int team)
    {
        List<long> uids = Store.GetWebTeamList()[team].memberUids;
        return uids.Select(uid => uid == 0 ? Empty : OwnedCards.Single(card => card.Id == uid).CardId);
    }

    /// <summary>Checks the player's cards, and that they are numbered in this order.</summary>
    static void AssertOwnedCards(params string[] ids)
    {
        Assert.Equal(ids, OwnedCards.Select(card => card.CardId));
        Assert.Equal(Enumerable.Range(0, ids.Length), OwnedCards.Select(card => card.ListNum));
    }

    /// <summary>Checks the totals of the main team.</summary>
    static void AssertTotals(int power, int luck, int beniPieceBonus)
    {
        Assert.Equal(power, Store.Team.Power);
        Assert.Equal(luck, Store.Team.Luck);
        CharacterFriendData bonus = Assert.Single(Store.Team.Friends);
        Assert.Equal(BeniPiece, bonus.PieceId);
        Assert.Equal(beniPieceBonus, bonus.Level);
    }
}
