using net;
using static Velmira.PazzleSkill;

namespace Velmira.Tests.Cards;

public sealed class SkillTableTests : IDisposable
{
    /// <summary>How fast a skill charges if the master data contains no rate, in percent.</summary>
    const int DefaultChargeRate = 100;

    readonly TestHost host = new();

    public void Dispose() => host.Dispose();

    [Fact]
    public void Built_in_skills_are_only_available_without_master_data()
    {
        Instance.Setup();
        Assert.Equal(SkillType.TIME_STOP, Instance.GetData("SK_1")!.Type);

        MasterTables.Load(new ResponseMasterGetList());
        Assert.Null(Instance.GetData("SK_1"));
    }

    [Fact]
    public void Area_of_an_erasing_skill_comes_from_its_range()
    {
        // Only other types of skills use the value.
        var skill = LoadSkill(new() { id = "skl_01_0003", type_id = (int)SkillType.ERASE_SQUARE, range_x = 2, range_y = 3, value = 9 });

        Assert.Equal(3, skill.Id);
        Assert.Equal(SkillType.ERASE_SQUARE, skill.Type);
        Assert.Equal([2, 3], skill.Param);
    }

    [Fact]
    public void Skill_can_have_an_additional_effect()
    {
        var skill = LoadSkill(new()
        {
            id = "skl_01_0003", type_id = (int)SkillType.ERASE_SQUARE,
            whiteeffect_type = (int)SkillType.TENSION_UP, whiteeffect_value = 5,
        });

        Assert.Equal(SkillType.TENSION_UP, skill.TypeAdd);
        Assert.Equal([5], skill.ParamAdd);
    }

    [Fact]
    public void Random_skill_lists_the_skills_to_choose_from()
    {
        const string FirstSkill = "skl_01_0003", FourthSkill = "skl_01_0009";

        var skill = LoadSkill(new() { id = "skl_01_0004", type_id = (int)SkillType.RANDOM, skill1_id = FirstSkill, skill4_id = FourthSkill });

        Assert.Equal([FirstSkill, FourthSkill], skill.IdArray);
        Assert.Empty(skill.Param);
        Assert.Equal(SkillType.NONE, skill.TypeAdd);
    }

    [Theory]
    [InlineData(80, 80)]
    [InlineData(0, DefaultChargeRate)]
    public void Charge_rate_is_100_percent_by_default(int rate, int expectedRate)
    {
        var skill = LoadSkill(new() { id = "skl_01_0001", type_id = (int)SkillType.TIME_STOP, charge_rate = rate });

        Assert.Equal(expectedRate, skill.ChargeRate);
    }

    [Fact]
    public void Stage_drama_can_turn_pieces_into_up_to_six_kinds()
    {
        const int PieceCount = 4;

        var drama = LoadDrama(new()
        {
            id = "drm_0006", type_id = (int)SkillType.MK_FILL, value = PieceCount, chara_piece1 = 1, chara_piece6 = 6,
        });

        Assert.Equal(6, drama.Id);
        Assert.Equal(SkillType.MK_FILL, drama.Type);
        // The number of pieces to change, then the six kinds. Only the first and last kind are set.
        Assert.Equal([PieceCount, 1, 0, 0, 0, 0, 6], drama.Param);
    }

    [Fact]
    public void Stage_drama_has_the_default_charge_rate()
    {
        var drama = LoadDrama(new() { id = "drm_0001", type_id = (int)SkillType.MK_TIME_STOP });

        Assert.Equal(DefaultChargeRate, drama.ChargeRate);
    }

    [Fact]
    public void Unused_rows_are_ignored()
    {
        MasterTables.Load(new ResponseMasterGetList { masterSkill = [new() { id = "unused", data_type = 0, type_id = (int)SkillType.TIME_STOP }] });

        Assert.Null(Instance.GetData("unused"));
    }

    [Fact]
    public void Skills_and_stage_dramas_in_the_wrong_table_are_ignored()
    {
        MasterTables.Load(new ResponseMasterGetList
        {
            masterSkill = [new() { id = "drama", data_type = DataType.InUse, type_id = (int)SkillType.MK_TIME_STOP }],
            masterDorama = [new() { id = "skill", data_type = DataType.InUse, type_id = (int)SkillType.CHANGE_PIECE }],
        });

        Assert.Null(Instance.GetData("drama"));
        Assert.Null(Instance.GetData("skill"));
    }

    /// <summary>Loads master data with a single skill, and returns the skill.</summary>
    static PazzleSkillData LoadSkill(MasterSkill row)
    {
        row.data_type = DataType.InUse;
        MasterTables.Load(new ResponseMasterGetList { masterSkill = [row] });
        return Instance.GetData(row.id)!;
    }

    /// <summary>Loads master data with a single stage drama, and returns the drama.</summary>
    static PazzleSkillData LoadDrama(MasterDorama row)
    {
        row.data_type = DataType.InUse;
        MasterTables.Load(new ResponseMasterGetList { masterDorama = [row] });
        return Instance.GetData(row.id)!;
    }
}
