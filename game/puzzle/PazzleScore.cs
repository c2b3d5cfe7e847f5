using System.Numerics;

namespace Velmira;

/// <summary>The score and the coins that the player earns in the stage.</summary>
public class PazzleScore : Component
{
    /// <summary>Position from which the team's bonus flies to the score.</summary>
    static readonly Vector2 TeamBonusStartPos = new(0, 250);

    public int ScoreMax = 99_999_999;
    public int MoneyMax = StageRules.MaxCoins;

    /// <summary>Coins per erased piece.</summary>
    public int AddEraseMoney = 5;

    /// <summary>Scores for chains of one piece, two pieces, and so on.</summary>
    public int[] EraseScoreList = [];

    /// <summary>Score for each piece beyond the end of <see cref="EraseScoreList"/>.</summary>
    public int EraseOverScore;

    /// <summary>Score for a trace that doesn't erase anything.</summary>
    public int FailedScore;

    /// <summary>Scores for bursting one note, two notes, and so on.</summary>
    public int[] EraseBombScoreList = [];

    /// <summary>Minimum score for each rank, in ascending order.</summary>
    public int[] RankScoreList = [];

    int totalScore, totalMoney;
    List<PazzleCharaData> members = [];
    PazzleData data;
    PazzlePanelInfo infoPanel;
    PazzleCharaDeck deck;
    PazzleLocus trails;

    public int Score => totalScore;

    public int Money => totalMoney;

    protected override void OnCreate()
    {
        data = SceneObject.Find<PazzleData>();
        infoPanel = SceneObject.Find<PazzlePanelInfo>();
        deck = SceneObject.Find<PazzleCharaDeck>();
        trails = SceneObject.Find<PazzleLocus>();
    }

    protected override void OnStart()
    {
        members = data.CharaData;
        Reset();
    }

    /// <summary>Returns the score for erasing a chain of pieces or for bursting notes (BOMB).</summary>
    public int GetScoreAdd(int erase_count, PazzleBlock.BlockType block_type, int chara_type)
    {
        if (erase_count <= 0)
            return 0;
        if (block_type == PazzleBlock.BlockType.BOMB)
            return EraseBombScoreList[Math.Min(erase_count, EraseBombScoreList.Length) - 1];
        if ((int)block_type >= PazzleBlock.NORMAL_BLOCK_COUNT)
            return 0;

        int listedCount = Math.Min(erase_count, EraseScoreList.Length);
        int extraCount = erase_count - listedCount;
        int score = EraseScoreList[listedCount - 1] + extraCount * EraseOverScore;

        score = (int)(score * GetCharmMultiplier());
        int teamBonus = (int)((long)score * deck.GetCharaBonusRate(chara_type) / 100);
        return score + teamBonus;
    }

    /// <summary>Adds to the score, up to the maximum. Returns the number of points that were actually added.</summary>
    public int AddScore(int val) => AddClamped(ref totalScore, val, ScoreMax);

    public int AddScore(int erase_count, PazzleBlock.BlockType block_type, int chara_type) =>
        AddScore(GetScoreAdd(erase_count, block_type, chara_type));

    public int AddScoreFail() => AddScore(FailedScore);

    /// <summary>Adds coins, up to the maximum. Returns the number of coins that were actually added.</summary>
    public int AddMoney(int val)
    {
        int added = AddClamped(ref totalMoney, val, MoneyMax);
        infoPanel.UpdateLabelMoney(totalMoney);
        return added;
    }

    /// <summary>Adds coins for erased pieces. Their type makes no difference.</summary>
    public int AddMoney(int erase_count, PazzleBlock.BlockType block_type) => AddMoney(erase_count * AddEraseMoney);

    public void UpdateScoreLabel() => infoPanel.UpdateLabelScore(totalScore);

    /// <summary>Returns the current rank, where 1 is the lowest. Returns 0 if no rank has been reached.</summary>
    public int GetRank()
    {
        int rank = RankScoreList.Length;
        while (rank > 0 && totalScore < RankScoreList[rank - 1])
            rank--;
        return rank;
    }

    /// <summary>Starts a trail to the score. When it arrives, the team's power is added as a bonus.</summary>
    public void PlayTeamBonus()
    {
        if (trails != null)
            trails.PlayScore(TeamBonusStartPos, AddTeamBonus);
    }

    public void AddTeamBonus()
    {
        AddScore(CharacterData.Instance.GetSelectTeam().Power);
        UpdateScoreLabel();
    }

    public void Reset()
    {
        totalScore = totalMoney = 0;
        UpdateScoreLabel();
        infoPanel.UpdateLabelMoney(totalMoney);
    }

    /// <summary>Sets the coins per erased piece to the number of kinds of pieces in the stage.</summary>
    public void Setup(int piece_count) => AddEraseMoney = piece_count;

    public bool ChangeScoreAdd(int erase_count, int val)
    {
        int index = Math.Max(erase_count - 1, 0);
        return ChangeEntry(EraseScoreList, index, val, $"Erase {index + 1} add");
    }

    public bool ChangeRankScore(int rank, int val)
    {
        int index = Math.Max(rank - 1, 0);
        return ChangeEntry(RankScoreList, index, val, $"Rank {index + 1} score");
    }

    public bool ChangeBombScoreAdd(int num, int val) => ChangeEntry(EraseBombScoreList, num, val, $"Bomb {num + 1} score");

    /// <summary>Returns the score multiplier that results from team members with a favored charm.</summary>
    float GetCharmMultiplier()
    {
        float rate = 1;
        foreach (var chara in members)
        {
            int favoredSlot = Array.IndexOf(PazzleData.Charm, (int)chara.Charm);
            if (favoredSlot >= 0)
                rate += PazzleData.CharmScoreRate[favoredSlot] / (float)PazzleData.NeutralRate - 1;
        }

        return rate;
    }

    static int AddClamped(ref int total, int val, int max)
    {
        int before = total;
        total = (int)kx_u.Clampl((long)total + val, 0, max);
        return total - before;
    }

    static bool ChangeEntry(int[] list, int index, int val, string name)
    {
        if (index < 0 || index >= list.Length)
            return false;
        list[index] = val;
        kx_u.PRINT($"{name} : {val}");
        return true;
    }
}
