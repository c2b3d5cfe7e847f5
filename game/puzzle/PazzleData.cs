using net;

namespace Velmira;

/// <summary>The values of the stage that is being entered or played.</summary>
public class PazzleData : Component
{
    public const int CHARA_COUNT = CharacterTeamData.MEMBER_COUNT;

    const int NoCharm = -1;
    const int NeutralRate = 1000;

    /// <summary>Message of the first tutorial goal is the one after this.</summary>
    const int TutorialGoalMessage = 33;
    const int ScoreGoalMessage = 37;

    static readonly string[] defaultTutorialGoals = ["パズルピースを消してみよう", "ステージドラマを使ってみよう", "スキルを使ってみよう"];

    /// <summary>Character numbers of the stage's pieces.</summary>
    public static int[] PieceArray = [1, 2, 3, 4];

    public static int ClearScore = 10000;
    public static int ClearExp = 999;

    /// <summary>The score of no rank, C, B, A and S.</summary>
    public static int[] RankScore = [0, 10000, 20000, 30000, 40000];

    public static string StageTitle = "デバッグ開始";

    /// <summary>What to do to clear the stage.</summary>
    public static string StageClear = "15000いいね♥を獲得";

    /// <summary>The picture of which a clear gives pieces, or "".</summary>
    public static string ClearBonus = "";

    public static int UseStamina = 99;

    /// <summary>Tension for each erase.</summary>
    public static int TensionGaugeAdd = 1;

    /// <summary>Tutorial step of a tutorial stage, 0 for every other one.</summary>
    public static int TutorialNum;

    /// <summary>How far the player is with this stage.</summary>
    public static int StoryState;

    /// <summary>The values come from a stage of the master data.</summary>
    public static bool SetupMaster;

    /// <summary>The stage belongs to a running collection event, which has pieces of its own.</summary>
    public static bool IsXmasCollection;

    public static float SpattackRate = 1;
    public static float SpattackEventRate = 1;
    public static float[] SpattackLuckRate = [0, 0, 0];
    public static float[] SpattackFriendRate = [0, 0, 0];

    /// <summary>Members with a special attack on this stage.</summary>
    public static int SpattackCharaCnt;

    /// <summary>The unit that the team forms, or "".</summary>
    public static string TeamUnitName = "";

    /// <summary>The piece bonuses with which the stage is played.</summary>
    public static List<CharacterFriendData> FriendPiece = [];

    /// <summary>The colours that the stage favours, as colours of pieces; −1 none.</summary>
    public static int[] Charm = [NoCharm, NoCharm, NoCharm];

    /// <summary>What the favoured colours are worth, in thousandths.</summary>
    public static int[] CharmChargeRate = [NeutralRate, NeutralRate, NeutralRate], CharmScoreRate = [NeutralRate, NeutralRate, NeutralRate];

    public static float GatherPointRate = 1;
    public static bool EnableGlimtide;

    /// <summary>Pieces for play without a stage.</summary>
    public static int[] DebugPieceArray = [1, 2, 3, 4, 5, 6, 7, 10, 11, 12, 14];

    public static int DebugPieceChara = 4;

    /// <summary>The rules that every stage begins with.</summary>
    public PazzleMissionData DefaultMissionData = new();

    readonly List<PazzleCharaData> members = [];
    PazzleMissionData mission = new();

    /// <summary>The idols of the stage team.</summary>
    public List<PazzleCharaData> CharaData => members;

    public PazzleMissionData MissionData => mission;

    /// <summary>Whether the values of the stage are there.</summary>
    public bool IsRecv() => members.Count > 0;

    protected override void OnCreate()
    {
        var store = SceneObject.Find<CharacterData>();
        SetupDeck(store);
        mission = DefaultMissionData.Copy();
        if (SetupMaster)
        {
            mission.CharaTypeArray = PieceArray;
            mission.ScoreArray = [ClearScore];
            if (TutorialNum > 0)
                mission.TensionComboBoost = 2;
        }
        else
        {
            mission.CharaTypeArray = PieceArray = DebugPieceArray[..DebugPieceChara];
            var loader = kx_uo.GetSound() == null ? null : kx_uo.GetSound().Get<kx_SoundLoader>();
            if (loader != null)
                loader.Load(store == null ? 0 : store.TeamNum, GetVoiceCharaArray());
        }
        var lot = SceneObject.Find<PazzleBlockLot>();
        lot.Setup(mission);
        SceneObject.Find<PazzleScore>().Setup(lot.GetLotCount());
    }

    public static bool IsMatchPiece(int piece_id) => PieceArray.Contains(piece_id);

    /// <summary>What follows the sprite name of a piece in its event look.</summary>
    public static string GetExtraPiece(int piece_id) => IsXmasCollection && IsMatchPiece(piece_id) ? "_Xmas" : "";

    public static int[] GetVoiceCharaArray() => CharacterPiece.Instance == null ? [] : CharacterPiece.Instance.GetPieceCharaArray();

    /// <summary>Takes the values of a stage.</summary>
    public static void SetupMasterStage(MasterStage ms)
    {
        SetupPieceArray(
        [
            .. new[]
            {
                ms.panel1_character_id, ms.panel2_character_id, ms.panel3_character_id, ms.panel4_character_id,
                ms.panel5_character_id, ms.panel6_character_id, ms.panel7_character_id,
            }.Where(static id => !string.IsNullOrEmpty(id)),
        ]);
        ClearScore = ms.clear_like_point;
        ClearExp = ms.user_exp;
        RankScore = [0, ms.rank_c_like_point, ms.rank_b_like_point, ms.rank_a_like_point, ms.rank_s_like_point];
        StageTitle = ms.name ?? "";
        UseStamina = ms.stamina;
        TensionGaugeAdd = 1;
        SetupCharm(0, ms.charm1, ms.charm1_charge_effect_ratio, ms.charm1_score_effect_ratio);
        SetupCharm(1, ms.charm2, ms.charm2_charge_effect_ratio, ms.charm2_score_effect_ratio);
        SetupCharm(2, ms.charm3, ms.charm3_charge_effect_ratio, ms.charm3_score_effect_ratio);
        GatherPointRate = Math.Max(ms.gather_point_effect_ratio / 100f, 1);
        string[] id = (ms.id ?? "").Split('_');
        TutorialNum = ms.category == StageCategory.Tutorial && id.Length >= 3 ? ParseIntOrZero(id[2]) : 0;
        if (TutorialNum > 0)
            TensionGaugeAdd = GameConfig.GetInt("tutorial_step3_tensiongauge", TensionGaugeAdd);
        StageClear = TutorialNum > 0
            ? GetMessage(TutorialGoalMessage + TutorialNum, defaultTutorialGoals.ElementAtOrDefault(TutorialNum - 1) ?? "")
            : ClearScore.ToString() + GetMessage(ScoreGoalMessage, "いいね♥をゲット");
        StoryState = UserPrefs.Instance.User.StoryInfo?.Find(static story => story.storyId == PazzleEntrance.StoryId)?.state ?? 0;
        ClearBonus = ms.clear_gift_id ?? "";
        RhythmMain.MusicIdx = ParseIntOrZero(ms.bgm_path);
        SetupMaster = true;
    }

    /// <summary>Takes the pieces by the ids of their characters; without any the old ones stay.</summary>
    public static void SetupPieceArray(List<string> ids)
    {
        int[] pieces = [.. ids.Select(static id => id.Split('_')).Where(static id => id.Length >= 2).Select(static id => ParseIntOrZero(id[1]))];
        if (pieces.Length > 0)
            PieceArray = pieces;
    }

    /// <summary>Works out what the deck's special attacks are worth on a stage.</summary>
    public static void SetupCardSpattack(List<CharacterCardData> deck, string stage_id)
    {
        SpattackRate = SpattackEventRate = 1;
        Array.Fill(SpattackLuckRate, 1);
        Array.Fill(SpattackFriendRate, 1);
        SpattackCharaCnt = 0;
        EnableGlimtide = GameConfig.GetInt("enable_glimtide", 0) == 1;
        var master = WebMasterData.Instance == null ? null : WebMasterData.Instance.Master;
        if (master == null)
            return;
        int cap = GameConfig.GetInt("effect_ratio_cap", 100) - 100;
        int score = 0, points = 0;
        for (int i = 0; i < deck.Count && i < CHARA_COUNT; i++)
        {
            var row = master.masterCardSpattack?.Find(row => row.card_id == deck[i].CardId && row.stage_id == stage_id);
            if (row == null)
                continue;
            SpattackCharaCnt++;
            score += row.effect_ratio - 100;
            points += row.event_effect_ratio - 100;
            SpattackLuckRate[i] = ToRate(row.luck_effect_ratio - 100, cap);
            SpattackFriendRate[i] = ToRate(row.friend_effect_ratio - 100, cap);
        }
        SpattackRate = ToRate(score, cap);
        SpattackEventRate = ToRate(points, cap);
    }

    /// <summary>Names the unit of three that the deck forms.</summary>
    public static void SetupTeamUnit(List<CharacterCardData> deck)
    {
        TeamUnitName = "";
        var combos = (WebMasterData.Instance == null ? null : WebMasterData.Instance.Master)?.masterCombo;
        foreach (var row in combos ?? [])
        {
            int[] members = [.. new[] { row.character1_id, row.character2_id, row.character3_id }.Select(CharacterCardData.GetCharaNumber)];
            int[] others = [.. new[] { row.character4_id, row.character5_id, row.character6_id }.Select(CharacterCardData.GetCharaNumber)];
            if (row.data_type != 0 && !members.Contains(0) && others.All(static id => id == 0)
                && members.Intersect(deck.Select(static chara => chara.CharaId)).Count() == members.Length)
            {
                TeamUnitName = row.name ?? "";
                return;
            }
        }
    }

    /// <summary>
    /// Puts back all that a stage leaves to the screens after it. The scenes of the entrance and of the stage do so as they
    /// end, whatever takes the player out of them.
    /// </summary>
    public static void ResetMasterStage()
    {
        PazzleEntrance.FromNovel = false;
        PazzleEntrance.PazzleClearScenario = PazzleEntrance.PazzleNoClearScenario = SceneGame.GameId = "";
        PazzleEntrance.ServerParam = null;
        PazzleManager.SkillItem = [];
        TensionGaugeAdd = 1;
        TutorialNum = SpattackCharaCnt = 0;
        SetupMaster = EnableGlimtide = IsXmasCollection = false;
        SpattackRate = SpattackEventRate = 1;
        Array.Fill(SpattackLuckRate, 1);
        Array.Fill(SpattackFriendRate, 1);
        TeamUnitName = "";
        var store = SceneObject.Find<CharacterData>();
        if (store != null)
            store.ResetCharaSpTexture();
    }

    /// <summary>The chosen team; three stand-ins when the scene is opened by itself.</summary>
    void SetupDeck(CharacterData characters)
    {
        members.Clear();
        for (int i = 0; i < CHARA_COUNT; i++)
        {
            if (characters == null)
            {
                members.Add(new PazzleCharaData
                {
                    Id = i + 1, CharaId = i + 1, CardId = $"crd_01_000{i + 1}", Name = "アイドル", Skill = $"SK_{i}",
                    Charm = (PazzleBlock.BlockType)i, Num = i,
                    Friends = [new((i + 1) % CHARA_COUNT, 1), new((i + 2) % CHARA_COUNT, 1)],
                });
                continue;
            }
            var card = characters.GetSelectTeam().Deck[i];
            members.Add(new PazzleCharaData
            {
                Id = card.Id, CharaId = card.CharaId, CardId = card.CardId, Name = card.Name, Skill = card.Skill,
                Charm = (PazzleBlock.BlockType)Math.Clamp(card.Charm - 1, 0, (int)PazzleBlock.BlockType.NOUGHT), Num = i,
                Friends = [.. card.Friends ?? []],
                UniquePosX = card.UniquePosX, UniquePosY = card.UniquePosY, UniqueScaling = card.UniqueScaling,
            });
        }
    }

    static void SetupCharm(int slot, int charm, int charge, int score)
    {
        Charm[slot] = charm - 1;
        CharmChargeRate[slot] = charm != 0 && charge == 0 ? NeutralRate : charge;
        CharmScoreRate[slot] = charm != 0 && score == 0 ? NeutralRate : score;
    }

    static float ToRate(int bonusPercent, int maxPercent) => Math.Max(Math.Min(bonusPercent, maxPercent), 0) / 100f + 1;

    /// <summary>A number of the master data; 0 for any other text.</summary>
    internal static int ParseIntOrZero(string? text) => int.TryParse(text, out int value) ? value : 0;

    static string GetMessage(int number, string fallback) =>
        WebMasterData.Instance != null && WebMasterData.Instance.IsRecv ? WebMasterData.Instance.GetMessage(number) : fallback;
}
