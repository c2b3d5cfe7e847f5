using net;
using static Velmira.RaritySubT;

namespace Velmira.Tests.Stage;

/// <summary>
/// Tests stages that allow only certain teams. The starter team has ほのみ (SR) in the center, and ひよの and このは (N)
/// beside her. The team editor masks the slots of cards that aren't allowed.
/// </summary>
public sealed class TeamRequirementTests : IDisposable
{
    const string Honomi = "chr_0001", Yorune = "chr_0002", Konoha = "chr_0006", Hiyono = "chr_0009", MissingIdol = "chr_0014";

    const string YorunePR = "crd_41_0002", HonomiSR = "crd_31_0001", HiyonoSR = "crd_31_0009", HonomiR = "crd_21_0001", KonohaN = "crd_11_0006";

    const int Center = 0, RightSlot = 2;

    readonly StageGame game = new();

    public void Dispose() => game.Dispose();

    /// <summary>Each limit applies to one card, in any order. <see cref="None"/> means no limit.</summary>
    [Theory]
    [InlineData(N, None, None)]
    [InlineData(SR, N, N)]
    [InlineData(R_PP, MR, SPPR)]
    public void Team_is_accepted_if_each_card_is_within_a_rarity_limit(RaritySubT limit1, RaritySubT limit2, RaritySubT limit3)
    {
        LimitRarity(limit1, limit2, limit3);

        TryToStart();

        AssertTeamIsAccepted();
    }

    [Fact]
    public void Team_with_a_card_above_the_rarity_limits_is_rejected()
    {
        LimitRarity(R_PP, N, N_PP);

        TryToStart();

        AssertTeamIsRejected("【N】【N++】【R++】", maskedSlots: Center);
    }

    [Fact]
    public void Team_with_the_required_idols_is_accepted()
    {
        RequireIdols(center: Honomi, idol1: Hiyono);

        TryToStart();

        AssertTeamIsAccepted();
    }

    /// <summary>Yorune is missing too, but the game reports the center first.</summary>
    [Fact]
    public void Team_with_the_wrong_center_is_rejected()
    {
        RequireIdols(center: Konoha, idol1: Yorune);

        TryToStart();

        AssertTeamIsRejected("センターがこのはの", maskedSlots: Center);
    }

    /// <summary>
    /// The team has Hiyono, but not Yorune. The player could replace either of the other two cards with Yorune, so both
    /// slots are masked.
    /// </summary>
    [Fact]
    public void Team_without_a_required_idol_is_rejected()
    {
        RequireIdols(idol1: Yorune, idol2: Hiyono);

        TryToStart();

        AssertTeamIsRejected("【よるね】\n【ひよの】", maskedSlots: [Center, RightSlot]);
    }

    /// <summary>New players have rank 1.</summary>
    /// <param name="maxRank">The highest rank, or 0 if there is no limit.</param>
    [Theory]
    [InlineData(1, 1)]
    [InlineData(1, 0)]
    public void Player_with_the_required_rank_is_accepted(int minRank, int maxRank)
    {
        RequireRank(minRank, maxRank);

        TryToStart();

        AssertTeamIsAccepted();
    }

    [Fact]
    public void Player_without_the_required_rank_is_rejected()
    {
        RequireRank(2, 9);

        TryToStart();

        AssertTeamIsRejected("このステージは、ランク2から\n9の人があそべます。");
    }

    /// <summary>
    /// A team can't contain the same idol twice. If only one SR card is allowed, it's Hiyono's, because Honomi can use
    /// her R card instead.
    /// </summary>
    [Theory]
    [InlineData(SR_PP, SR_PP, SR_PP, new[] { HonomiSR, HiyonoSR, KonohaN })]
    [InlineData(R_PP, R_PP, SR_PP, new[] { HiyonoSR, HonomiR, KonohaN })]
    public void Recommended_team_has_the_best_cards_within_the_rarity_limits(
        RaritySubT limit1, RaritySubT limit2, RaritySubT limit3, string[] expectedCards)
    {
        LimitRarity(limit1, limit2, limit3);
        AddRareCards();

        SelectRecommendedTeam();

        Assert.Equal(expectedCards, CharacterData.Instance.GetTeam(0).Deck.Select(static card => card.CardId));
        Assert.Empty(GetMaskedSlots());
    }

    [Fact]
    public void Recommended_team_has_the_required_idols()
    {
        RequireIdols(center: Konoha, idol1: Yorune);
        AddRareCards();

        SelectRecommendedTeam();

        // Honomi isn't required, but her card is the best of the others.
        Assert.Equal([KonohaN, YorunePR, HonomiSR], CharacterData.Instance.GetTeam(0).Deck.Select(static card => card.CardId));
        Assert.Empty(GetMaskedSlots());
    }

    [Fact]
    public void Recommended_team_is_complete_even_if_the_player_does_not_have_the_required_center()
    {
        RequireIdols(center: MissingIdol);

        SelectRecommendedTeam();

        // Empty slots have the ID 0.
        Assert.DoesNotContain(CharacterData.Instance.Team.Deck, static card => card.Id == 0);
    }

    void TryToStart()
    {
        game.OpenEntrance();
        game.Tap("StartButton");
    }

    void SelectRecommendedTeam()
    {
        game.OpenEntrance();
        game.Tap("ButtonOsusume");
    }

    void AssertTeamIsAccepted()
    {
        AssertRequirementIsShown();
        Assert.Empty(GetMaskedSlots());
        game.Host.RunUntil(() => game.Proxy.RequestedPaths.Contains("story/puzzle_start"));
    }

    /// <param name="reason">The start of the message.</param>
    void AssertTeamIsRejected(string reason, params int[] maskedSlots)
    {
        AssertRequirementIsShown();
        Assert.Equal(maskedSlots, GetMaskedSlots());
        Assert.StartsWith(reason, game.AnswerDialog("Ok"));
        Assert.DoesNotContain("story/puzzle_start", game.Proxy.RequestedPaths);
        Assert.True(game.Host.Get("TeamPanel").IsShown);
    }

    void AssertRequirementIsShown()
    {
        Assert.True(game.Host.Get("LimitRoot").IsShown);
        Assert.NotEmpty(game.Host.Text("LimitRoot/LimitDesc"));
    }

    IEnumerable<int> GetMaskedSlots() => Enumerable.Range(0, 3).Where(slot => game.Host.Get($"b_slot_{slot}/mask").IsShown);

    static void AddRareCards() => CharacterData.Instance.AddCardInfo(
    [
        new() { uid = 9000, cardId = YorunePR, level = 1 },
        new() { uid = 9001, cardId = HiyonoSR, level = 1 },
        new() { uid = 9002, cardId = HonomiR, level = 1 },
    ]);

    static void LimitRarity(RaritySubT limit1, RaritySubT limit2, RaritySubT limit3)
    {
        var stage = StageGame.GetStage();
        stage.card1_rarity_cap = (int)limit1;
        stage.card2_rarity_cap = (int)limit2;
        stage.card3_rarity_cap = (int)limit3;
    }

    /// <summary>Requires an idol in the center and others in any slot.</summary>
    static void RequireIdols(string center = "", string idol1 = "", string idol2 = "")
    {
        var stage = StageGame.GetStage();
        stage.leader_character_id = center;
        stage.card1_character_id = idol1;
        stage.card2_character_id = idol2;
    }

    static void RequireRank(int min, int max)
    {
        var stage = StageGame.GetStage();
        stage.user_rank_min = min;
        stage.user_rank_max = max;
    }
}
