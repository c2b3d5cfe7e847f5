using net;

namespace Velmira.Tests.Cards;

public class SkillTableTests
{
    [Fact]
    public void Skills_come_from_the_master_data()
    {
        using var host = new TestHost();
        PazzleSkill.Instance.Setup();
        Assert.Equal(PazzleSkill.SkillType.TIME_STOP, PazzleSkill.Instance.GetData("SK_1")!.Type);

        MasterTables.Load(new ResponseMasterGetList
        {
            masterSkill =
            [
                new() { id = "skl_01_0001", data_type = 0, type_id = 1 },
                new() { id = "skl_01_0002", data_type = DataType.InUse, type_id = 20 },
                new()
                {
                    id = "skl_01_0003", data_type = DataType.InUse, type_id = 8, range_x = 2, range_y = 3, value = 9,
                    whiteeffect_type = 2, whiteeffect_value = 5,
                },
                new() { id = "skl_01_0004", data_type = DataType.InUse, type_id = 15, skill1_id = "skl_01_0003", skill4_id = "skl_01_0009", charge_rate = 80 },
            ],
            masterDorama =
            [
                new() { id = "drm_0005", data_type = DataType.InUse, type_id = 16 },
                new() { id = "drm_0006", data_type = DataType.InUse, type_id = 27, value = 4, chara_piece1 = 1, chara_piece6 = 6 },
            ],
        });
        // "-": the row is unused or in the wrong table. SK_1 is a sample skill that only exists without master data.
        Assert.Equal("-", Describe("skl_01_0001"));
        Assert.Equal("-", Describe("skl_01_0002"));
        Assert.Equal("3:ERASE_SQUARE(2,3)+TENSION_UP(5)@100", Describe("skl_01_0003"));
        Assert.Equal("4:RANDOM()+NONE(0)@80skl_01_0003,skl_01_0009", Describe("skl_01_0004"));
        Assert.Equal("-", Describe("drm_0005"));
        Assert.Equal("6:MK_FILL(4,1,0,0,0,0,6)+NONE(0)@100", Describe("drm_0006"));
        Assert.Equal("-", Describe("SK_1"));
    }

    /// <summary>
    /// Describes a skill as "number:effect+second effect@charge rate". If the effect is RANDOM, the IDs of the possible
    /// skills follow. Returns "-" if the skill doesn't exist.
    /// </summary>
    static string Describe(string id)
    {
        if (PazzleSkill.Instance.GetData(id) is not { } skill)
            return "-";
        string effect = $"{skill.Type}({string.Join(',', skill.Param)})";
        string secondEffect = $"{skill.TypeAdd}({skill.ParamAdd[0]})";
        return $"{skill.Id}:{effect}+{secondEffect}@{skill.ChargeRate}{string.Join(',', skill.IdArray)}";
    }
}
