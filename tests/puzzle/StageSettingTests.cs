using net;

namespace Velmira.Tests.Puzzle;

/// <summary>Tests the settings of a stage, which depend on the master data and on the player's team.</summary>
public sealed class StageSettingTests : IDisposable
{
    const string Stage = "stg_01_0001", OtherStage = "stg_01_0002";

    readonly TestHost host = new();

    public void Dispose() => host.Dispose();

    [Fact]
    public void A_stage_sets_its_pieces_ranks_music_and_goal()
    {
        PazzleData.SetupMasterStage(new MasterStage
        {
            panel1_character_id = "chr_0003", panel2_character_id = "", panel3_character_id = "chr_0005",
            rank_c_like_point = 1, rank_b_like_point = 2, rank_a_like_point = 3, rank_s_like_point = 4,
            bgm_path = "7", clear_like_point = 15000,
        });

        Assert.Equal([3, 5], PazzleData.PieceArray);
        Assert.Equal([0, 1, 2, 3, 4], PazzleData.RankScore);
        Assert.Equal(7, RhythmMain.MusicIdx);
        // "Get 15000 likes"
        Assert.Equal("15000いいね♥をゲット", PazzleData.StageClear);
    }

    [Fact]
    public void A_stage_sets_its_favored_charms_and_their_rates()
    {
        PazzleData.SetupMasterStage(new MasterStage { charm1 = 3, charm1_score_effect_ratio = 1200, charm1_charge_effect_ratio = 0 });

        // Charms are numbered from 1 in the master data, but from 0 in the game. A stage can favor three.
        Assert.Equal([2, PazzleData.NoCharm, PazzleData.NoCharm], PazzleData.Charm);
        Assert.Equal([1200, 0, 0], PazzleData.CharmScoreRate);
        // The charm's rate isn't set, so it becomes neutral. Unused entries keep a rate of 0.
        Assert.Equal([PazzleData.NeutralRate, 0, 0], PazzleData.CharmChargeRate);
    }

    [Fact]
    public void A_stage_sets_the_rate_for_event_points_in_percent()
    {
        PazzleData.SetupMasterStage(new MasterStage { gather_point_effect_ratio = 150 });
        Assert.Equal(1.5f, PazzleData.GatherPointRate);
    }

    [Fact]
    public void A_new_stage_resets_the_progress_from_the_previous_one()
    {
        PazzleData.StoryState = StoryState.Cleared;

        PazzleData.SetupMasterStage(new MasterStage());

        Assert.Equal(0, PazzleData.StoryState);
    }

    /// <param name="expectedStep">The number at the end of a tutorial stage's ID, or 0 outside the tutorial.</param>
    [Theory]
    [InlineData(StageCategory.Tutorial, "stg_04_0003", 3)]
    [InlineData(StageCategory.Tutorial, "stg_04", 0)]
    [InlineData(StageCategory.Tutorial, "stg_04_third", 0)]
    [InlineData(StageCategory.Main, "stg_01_0003", 0)]
    public void A_tutorial_stage_has_its_own_goal_and_tension(int category, string id, int expectedStep)
    {
        const int TutorialTension = 2, NormalTension = 1;
        MasterTables.Load(new ResponseMasterGetList
        {
            masterGameConfig = [new() { name = "tutorial_step3_tensiongauge", value = $"{TutorialTension}" }],
            masterMessage = [new() { id = "msg_lb_0036", message = "goal of step 3" }, new() { id = "msg_lb_0037", message = " hearts" }],
        });

        PazzleData.SetupMasterStage(new MasterStage { id = id, category = category, clear_like_point = 9 });

        bool isTutorial = expectedStep > 0;
        Assert.Equal(expectedStep, PazzleData.TutorialNum);
        Assert.Equal(isTutorial ? TutorialTension : NormalTension, PazzleData.TensionGaugeAdd);
        Assert.Equal(isTutorial ? "goal of step 3" : "9 hearts", PazzleData.StageClear);
    }

    [Theory]
    [InlineData("unit", 3, 1, 2)]
    [InlineData("", 1, 2, 4)]
    public void A_team_has_the_name_of_the_unit_that_consists_of_its_three_idols(string expectedName, params int[] team)
    {
        MasterTables.Load(new ResponseMasterGetList
        {
            masterCombo = [CreateUnit("too large", 1, 2, 3, 4), CreateUnit("same idol twice", 1, 1, 2), CreateUnit("unit", 1, 2, 3)],
        });

        PazzleData.SetupTeamUnit([.. team.Select(static id => new CharacterCardData { CharaId = id })]);

        Assert.Equal(expectedName, PazzleData.TeamUnitName);
    }

    /// <param name="limit">The maximum rate in percent. Without this setting, special attacks have no effect.</param>
    [Theory]
    [InlineData("150", 1.5f, 1.2f)]
    // The cards add 30% and 40%.
    [InlineData("300", 1.7f, 1.2f)]
    [InlineData("", 1, 1)]
    public void Special_attacks_add_up_to_a_limit(string limit, float expectedScoreRate, float expectedLuckRate)
    {
        MasterTables.Load(new ResponseMasterGetList
        {
            masterGameConfig = [new() { name = "effect_ratio_cap", value = limit }],
            masterCardSpattack =
            [
                new() { card_id = "a", stage_id = Stage, effect_ratio = 130, event_effect_ratio = 100, luck_effect_ratio = 120 },
                new() { card_id = "b", stage_id = Stage, effect_ratio = 140, event_effect_ratio = 90, luck_effect_ratio = 100 },
                new() { card_id = "c", stage_id = OtherStage, effect_ratio = 500 },
            ],
        });

        PazzleData.SetupCardSpattack([new() { CardId = "a" }, new() { CardId = "b" }, new() { CardId = "c" }], Stage);

        Assert.Equal(2, PazzleData.SpattackCharaCnt);
        Assert.Equal(expectedScoreRate, PazzleData.SpattackRate);
        // Luck is a bonus of each card.
        Assert.Equal([expectedLuckRate, 1, 1], PazzleData.SpattackLuckRate);
        // The event rate would be 90%, but a special attack is never a disadvantage.
        Assert.Equal(1, PazzleData.SpattackEventRate);
    }

    static MasterCombo CreateUnit(string name, params int[] members)
    {
        string[] ids = [.. members.Select(static member => $"chr_{member:0000}")];
        return new()
        {
            data_type = DataType.InUse, name = name,
            character1_id = ids[0], character2_id = ids[1], character3_id = ids[2], character4_id = ids.ElementAtOrDefault(3) ?? "",
        };
    }
}
