using net;
using static Velmira.RaritySubT;

namespace Velmira.Tests.Stage;

/// <summary>
/// Tests stages that allow only certain teams. The starter team has ほのみ (SR) in the center, and ひよの and このは (N)
/// beside her. If the stage rejects the team, the editor masks the slots of the cards that aren't allowed, and the start
/// button shows the reason. In the test cases, both are "" if the team is allowed.
/// </summary>
public sealed class TeamRequirementTests : IDisposable
{
    const string Honomi = "chr_0001", Yorune = "chr_0002", Konoha = "chr_0006", Hiyono = "chr_0009", MissingIdol = "chr_0014";

    const string YorunePR = "crd_41_0002", HonomiSR = "crd_31_0001", HiyonoSR = "crd_31_0009", HonomiR = "crd_21_0001", KonohaN = "crd_11_0006";

    readonly StageGame game = new();

    public void Dispose() => game.Dispose();

    /// <summary>Each limit applies to one card, in any order. <see cref="None"/> means no limit.</summary>
    [Theory]
    [InlineData(N, None, None, "", "")]
    [InlineData(SR, N, N, "", "")]
    [InlineData(R_PP, N, N_PP, "0", "【N】【N++】【R++】")]
    [InlineData(R_PP, MR, SPPR, "", "")]
    public void Stages_can_limit_the_rarity(RaritySubT max1, RaritySubT max2, RaritySubT max3, string maskedSlots, string reason)
    {
        LimitRarity(max1, max2, max3);
        AssertTeamIsAllowedOrRejected(maskedSlots, reason);
    }

    [Theory]
    [InlineData(Honomi, Hiyono, "", "", "")]
    [InlineData(Konoha, Yorune, "", "0", "センターがこのはの")]
    [InlineData("", Yorune, Hiyono, "0 2", "【よるね】\n【ひよの】")]
    public void Stages_can_require_idols(string center, string idol1, string idol2, string maskedSlots, string reason)
    {
        RequireIdols(center, idol1, idol2);
        AssertTeamIsAllowedOrRejected(maskedSlots, reason);
    }

    /// <summary>New players have rank 1. If the highest rank is 0, there is no limit.</summary>
    [Theory]
    [InlineData(1, 1, "")]
    [InlineData(2, 9, "このステージは、ランク2から\n9の人があそべます。")]
    [InlineData(1, 0, "")]
    public void Stages_can_require_a_rank(int min, int max, string reason)
    {
        var stage = StageGame.GetStage();
        stage.user_rank_min = min;
        stage.user_rank_max = max;
        AssertTeamIsAllowedOrRejected(maskedSlots: "", reason);
    }

    [Theory]
    [InlineData(SR_PP, SR_PP, SR_PP, new[] { HonomiSR, HiyonoSR, KonohaN })]
    [InlineData(R_PP, R_PP, SR_PP, new[] { HiyonoSR, HonomiR, KonohaN })]
    public void Recommended_team_has_the_best_cards_of_the_allowed_rarity(RaritySubT max1, RaritySubT max2, RaritySubT max3, string[] expectedTeam)
    {
        LimitRarity(max1, max2, max3);
        AddBetterCards();
        AssertRecommendedTeam(expectedTeam);
    }

    [Fact]
    public void Recommended_team_has_the_required_idols()
    {
        RequireIdols(center: Konoha, idol1: Yorune);
        AddBetterCards();
        AssertRecommendedTeam([KonohaN, YorunePR, HonomiSR]);
    }

    [Fact]
    public void Recommended_team_is_complete_even_if_the_player_does_not_have_the_required_center()
    {
        RequireIdols(center: MissingIdol);
        game.OpenEntrance();

        game.Tap("ButtonOsusume");

        Assert.DoesNotContain(CharacterData.Instance.Team.Deck, static card => card.Id == 0);
    }

    /// <summary>Tries to start the stage. The player either can do so or sees the reason.</summary>
    void AssertTeamIsAllowedOrRejected(string maskedSlots, string reason)
    {
        game.OpenEntrance();
        Assert.True(game.Host.Get("LimitRoot").IsShown);
        Assert.NotEmpty(game.Host.Text("LimitRoot/LimitDesc"));
        Assert.Equal(maskedSlots, GetMaskedSlots());

        game.Tap("StartButton");
        if (reason == "")
        {
            game.Host.RunUntil(() => game.Proxy.RequestedPaths.Contains("story/puzzle_start"));
            return;
        }

        Assert.StartsWith(reason, game.AnswerDialog("Ok"));
        Assert.DoesNotContain("story/puzzle_start", game.Proxy.RequestedPaths);
        Assert.True(game.Host.Get("TeamPanel").IsShown);
    }

    /// <summary>Taps the button for the recommended team and checks the IDs of its cards.</summary>
    void AssertRecommendedTeam(string[] expectedTeam)
    {
        game.OpenEntrance();
        game.Tap("ButtonOsusume");

        Assert.Equal(expectedTeam, CharacterData.Instance.GetTeam(0).Deck.Select(static card => card.CardId));
        Assert.Equal("", GetMaskedSlots());
    }

    string GetMaskedSlots() => string.Join(' ', Enumerable.Range(0, 3).Where(slot => game.Host.Get($"b_slot_{slot}/mask").IsShown));

    static void AddBetterCards() => CharacterData.Instance.AddCardInfo(
    [
        new() { uid = 9000, cardId = YorunePR, level = 1 },
        new() { uid = 9001, cardId = HiyonoSR, level = 1 },
        new() { uid = 9002, cardId = HonomiR, level = 1 },
    ]);

    static void LimitRarity(RaritySubT card1, RaritySubT card2, RaritySubT card3)
    {
        var stage = StageGame.GetStage();
        (stage.card1_rarity_cap, stage.card2_rarity_cap, stage.card3_rarity_cap) = ((int)card1, (int)card2, (int)card3);
    }

    static void RequireIdols(string center = "", string idol1 = "", string idol2 = "")
    {
        var stage = StageGame.GetStage();
        (stage.leader_character_id, stage.card1_character_id, stage.card2_character_id) = (center, idol1, idol2);
    }
}
