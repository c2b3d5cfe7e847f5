using System.Numerics;

namespace Velmira;

/// <summary>Score and coins of the stage, and what an erase is worth.</summary>
public class PazzleScore : Component
{
    /// <summary>Where the team stands.</summary>
    static readonly Vector2 teamPos = new(0, 250);

    public int ScoreMax = 99_999_999;
    public int MoneyMax = 99_999;

    /// <summary>Coins for each erased piece. A stage pays as many as it has kinds of them.</summary>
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

    public int GetScoreAdd(int erase_count, PazzleBlock.BlockType block_type, int chara_type)
    {
        if (erase_count <= 0)
            return 0;
        if (block_type == PazzleBlock.BlockType.BOMB)
            return EraseBombScoreList[Math.Min(erase_count, EraseBombScoreList.Length) - 1];
        if ((int)block_type >= PazzleBlock.NORMAL_BLOCK_COUNT)
            return 0;
        int score = EraseScoreList[Math.Min(erase_count, EraseScoreList.Length) - 1]
            + Math.Max(erase_count - EraseScoreList.Length, 0) * EraseOverScore;
        score = (int)(score * GetCharmRate());
        return score + (int)((long)score * deck.GetCharaBonusRate(chara_type) / 100);
    }

    /// <returns>What was added; less at the limits.</returns>
    public int AddScore(int val) => AddClamped(ref totalScore, val, ScoreMax);

    public int AddScore(int erase_count, PazzleBlock.BlockType block_type, int chara_type) =>
        AddScore(GetScoreAdd(erase_count, block_type, chara_type));

    public int AddScoreFail() => AddScore(FailedScore);

    /// <returns>What was added; less at the limits.</returns>
    public int AddMoney(int val)
    {
        int added = AddClamped(ref totalMoney, val, MoneyMax);
        infoPanel.UpdateLabelMoney(totalMoney);
        return added;
    }

    /// <summary>For erased pieces; all kinds bring the same.</summary>
    public int AddMoney(int erase_count, PazzleBlock.BlockType block_type) => AddMoney(erase_count * AddEraseMoney);

    public void UpdateScoreLabel() => infoPanel.UpdateLabelScore(totalScore);

    /// <summary>From 1; 0 below all ranks.</summary>
    public int GetRank()
    {
        int rank = RankScoreList.Length;
        while (rank > 0 && totalScore < RankScoreList[rank - 1])
            rank--;
        return rank;
    }

    /// <summary>Sends the team's power to the score.</summary>
    public void PlayTeamBonus()
    {
        if (trails != null)
            trails.PlayScore(teamPos, AddTeamBonus);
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
    }

    /// <summary>A piece brings as many coins as the stage has different ones.</summary>
    public void Setup(int piece_count) => AddEraseMoney = piece_count;

    public bool ChangeScoreAdd(int erase_count, int val) => ChangeEntry(EraseScoreList, Math.Max(erase_count - 1, 0), val, "Erase", "add");

    public bool ChangeRankScore(int rank, int val) => ChangeEntry(RankScoreList, Math.Max(rank - 1, 0), val, "Rank", "score");

    public bool ChangeBombScoreAdd(int num, int val) => ChangeEntry(EraseBombScoreList, num, val, "Bomb", "score");

    /// <summary>What the stage's favoured colours are worth with this team.</summary>
    float GetCharmRate()
    {
        float rate = 1;
        foreach (var chara in members)
        {
            int slot = Array.IndexOf(PazzleData.Charm, (int)chara.Charm);
            if (slot >= 0)
                rate += PazzleData.CharmScoreRate[slot] / 1000f - 1;
        }
        return rate;
    }

    static int AddClamped(ref int total, int val, int max)
    {
        int before = total;
        total = (int)kx_u.Clampl((long)total + val, 0, max);
        return total - before;
    }

    static bool ChangeEntry(int[] list, int entry, int val, string what, string of)
    {
        if (entry < 0 || entry >= list.Length)
            return false;
        list[entry] = val;
        kx_u.PRINT($"{what} {entry + 1} {of} : {val}");
        return true;
    }
}
