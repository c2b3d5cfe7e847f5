using net;

namespace Velmira.Tests.Stage;

/// <summary>
/// Tests stages that allow only certain teams. The starter team has ほのみ (SR) in the center, and ひよの and このは (N)
/// beside her.
/// </summary>
public sealed class TeamRequirementTests : IDisposable
{
    readonly StageGame game = new();

    public void Dispose() => game.Dispose();

    /// <param name="limits">Columns of the stage's master data, each followed by its value.</param>
    /// <param name="maskedSlots">The slots that the editor masks.</param>
    /// <param name="reason">The start of the message, or "" if the team is allowed.</param>
    [Theory]
    [InlineData("card1_rarity_cap 1", "", "")]
    [InlineData("card1_rarity_cap 7 card2_rarity_cap 1 card3_rarity_cap 1", "", "")]
    [InlineData("card1_rarity_cap 6 card2_rarity_cap 1 card3_rarity_cap 3", "0", "【N】【N++】【R++】")]
    [InlineData("card1_rarity_cap 6 card2_rarity_cap 16 card3_rarity_cap 19", "", "")]
    [InlineData("leader_character_id chr_0001 card1_character_id chr_0009", "", "")]
    [InlineData("leader_character_id chr_0006 card1_character_id chr_0002", "0", "センターがこのはの")]
    [InlineData("card1_character_id chr_0002 card2_character_id chr_0009", "0 2", "【よるね】\n【ひよの】")]
    [InlineData("user_rank_min 1 user_rank_max 1", "", "")]
    [InlineData("user_rank_min 2 user_rank_max 9", "", "このステージは、ランク2から\n9の人があそべます。")]
    [InlineData("user_rank_min 1", "", "")]
    public void A_rejected_team_shows_the_reason(string limits, string maskedSlots, string reason)
    {
        SetLimits(limits);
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

    /// <summary>In addition to the starter team, the player has よるね (PR), ひよの (SR) and ほのみ (R).</summary>
    [Theory]
    [InlineData("card1_rarity_cap 9 card2_rarity_cap 9 card3_rarity_cap 9", "crd_31_0001 crd_31_0009 crd_11_0006")]
    [InlineData("card1_rarity_cap 6 card2_rarity_cap 6 card3_rarity_cap 9", "crd_31_0009 crd_21_0001 crd_11_0006")]
    [InlineData("leader_character_id chr_0006 card1_character_id chr_0002", "crd_11_0006 crd_41_0002 crd_31_0001")]
    public void The_recommended_team_is_the_best_allowed_one(string limits, string expectedTeam)
    {
        SetLimits(limits);
        CharacterData.Instance.AddCardInfo(
        [
            new() { uid = 9000, cardId = "crd_41_0002", level = 1 },
            new() { uid = 9001, cardId = "crd_31_0009", level = 1 },
            new() { uid = 9002, cardId = "crd_21_0001", level = 1 },
        ]);
        game.OpenEntrance();
        game.Tap("ButtonOsusume");
        Assert.Equal(expectedTeam, string.Join(' ', CharacterData.Instance.GetTeam(0).Deck.Select(static card => card.CardId)));
        Assert.Equal("", GetMaskedSlots());
    }

    [Fact]
    public void The_recommended_team_is_complete_even_without_the_required_center()
    {
        SetLimits("leader_character_id chr_0014");
        game.OpenEntrance();
        game.Tap("ButtonOsusume");
        Assert.DoesNotContain(CharacterData.Instance.Team.Deck, static card => card.Id == 0);
    }

    string GetMaskedSlots() => string.Join(' ', Enumerable.Range(0, 3).Where(slot => game.Host.Get($"b_slot_{slot}/mask").IsShown));

    static void SetLimits(string limits)
    {
        var stage = StageGame.GetStage("stg_01_0001");
        foreach (string[] limit in limits.Split(' ').Chunk(2))
        {
            var column = typeof(MasterStage).GetField(limit[0])!;
            column.SetValue(stage, Convert.ChangeType(limit[1], column.FieldType));
        }
    }
}
