using net;

namespace Velmira;

/// <summary>
/// All idol skills and stage dramas. This object stays loaded when the stage ends, because card screens use it too.
/// </summary>
public partial class PazzleSkill : Component
{
    /// <summary>
    /// Effects of skills and stage dramas. <see cref="MasterSkill.type_id"/> and <see cref="MasterDorama.type_id"/>
    /// contain these numbers.
    /// </summary>
    public enum SkillType
    {
        NONE = 0,

        // Idol skills
        TIME_STOP = 1,
        TENSION_UP = 2,
        LOT_DOWN = 3,
        CHANGE_BOMB = 4,
        PAIR = 5,
        GIRTH = 6,
        ERASE_RAND = 7,
        ERASE_SQUARE = 8,
        ERASE_LINE_X = 9,
        ERASE_LINE_Y = 10,
        ERASE_CROSS = 11,
        ERASE_UPPER = 12,
        ERASE_LOWER = 13,
        LOT_DESIGN = 14,
        RANDOM = 15,
        CHANGE_PIECE = 16,

        // Unused
        RESERVE_1 = 17,
        RESERVE_2 = 18,
        RESERVE_3 = 19,

        // Stage dramas
        MK_TIME_STOP = 20,
        MK_TENSION_UP = 21,
        MK_PRESENT = 22,
        MK_GET_COIN = 23,
        MK_GET_SCORE = 24,
        MK_FEVER = 25,
        MK_PATTERN = 26,
        MK_FILL = 27,

        /// <summary>The number of types.</summary>
        VALUE,
    }

    /// <summary>Slots for the skills of the three team members and for the stage drama (MAKING).</summary>
    public enum SkillSlotNum
    {
        CHARA_0, CHARA_1, CHARA_2, MAKING,
    }

    /// <summary>The last <see cref="SkillType"/> for idols. All types after it are for stage dramas.</summary>
    public const int PERSONAL_SKILL_TAIL = SkillTypeId.LastIdolSkill;

    public const int SKILL_SLOT_COUNT = 4;

    // Built-in skills and stage dramas. Used if the player isn't logged in or the master data lacks a card's skill.
    public PazzleSkillData[] Personal = [new()];

    public PazzleSkillData[] Making = [new()];

    /// <summary>Numbers of the skills used when the player isn't logged in.</summary>
    public int[] DebugSlotArray = new int[SKILL_SLOT_COUNT];

    static PazzleSkill instance;

    readonly List<PazzleSkillData> allSkills = [];
    bool isSetUp;

    public static PazzleSkill Instance => GetInstance();

    public static PazzleSkill GetInstance()
    {
        if (instance == null)
            instance = kx_uo.GetInstance<PazzleSkill>("Pazzle/PazzleSkillData");
        return instance;
    }

    /// <summary>Loads the built-in skills, which are used when the player isn't logged in.</summary>
    public void Setup()
    {
        if (isSetUp)
            return;
        isSetUp = true;
        AddSkills(Personal, "SK_");
        AddSkills(Making, "MK_");
    }

    /// <summary>Reloads all skills from the master data.</summary>
    public void RecvMaster()
    {
        isSetUp = true;
        allSkills.Clear();

        var master = WebMasterData.Instance.Master;
        foreach (var row in master.masterSkill ?? [])
        {
            if (row.IsInUse && row.type_id is >= 1 and <= PERSONAL_SKILL_TAIL)
                allSkills.Add(CreateSkill(row));
        }

        foreach (var row in master.masterDorama ?? [])
        {
            if (row.IsInUse && row.type_id > PERSONAL_SKILL_TAIL)
                allSkills.Add(CreateDrama(row));
        }
    }

    public PazzleSkillData? GetData(string id) => allSkills.Find(data => data.DataId == id);

    public PazzleSkillData? GetData(int id) => allSkills.Find(data => data.Id == id);

    public PazzleSkillData? GetData(SkillType type) => allSkills.Find(data => data.Type == type);

    protected override void OnCreate() => Self.Keep();

    protected override void OnStart()
    {
        if (!SceneGame.IsServerConnect())
            Setup();
    }

    static PazzleSkillData CreateSkill(MasterSkill row) => new()
    {
        Name = row.name ?? "",
        Desc = row.description ?? "",
        DataId = row.id,
        Id = CharacterCardData.GetCharaId(row.id),
        Type = (SkillType)row.type_id,
        Param = GetParameters(row),
        IdArray = GetRandomSkillIds(row),
        TypeAdd = (SkillType)row.whiteeffect_type,
        ParamAdd = [row.whiteeffect_value],
        ChargeRate = row.charge_rate > 0 ? row.charge_rate : 100,
    };

    static int[] GetParameters(MasterSkill row) => (SkillType)row.type_id switch
    {
        SkillType.LOT_DOWN => [row.value, row.duration_time],
        SkillType.ERASE_SQUARE or SkillType.ERASE_CROSS => [row.range_x, row.range_y],
        SkillType.ERASE_LINE_X or SkillType.ERASE_UPPER or SkillType.ERASE_LOWER => [row.range_x],
        SkillType.ERASE_LINE_Y => [row.range_y],
        SkillType.LOT_DESIGN =>
            [row.duration_time, row.chara_piece1, row.chara_piece2, row.chara_piece3, row.chara_piece4, row.chara_piece5, row.chara_piece6],
        SkillType.RANDOM => [],
        SkillType.CHANGE_PIECE => [row.value, row.chara_piece1],
        _ => [row.value],
    };

    static string[] GetRandomSkillIds(MasterSkill row)
    {
        if (row.type_id != (int)SkillType.RANDOM)
            return [];
        string[] ids = [row.skill1_id, row.skill2_id, row.skill3_id, row.skill4_id, row.skill5_id];
        return Array.FindAll(ids, static id => !string.IsNullOrEmpty(id));
    }

    static PazzleSkillData CreateDrama(MasterDorama row) => new()
    {
        Name = row.name ?? "",
        Desc = row.description ?? "",
        DataId = row.id,
        Id = CharacterCardData.GetCharaNumber(row.id),
        Type = (SkillType)row.type_id,
        Param = GetParameters(row),
        TypeAdd = (SkillType)row.whiteeffect_type,
        ParamAdd = [row.whiteeffect_value],
    };

    static int[] GetParameters(MasterDorama row) => (SkillType)row.type_id switch
    {
        SkillType.MK_TIME_STOP => [row.duration_time],
        SkillType.MK_TENSION_UP or SkillType.MK_PRESENT or SkillType.MK_GET_COIN or SkillType.MK_GET_SCORE or SkillType.MK_PATTERN =>
            [row.value],
        SkillType.MK_FILL =>
            [row.value, row.chara_piece1, row.chara_piece2, row.chara_piece3, row.chara_piece4, row.chara_piece5, row.chara_piece6],
        _ => [],
    };

    void AddSkills(PazzleSkillData[] skills, string prefix)
    {
        foreach (var data in skills)
        {
            data.DataId = prefix + data.Id;
            allSkills.Add(data);
        }
    }
}
