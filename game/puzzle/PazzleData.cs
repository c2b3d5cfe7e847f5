namespace Velmira;

/// <summary>The values of the stage that is being entered or played.</summary>
public class PazzleData : Component
{
    public const int CHARA_COUNT = CharacterTeamData.MEMBER_COUNT;

    /// <summary>Character numbers of the stage's pieces.</summary>
    public static int[] PieceArray = [1, 2, 3, 4];

    /// <summary>Tutorial step of a tutorial stage, 0 for every other one.</summary>
    public static int TutorialNum;

    /// <summary>The values come from a stage of the master data.</summary>
    public static bool SetupMaster;

    /// <summary>The stage belongs to a running collection event, which has pieces of its own.</summary>
    public static bool IsXmasCollection;

    public static float SpattackRate = 1;
    public static float SpattackEventRate = 1;
    public static float[] SpattackLuckRate = [1, 1, 1];
    public static float[] SpattackFriendRate = [1, 1, 1];

    /// <summary>Members with a special attack on this stage.</summary>
    public static int SpattackCharaCnt;

    /// <summary>The unit that the team forms, or "".</summary>
    public static string TeamUnitName = "";

    /// <summary>The piece bonuses with which the stage is played.</summary>
    public static List<CharacterFriendData> FriendPiece = [];

    public static bool EnableGlimtide;

    public static bool IsMatchPiece(int piece_id) => PieceArray.Contains(piece_id);

    /// <summary>What follows the sprite name of a piece in its event look.</summary>
    public static string GetExtraPiece(int piece_id) => IsXmasCollection && IsMatchPiece(piece_id) ? "_Xmas" : "";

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
            SpattackLuckRate[i] = Rate(row.luck_effect_ratio - 100, cap);
            SpattackFriendRate[i] = Rate(row.friend_effect_ratio - 100, cap);
        }
        SpattackRate = Rate(score, cap);
        SpattackEventRate = Rate(points, cap);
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
                && members.All(id => deck.Exists(chara => chara.CharaId == id)))
            {
                TeamUnitName = row.name ?? "";
                return;
            }
        }
    }

    /// <summary>Leaves the stage: its special attacks and pictures no longer count.</summary>
    public static void ResetMasterStage()
    {
        TutorialNum = SpattackCharaCnt = 0;
        SetupMaster = EnableGlimtide = false;
        SpattackRate = SpattackEventRate = 1;
        Array.Fill(SpattackLuckRate, 1);
        Array.Fill(SpattackFriendRate, 1);
        TeamUnitName = "";
        if (CharacterData.Instance != null)
            CharacterData.Instance.ResetCharaSpTexture();
    }

    static float Rate(int percent, int cap) => Math.Max(Math.Min(percent, cap), 0) / 100f + 1;
}
