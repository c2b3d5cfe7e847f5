namespace Velmira;

/// <summary>Score and coins of the stage, and what an erase is worth.</summary>
public class PazzleScore : Component
{
    public int ScoreMax = 99_999_999;
    public int MoneyMax = 99_999;

    /// <summary>Coins for each erased piece.</summary>
    public int AddEraseMoney = 5;

    /// <summary>By the length of the chain, from 1.</summary>
    public int[] EraseScoreList = [];

    /// <summary>For each piece beyond that list.</summary>
    public int EraseOverScore;

    /// <summary>For a release that erases nothing.</summary>
    public int FailedScore;

    /// <summary>By the number of notes, from 1.</summary>
    public int[] EraseBombScoreList = [];

    /// <summary>The score of each rank, rising.</summary>
    public int[] RankScoreList = [];

    int m_score, m_money;

    public int Score => m_score;

    public int Money => m_money;

    public int GetScoreAdd(int erase_count, PazzleBlock.BlockType block_type, int chara_type) => 0;

    /// <returns>What was added; less at the limits.</returns>
    public int AddScore(int val) => Add(ref m_score, val, ScoreMax);

    public int AddScore(int erase_count, PazzleBlock.BlockType block_type, int chara_type) =>
        AddScore(GetScoreAdd(erase_count, block_type, chara_type));

    public int AddScoreFail() => AddScore(FailedScore);

    /// <returns>What was added; less at the limits.</returns>
    public int AddMoney(int val) => Add(ref m_money, val, MoneyMax);

    public int AddMoney(int erase_count, PazzleBlock.BlockType block_type) => AddMoney(erase_count * AddEraseMoney);

    public void UpdateScoreLabel()
    {
    }

    /// <summary>From 1; 0 below all ranks.</summary>
    public int GetRank() => 0;

    /// <summary>Sends the team's power to the score.</summary>
    public void PlayTeamBonus()
    {
    }

    public void AddTeamBonus()
    {
    }

    public void Reset()
    {
    }

    public void Setup(int piece_count) => AddEraseMoney = piece_count;

    public bool ChangeScoreAdd(int erase_count, int val) => false;

    public bool ChangeRankScore(int rank, int val) => false;

    public bool ChangeBombScoreAdd(int num, int val) => false;

    static int Add(ref int total, int val, int max)
    {
        int before = total;
        total = (int)kx_u.Clampl((long)total + val, 0, max);
        return total - before;
    }
}
