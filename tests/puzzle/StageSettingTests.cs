using net;

namespace Velmira.Tests.Puzzle;

/// <summary>Tests the stage settings that come from the master data and the team.</summary>
public sealed class StageSettingTests : IDisposable
{
    readonly TestHost host = new();

    public void Dispose() => host.Dispose();

    [Fact]
    public void A_stage_sets_pieces_ranks_and_favored_colors()
    {
        PazzleData.StoryState = StoryState.Cleared;
        PazzleData.SetupMasterStage(new MasterStage
        {
            id = "stg_01_0001", category = StageCategory.Main, name = "name",
            panel1_character_id = "chr_0003", panel2_character_id = "", panel3_character_id = "chr_0005",
            clear_like_point = 15000, rank_c_like_point = 1, rank_b_like_point = 2, rank_a_like_point = 3, rank_s_like_point = 4,
            charm1 = 3, charm1_score_effect_ratio = 1200, gather_point_effect_ratio = 150, bgm_path = "7", puzzle_bgm_path = "",
        });
        Assert.Equal([3, 5], PazzleData.PieceArray);
        Assert.Equal([0, 1, 2, 3, 4], PazzleData.RankScore);
        Assert.Equal([2, -1, -1], PazzleData.Charm);
        Assert.Equal([1000, 0, 0], PazzleData.CharmChargeRate);
        Assert.Equal([1200, 0, 0], PazzleData.CharmScoreRate);
        Assert.Equal(1.5f, PazzleData.GatherPointRate);
        Assert.Equal(7, RhythmMain.MusicIdx);
        Assert.Equal("15000いいね♥をゲット", PazzleData.StageClear);
        // The progress from the previous stage must have been reset.
        Assert.Equal(0, PazzleData.StoryState);
    }

    [Theory]
    [InlineData(StageCategory.Tutorial, "stg_04_0003", 3, 2)]
    [InlineData(StageCategory.Tutorial, "stg_04", 0, 1)]
    [InlineData(StageCategory.Tutorial, "stg_04_third", 0, 1)]
    [InlineData(StageCategory.Main, "stg_01_0003", 0, 1)]
    public void A_tutorial_stage_has_its_own_goal_and_tension(int category, string id, int expectedStep, int expectedTension)
    {
        MasterTables.Load(new ResponseMasterGetList
        {
            masterGameConfig = [new() { name = "tutorial_step3_tensiongauge", value = "2" }],
            masterMessage = [new() { id = "msg_lb_0036", message = "goal" }, new() { id = "msg_lb_0037", message = " hearts" }],
        });
        PazzleData.SetupMasterStage(new MasterStage { id = id, category = category, clear_like_point = 9 });
        Assert.Equal(expectedStep, PazzleData.TutorialNum);
        Assert.Equal(expectedTension, PazzleData.TensionGaugeAdd);
        Assert.Equal(expectedStep == 3 ? "goal" : "9 hearts", PazzleData.StageClear);
    }

    [Theory]
    [InlineData("unit", 3, 1, 2)]
    [InlineData("", 1, 2, 4)]
    public void Three_members_of_a_unit_give_the_team_its_name(string expectedName, params int[] team)
    {
        MasterTables.Load(new ResponseMasterGetList
        {
            masterCombo =
            [
                new()
                {
                    data_type = DataType.InUse, name = "four",
                    character1_id = "chr_0001", character2_id = "chr_0002", character3_id = "chr_0003", character4_id = "chr_0004",
                },
                new() { data_type = DataType.InUse, name = "two", character1_id = "chr_0001", character2_id = "chr_0001", character3_id = "chr_0002" },
                new() { data_type = DataType.InUse, name = "unit", character1_id = "chr_0001", character2_id = "chr_0002", character3_id = "chr_0003" },
            ],
        });
        PazzleData.SetupTeamUnit([.. team.Select(static id => new CharacterCardData { CharaId = id })]);
        Assert.Equal(expectedName, PazzleData.TeamUnitName);
    }

    [Theory]
    [InlineData("150", 1.5f)]
    [InlineData("300", 1.7f)]
    [InlineData("", 1)]
    public void Special_attacks_add_up_to_a_limit(string limit, float expectedRate)
    {
        MasterTables.Load(new ResponseMasterGetList
        {
            masterGameConfig = [new() { name = "effect_ratio_cap", value = limit }],
            masterCardSpattack =
            [
                new() { card_id = "a", stage_id = "s", effect_ratio = 130, event_effect_ratio = 100, luck_effect_ratio = 120 },
                new() { card_id = "b", stage_id = "s", effect_ratio = 140, event_effect_ratio = 90, luck_effect_ratio = 100 },
                new() { card_id = "c", stage_id = "other", effect_ratio = 500 },
            ],
        });
        PazzleData.SetupCardSpattack([new() { CardId = "a" }, new() { CardId = "b" }, new() { CardId = "c" }], "s");
        Assert.Equal(expectedRate, PazzleData.SpattackRate);
        Assert.Equal(1, PazzleData.SpattackEventRate);
        Assert.Equal(2, PazzleData.SpattackCharaCnt);
        Assert.Equal([limit == "" ? 1 : 1.2f, 1, 1], PazzleData.SpattackLuckRate);
    }
}
