using net;

namespace Velmira;

/// <summary>Settings of the current stage and the team that plays it.</summary>
public class PazzleData : Component
{
    public const int CHARA_COUNT = CharacterTeamData.MEMBER_COUNT;

    internal const int NoCharm = -1;

    /// <summary>Charm rate that has no effect. Charm rates are in thousandths, so 1000 means 100%.</summary>
    internal const int NeutralRate = 1000;

    static readonly string[] DefaultTutorialGoals = ["パズルピースを消してみよう", "ステージドラマを使ってみよう", "スキルを使ってみよう"];

    /// <summary>IDs of the characters whose pieces appear in the stage.</summary>
    public static int[] PieceArray = [1, 2, 3, 4];

    public static int ClearScore = 10000;
    public static int ClearExp = 999;

    /// <summary>Minimum scores for no rank, C, B, A and S, in this order.</summary>
    public static int[] RankScore = [0, 10000, 20000, 30000, 40000];

    public static string StageTitle = "デバッグ開始";

    /// <summary>The goal of the stage, as shown to the player.</summary>
    public static string StageClear = "15000いいね♥を獲得";

    /// <summary>ID of a gallery picture, or "". Clearing the stage gives the player one part of this picture.</summary>
    public static string ClearBonus = "";

    public static int UseStamina = 99;

    /// <summary>Tension added by each chain.</summary>
    public static int TensionGaugeAdd = 1;

    /// <summary>Step of the tutorial, or 0 outside the tutorial.</summary>
    public static int TutorialNum;

    /// <summary>The stage's <see cref="net.StoryState"/> before this attempt.</summary>
    public static int StoryState;

    /// <summary>Whether the settings come from a stage in the master data. If not, samples are used.</summary>
    public static bool SetupMaster;

    /// <summary>Whether the stage belongs to an ornament event. The pieces then have special sprites.</summary>
    public static bool IsXmasCollection;

    // Some cards have a special attack in certain stages. These are the resulting multipliers: for the score, for event
    // points, and for the luck and the piece bonuses of each idol.
    public static float SpattackRate = 1;
    public static float SpattackEventRate = 1;
    public static float[] SpattackLuckRate = [0, 0, 0];
    public static float[] SpattackFriendRate = [0, 0, 0];

    /// <summary>Number of cards in the team that have a special attack in this stage.</summary>
    public static int SpattackCharaCnt;

    /// <summary>Name of the unit that the team forms, or "".</summary>
    public static string TeamUnitName = "";

    /// <summary>The team's piece bonuses in this stage.</summary>
    public static List<CharacterFriendData> FriendPiece = [];

    /// <summary>Charms favored by the stage, as <see cref="PazzleBlock.BlockType"/>. Unused entries are −1.</summary>
    public static int[] Charm = [NoCharm, NoCharm, NoCharm];

    // Charge and score multipliers for idols with a favored charm, in thousandths.
    public static int[] CharmChargeRate = [NeutralRate, NeutralRate, NeutralRate], CharmScoreRate = [NeutralRate, NeutralRate, NeutralRate];

    /// <summary>Multiplier for event points earned in this stage during a gather event.</summary>
    public static float GatherPointRate = 1;

    /// <summary>Whether special attacks change how a fever looks and sounds.</summary>
    public static bool EnableGlimtide;

    /// <summary>Characters whose pieces can appear if the puzzle scene is opened directly.</summary>
    public static int[] DebugPieceArray = [1, 2, 3, 4, 5, 6, 7, 10, 11, 12, 14];

    /// <summary>Number of characters to use from <see cref="DebugPieceArray"/>.</summary>
    public static int DebugPieceChara = 4;

    /// <summary>Rules that apply to all stages.</summary>
    public PazzleMissionData DefaultMissionData = new();

    readonly List<PazzleCharaData> members = [];
    PazzleMissionData mission = new();

    /// <summary>The idols of the selected team.</summary>
    public List<PazzleCharaData> CharaData => members;

    public PazzleMissionData MissionData => mission;

    /// <summary>Whether fevers look and sound different because the team has a special attack in this stage.</summary>
    internal static bool HasSpecialFever => EnableGlimtide && SpattackCharaCnt > 0;

    /// <summary>Whether the settings have been loaded.</summary>
    public bool IsRecv() => members.Count > 0;

    protected override void OnCreate()
    {
        var store = SceneObject.Find<CharacterData>();
        SetupDeck(store);

        mission = DefaultMissionData.Copy();
        if (SetupMaster)
        {
            SetupStageRules();
        }
        else
        {
            SetupSampleRules();
            LoadVoices(store);
        }

        var lot = SceneObject.Find<PazzleBlockLot>();
        lot.Setup(mission);
        SceneObject.Find<PazzleScore>().Setup(lot.GetLotCount());
    }

    void SetupStageRules()
    {
        mission.CharaTypeArray = PieceArray;
        mission.ScoreArray = [ClearScore];
        if (TutorialNum > 0)
            mission.TensionComboBoost = 2;
    }

    /// <summary>Chooses sample pieces. Used if the scene was opened directly.</summary>
    void SetupSampleRules()
    {
        PieceArray = DebugPieceArray[..DebugPieceChara];
        mission.CharaTypeArray = PieceArray;
    }

    /// <summary>Loads the voices of the team and the pieces. Used if the scene was opened directly.</summary>
    static void LoadVoices(CharacterData characters)
    {
        var sound = kx_uo.GetSound();
        var loader = sound == null ? null : sound.Get<kx_SoundLoader>();
        if (loader == null)
            return;

        int team = characters == null ? 0 : characters.TeamNum;
        loader.Load(team, GetVoiceCharaArray());
    }

    public static bool IsMatchPiece(int piece_id) => PieceArray.Contains(piece_id);

    /// <summary>Returns the sprite name suffix for pieces that look different during an event, otherwise "".</summary>
    public static string GetExtraPiece(int piece_id) => IsXmasCollection && IsMatchPiece(piece_id) ? "_Xmas" : "";

    public static int[] GetVoiceCharaArray() => CharacterPiece.Instance == null ? [] : CharacterPiece.Instance.GetPieceCharaArray();

    /// <summary>Applies the settings of a stage.</summary>
    public static void SetupMasterStage(MasterStage ms)
    {
        string[] pieces =
        [
            ms.panel1_character_id, ms.panel2_character_id, ms.panel3_character_id, ms.panel4_character_id,
            ms.panel5_character_id, ms.panel6_character_id, ms.panel7_character_id,
        ];
        SetupPieceArray([.. pieces.Where(static id => !string.IsNullOrEmpty(id))]);

        ClearScore = ms.clear_like_point;
        ClearExp = ms.user_exp;
        RankScore = [0, .. ms.RankScores()];
        StageTitle = ms.name ?? "";
        UseStamina = ms.stamina;

        TutorialNum = GetTutorialStep(ms);
        TensionGaugeAdd = TutorialNum > 0 ? GameConfig.GetInt("tutorial_step3_tensiongauge", defaultValue: 1) : 1;
        StageClear = GetGoalText();

        SetupCharm(0, ms.charm1, ms.charm1_charge_effect_ratio, ms.charm1_score_effect_ratio);
        SetupCharm(1, ms.charm2, ms.charm2_charge_effect_ratio, ms.charm2_score_effect_ratio);
        SetupCharm(2, ms.charm3, ms.charm3_charge_effect_ratio, ms.charm3_score_effect_ratio);
        GatherPointRate = Math.Max(ms.gather_point_effect_ratio / 100f, 1);

        var story = UserPrefs.Instance.User.StoryInfo?.Find(static story => story.storyId == PazzleEntrance.StoryId);
        StoryState = story?.state ?? 0;

        ClearBonus = ms.clear_gift_id ?? "";
        RhythmMain.MusicIdx = ParseIntOrZero(ms.bgm_path);
        SetupMaster = true;
    }

    /// <summary>Sets the characters whose pieces appear. Keeps the current ones if none of the IDs is valid.</summary>
    public static void SetupPieceArray(List<string> ids)
    {
        var pieces = new List<int>();
        foreach (string id in ids)
        {
            string[] parts = id.Split('_');
            if (parts.Length >= 2)
                pieces.Add(ParseIntOrZero(parts[1]));
        }

        if (pieces.Count > 0)
            PieceArray = [.. pieces];
    }

    /// <summary>Calculates the special-attack multipliers that a deck gets in a stage.</summary>
    public static void SetupCardSpattack(List<CharacterCardData> deck, string stage_id)
    {
        ResetSpecialAttacks();
        // With this setting, special attacks also change how a fever looks and sounds.
        EnableGlimtide = GameConfig.IsEnabled("enable_glimtide");

        var master = WebMasterData.Instance == null ? null : WebMasterData.Instance.Master;
        if (master == null)
            return;

        int ratioCap = GameConfig.GetInt(GameSetting.SpecialBonusCap);
        int scoreBonus = 0, eventBonus = 0;

        for (int i = 0; i < deck.Count && i < CHARA_COUNT; i++)
        {
            var row = master.masterCardSpattack?.Find(row => row.card_id == deck[i].CardId && row.stage_id == stage_id);
            if (row == null)
                continue;

            SpattackCharaCnt++;
            scoreBonus += row.effect_ratio - 100;
            eventBonus += row.event_effect_ratio - 100;
            SpattackLuckRate[i] = ToMultiplier(row.luck_effect_ratio - 100, ratioCap);
            SpattackFriendRate[i] = ToMultiplier(row.friend_effect_ratio - 100, ratioCap);
        }

        SpattackRate = ToMultiplier(scoreBonus, ratioCap);
        SpattackEventRate = ToMultiplier(eventBonus, ratioCap);
    }

    static void ResetSpecialAttacks()
    {
        SpattackRate = 1;
        SpattackEventRate = 1;
        Array.Fill(SpattackLuckRate, 1);
        Array.Fill(SpattackFriendRate, 1);
        SpattackCharaCnt = 0;
    }

    /// <summary>Sets <see cref="TeamUnitName"/> if the idols in the deck are exactly the members of a unit.</summary>
    public static void SetupTeamUnit(List<CharacterCardData> deck)
    {
        TeamUnitName = "";
        var master = WebMasterData.Instance == null ? null : WebMasterData.Instance.Master;
        var unit = master?.masterCombo?.Find(row => row.IsInUse && CanTeamFormUnit(row, deck));
        if (unit != null)
            TeamUnitName = unit.name ?? "";
    }

    static bool CanTeamFormUnit(MasterCombo unit, List<CharacterCardData> deck)
    {
        // A team has only three idols, so it can't form a larger unit.
        string[] extraIds = [unit.character4_id, unit.character5_id, unit.character6_id];
        if (Array.Exists(extraIds, static id => CharacterCardData.GetCharaNumber(id) != 0))
            return false;

        string[] ids = [unit.character1_id, unit.character2_id, unit.character3_id];
        int[] members = Array.ConvertAll(ids, CharacterCardData.GetCharaNumber);
        bool isComplete = !members.Contains(0) && members.Distinct().Count() == members.Length;
        return isComplete && Array.TrueForAll(members, member => deck.Exists(card => card.CharaId == member));
    }

    /// <summary>Resets all static fields of a stage. Called whenever the player leaves a stage.</summary>
    public static void ResetMasterStage()
    {
        PazzleEntrance.FromNovel = false;
        PazzleEntrance.PazzleClearScenario = "";
        PazzleEntrance.PazzleNoClearScenario = "";
        PazzleEntrance.ServerParam = null;
        SceneGame.GameId = "";
        PazzleManager.SkillItem = [];

        TensionGaugeAdd = 1;
        TutorialNum = 0;
        SetupMaster = false;
        EnableGlimtide = false;
        IsXmasCollection = false;

        ResetSpecialAttacks();
        TeamUnitName = "";
        var store = SceneObject.Find<CharacterData>();
        if (store != null)
            store.ResetCharaSpTexture();
    }

    /// <summary>Loads the selected team, or three samples if the scene is opened directly.</summary>
    void SetupDeck(CharacterData characters)
    {
        members.Clear();
        for (int i = 0; i < CHARA_COUNT; i++)
            members.Add(characters == null ? CreateSampleMember(i) : CreateMember(characters.GetSelectTeam().Deck[i], i));
    }

    static PazzleCharaData CreateSampleMember(int num) => new()
    {
        Id = num + 1,
        CharaId = num + 1,
        CardId = $"crd_01_000{num + 1}",
        Name = "アイドル",
        Skill = $"SK_{num}",
        Charm = (PazzleBlock.BlockType)num,
        Num = num,
        Friends = [new((num + 1) % CHARA_COUNT, 1), new((num + 2) % CHARA_COUNT, 1)],
    };

    static PazzleCharaData CreateMember(CharacterCardData card, int num) => new()
    {
        Id = card.Id,
        CharaId = card.CharaId,
        CardId = card.CardId,
        Name = card.Name,
        Skill = card.Skill,
        Charm = (PazzleBlock.BlockType)Math.Clamp(card.Charm - 1, 0, (int)PazzleBlock.BlockType.NOUGHT),
        Num = num,
        Friends = [.. card.Friends ?? []],
        UniquePosX = card.UniquePosX,
        UniquePosY = card.UniquePosY,
        UniqueScaling = card.UniqueScaling,
    };

    /// <summary>Returns the tutorial step that a stage belongs to, or 0 if it isn't part of the tutorial.</summary>
    static int GetTutorialStep(MasterStage stage)
    {
        string[] idParts = (stage.id ?? "").Split('_');
        bool isTutorial = stage.category == StageCategory.Tutorial && idParts.Length >= 3;
        return isTutorial ? ParseIntOrZero(idParts[2]) : 0;
    }

    static string GetGoalText()
    {
        if (TutorialNum <= 0)
            return ClearScore + GetMessage(MessageId.ScoreGoal, "いいね♥をゲット");
        string fallback = DefaultTutorialGoals.ElementAtOrDefault(TutorialNum - 1) ?? "";
        return GetMessage(MessageId.FirstTutorialGoal + TutorialNum - 1, fallback);
    }

    /// <summary>Sets one of the stage's favored charms.</summary>
    /// <param name="charmNumber">Number of the charm in the master data, or 0 for none.</param>
    static void SetupCharm(int slot, int charmNumber, int chargeRate, int scoreRate)
    {
        bool hasCharm = charmNumber != 0;
        Charm[slot] = hasCharm ? charmNumber - 1 : NoCharm;

        // In the master data, 0 means that no rate has been set. Without a charm, the rates aren't used.
        CharmChargeRate[slot] = hasCharm && chargeRate == 0 ? NeutralRate : chargeRate;
        CharmScoreRate[slot] = hasCharm && scoreRate == 0 ? NeutralRate : scoreRate;
    }

    static float ToMultiplier(int bonusPercent, int ratioCap) => CardMath.LimitSpecialBonus(bonusPercent, ratioCap) / 100f + 1;

    internal static int ParseIntOrZero(string? text) => int.TryParse(text, out int value) ? value : 0;

    static string GetMessage(int number, string fallback) =>
        WebMasterData.Instance != null && WebMasterData.Instance.IsRecv ? WebMasterData.Instance.GetMessage(number) : fallback;
}
