using net;
using static Velmira.Tests.Cards.CardWorld;

namespace Velmira.Tests.Cards;

public sealed class CardTeamTests : IDisposable
{
    const int MainTeam = 0, SecondTeam = 1, ThirdTeam = 2;

    /// <summary>Power of a normal card and an SR card at level 1.</summary>
    const int NormalPower = 100, SRPower = 700;

    readonly CardWorld world = new();

    public void Dispose() => world.Dispose();

    [Fact]
    public void Card_missing_in_the_master_data_leaves_its_slot_empty()
    {
        SetCards([UnknownCard, Aya, BeniSR], teams: [[Aya, UnknownCard, BeniSR]]);

        Assert.Equal([Aya, Empty, BeniSR], GetMembers(MainTeam));
        Assert.Equal([(Aya, 0), (BeniSR, 1)], OwnedCards.Select(card => (card.CardId, card.ListNum)));
    }

    [Fact]
    public void There_are_always_five_teams_named_after_their_members()
    {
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
    public void Team_totals_are_the_sums_of_the_members()
    {
        SetCards([Aya, ChieSR], teams: [[Aya, ChieSR, ChieSR]]);
        // Chie counts only once, although the server has put her into two slots.
        AssertTotals(power: NormalPower + SRPower, luck: 1 + 1, beniBonus: MinBonus + MinBonus);

        const int MaxPower = 1000, Luck = 5;
        CharacterCardData aya = GetCard(Aya);
        Store.OverrideCard(aya, new CardInfo { uid = aya.Id, cardId = Aya, level = MaxLevel, luckPoint = Luck });
        AssertTotals(power: MaxPower + SRPower, luck: Luck + 1, beniBonus: MaxBonus + MinBonus);

        Store.ClearTeamChara(MainTeam, chara_slot: 1);
        Store.ClearTeamChara(MainTeam, chara_slot: 2);
        AssertTotals(MaxPower, Luck, MaxBonus);
    }

    [Fact]
    public void Members_can_swap_slots_and_be_replaced()
    {
        SetCards([Aya, Beni, Chie, Dana], teams: [[Aya, Beni, Chie]]);

        PutIntoSlot(0, Chie);
        Assert.Equal([Chie, Beni, Aya], GetMembers(MainTeam));

        PutIntoSlot(1, Dana);
        Assert.Equal([Chie, Dana, Aya], GetMembers(MainTeam));
        Assert.Equal(3 * NormalPower, Store.Team.Power);

        PutIntoSlot(CharacterTeamData.MEMBER_COUNT, Beni);
        Assert.Equal([Chie, Dana, Aya], GetMembers(MainTeam));

        static void PutIntoSlot(int slot, string id) => Store.ChangeTeamChara(MainTeam, slot, GetCard(id).ListNum);
    }

    [Fact]
    public void Only_a_team_without_a_name_is_named_after_its_new_member()
    {
        SetCards([Aya, Beni, Chie, Dana], teams: [[Aya, Beni, Chie]]);

        Store.ChangeTeamChara(MainTeam, chara_slot: 0, GetCard(Dana).ListNum);
        Store.ChangeTeamChara(SecondTeam, chara_slot: 0, GetCard(Dana).ListNum);

        Assert.Equal(TrioName, Store.GetTeam(MainTeam).TeamName);
        Assert.Equal(DefaultTeamName, Store.GetTeam(SecondTeam).TeamName);
    }

    [Fact]
    public void Removed_card_leaves_its_teams()
    {
        const long UnknownUid = 77;
        SetCards([Aya, Beni, Chie], teams: [[Aya, Beni], [Beni, Chie]]);

        Store.RemoveUid([GetCard(Beni).Id, UnknownUid]);

        Assert.Equal([(Aya, 0), (Chie, 1)], OwnedCards.Select(card => (card.CardId, card.ListNum)));
        Assert.Equal([Aya, Empty, Empty], GetMembers(MainTeam));
        Assert.Equal([Empty, Chie, Empty], GetMembers(SecondTeam));
        Assert.Equal(NormalPower, Store.GetTeam(SecondTeam).Power);
    }

    [Fact]
    public void Stage_drama_comes_from_the_leader()
    {
        SetCards([Aya, Beni], teams: [[Aya, Beni]]);
        Assert.Equal("drm_1", Store.Team.Making);

        Store.RemoveUid([GetCard(Aya).Id]);
        Assert.Equal("", Store.Team.Making);
    }

    [Fact]
    public void Only_a_full_team_can_be_selected_for_a_stage()
    {
        SetCards([Aya, Beni, Chie], teams: [[Aya, Beni], [Empty, Beni, Chie], [Aya, Beni, Chie]]);

        Assert.Null(Store.SetSelectTeamNum(MainTeam));
        Assert.Same(Store.Team, Store.GetSelectTeam());

        Assert.NotNull(Store.SetSelectTeamNum(ThirdTeam));
        Assert.Null(Store.SetSelectTeamNum(SecondTeam));
        Assert.Equal(ThirdTeam, Store.TeamSelectNum);
        Assert.Same(Store.GetTeam(ThirdTeam), Store.GetSelectTeam());
    }

    [Fact]
    public void Only_a_team_with_a_leader_can_become_the_main_team()
    {
        SetCards([Aya, Beni], teams: [[Aya], [Empty, Beni], [Beni]]);

        Assert.Null(Store.ChangeTeam(SecondTeam));
        Assert.Equal(MainTeam, Store.TeamNum);

        Assert.NotNull(Store.ChangeTeam(ThirdTeam));
        Assert.Equal(ThirdTeam, Store.TeamNum);
    }

    [Fact]
    public void Clearing_a_team_keeps_only_the_leader_of_the_main_team()
    {
        SetCards([Aya, Beni, Chie], teams: [[Aya, Beni, Chie], [Aya, Beni, Chie]]);

        Store.ClearTeamChara(MainTeam);
        Store.ClearTeamChara(SecondTeam);

        Assert.Equal([Aya, Empty, Empty], GetMembers(MainTeam));
        Assert.Equal([Empty, Empty, Empty], GetMembers(SecondTeam));
    }

    [Fact]
    public void Recommended_team_contains_the_best_cards_of_three_idols()
    {
        SetCards([Chie, AyaSR, Note, Aya, BeniSR, FriendTicket], teams: [[Aya]]);

        Store.CoordinateTeam(MainTeam);

        Assert.Equivalent(new[] { AyaSR, BeniSR, Chie }, GetMembers(MainTeam), strict: true);
        Assert.Equal(SRPower + SRPower + NormalPower, Store.Team.Power);
    }

    /// <summary>
    /// In both teams, Aya is the leader, Beni is in slot 1, and slot 2 is empty. A member can move to another slot, but
    /// the main team must keep a leader. New members must be idols who aren't in another slot yet.
    /// </summary>
    [Theory]
    [InlineData(MainTeam, 0, Beni, Chie, AyaSR)]
    [InlineData(MainTeam, 1, Aya, Chie)]
    [InlineData(MainTeam, 2, Beni, Chie)]
    [InlineData(SecondTeam, 2, Aya, Beni, Chie)]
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
        CharacterCardData first = OwnedCards[4], second = OwnedCards[5];
        Store.ChangeTeamChara(MainTeam, chara_slot: 0, leader.ListNum);
        Store.ChangeTeamChara(MainTeam, chara_slot: 1, member.ListNum);
        locked.Favorite = true;
        var list = new SceneObject("Grid").Add<CharacterList>();
        list.ListChara.AddRange(OwnedCards);

        string[] materials = [Aya, Aya, Aya, Aya, Beni];
        Assert.Equal([first.Id, second.Id, member.Id], list.GetCardUidList(materials, keep: evolving));
        Assert.Equal([true, true, true, false, false], list.CheckHaveChara(materials, keep: evolving));
    }

    /// <summary>Returns the card ID in each slot, as the server receives it.</summary>
    static IEnumerable<string> GetMembers(int team)
    {
        List<long> uids = Store.GetWebTeamList()[team].memberUids;
        return uids.Select(uid => uid == 0 ? Empty : OwnedCards.Single(card => card.Id == uid).CardId);
    }

    static void AssertTotals(int power, int luck, int beniBonus)
    {
        Assert.Equal(power, Store.Team.Power);
        Assert.Equal(luck, Store.Team.Luck);
        CharacterFriendData bonus = Assert.Single(Store.Team.Friends);
        Assert.Equal(BeniPiece, bonus.PieceId);
        Assert.Equal(beniBonus, bonus.Level);
    }
}
