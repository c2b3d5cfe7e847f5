namespace Velmira;

/// <summary>Randomly picks the pieces that drop onto the board.</summary>
public class PazzleBlockLot : Component
{
    const int DefaultWeight = 10;

    static readonly int[] DebugSequence = [0, 4, 2, 0, 0, 2, 1, 2, 1, 4, 5, 4, 3, 1, 5, 2, 0, 2, 2, 1, 5, 4, 3, 4, 2, 3, 4, 3, 2, 4];

    readonly List<PazzleBlockLotData> pieces = [];
    readonly List<PazzleBlockLotData> skillPieces = [];
    readonly List<PazzleBlockPatternData> patterns = [];
    int totalWeight, skillTotalWeight;

    /// <summary>Whether any kinds of pieces are temporarily excluded.</summary>
    bool hasExclusions;

    /// <summary>Remaining time during which only <see cref="skillPieces"/> can appear, in seconds.</summary>
    float skillTimeLeft;

    Action? skillEndCallback;
    PazzleBlockPatternData? activePattern;

    /// <summary>Random offset added to all indexes in the active pattern, unless the pattern is fixed.</summary>
    int patternOffset;

    PazzleTime time;

    int debugIndex;

    /// <summary>The kinds of pieces that can appear in the stage.</summary>
    public List<PazzleBlockLotData> List => pieces;

    /// <summary>Kinds of pieces chosen by a skill. While the skill is in effect, no others appear.</summary>
    public List<PazzleBlockLotData> ListSub => skillPieces;

    protected override void OnCreate() => time = SceneObject.Find<PazzleTime>();

    protected override void OnFixedStep()
    {
        if (time == null || !time.IsRunning)
            return;

        if (hasExclusions)
            UpdateExclusions();
        if (skillTimeLeft > 0)
            UpdateSkillTimer();
    }

    public void Setup(PazzleMissionData mission)
    {
        pieces.Clear();
        int[] characters = mission.CharaTypeArray is null or [] ? [0, 1, 2] : mission.CharaTypeArray;
        foreach (int chara in characters)
            pieces.Add(new PazzleBlockLotData(chara, DefaultWeight));

        UpdateLotTotal();
        LoadPatterns();
    }

    public int GetLotCount() => pieces.Count;

    public int GetLotSubCount() => skillPieces.Count;

    public PazzleBlockLotData? GetLotData(int index) => index < pieces.Count ? pieces[index] : null;

    /// <summary>
    /// Picks a piece. The cell only matters while a pattern is active. The returned object is shared, so callers must
    /// not change it.
    /// </summary>
    public PazzleBlockLotData LotBlock(int px = 0, int py = 0)
    {
        int cell = py * PazzleBlockPatternData.LINE_X + px;
        if (activePattern != null && cell < activePattern.Array.Length && pieces.Count > 0)
        {
            int shift = activePattern.Fix ? 0 : patternOffset;
            int index = kx_u.Repeat(activePattern.Array[cell] + shift, 0, pieces.Count - 1);
            return pieces[index];
        }

        bool isSkillActive = IsBusySub();
        return isSkillActive ? LotBlockList(skillPieces, skillTotalWeight) : LotBlockList(pieces, totalWeight);
    }

    /// <summary>Picks a random piece from a list. Pieces with a higher weight are more likely.</summary>
    /// <param name="total">Sum of the weights of all pieces that aren't excluded.</param>
    public PazzleBlockLotData LotBlockList(List<PazzleBlockLotData> list, int total)
    {
        if (total > 0)
        {
            int roll = kx_u.Rand(0, total - 1);
            foreach (var data in list)
            {
                if (data.InvalidSec > 0)
                    continue;

                roll -= data.Lot;
                if (roll < 0)
                    return data;
            }
        }

        return new PazzleBlockLotData(chara_type: 0, lot: 0);
    }

    /// <summary>For testing: returns the next piece of a fixed sequence, then random pieces.</summary>
    public PazzleBlockLotData LotBlockCheat()
    {
        if (debugIndex >= DebugSequence.Length)
            return LotBlock();
        int index = DebugSequence[debugIndex];
        debugIndex++;
        return pieces[kx_u.Repeat(index, 0, pieces.Count - 1)];
    }

    /// <summary>Stops random kinds of pieces from appearing for the given time. Ends any previous exclusion.</summary>
    /// <param name="func">Called once for each excluded kind, when that kind can appear again.</param>
    public void SetLotInvalid(int count, float sec, Action? func)
    {
        foreach (var data in pieces)
        {
            data.InvalidSec = 0;

            // Each use of a skill has its own callback. If this is another use, report that the previous one has ended.
            bool isNewSkillUse = data.InvalidEndCallback != func;
            if (isNewSkillUse)
                Once.Run(ref data.InvalidEndCallback);
        }

        for (int i = 0; i < count; i++)
        {
            var excluded = PickAvailableKind();
            if (excluded == null)
                break;

            excluded.InvalidSec = sec;
            excluded.InvalidEndCallback = func;
        }

        UpdateLotTotal();
    }

    /// <summary>Lets only pieces of the given characters appear for the given time. Entries of 0 are ignored.</summary>
    /// <param name="func">Called when the effect ends.</param>
    public void SetupSubList(int[] chara_array, float sec, Action? func)
    {
        // Each use of a skill has its own callback. If this is another use, report that the previous one has ended.
        bool isNewSkillUse = skillEndCallback != func;
        if (isNewSkillUse)
            skillEndCallback?.Invoke();

        skillPieces.Clear();
        foreach (int chara in chara_array)
        {
            if (chara > 0)
                skillPieces.Add(new PazzleBlockLotData(chara, DefaultWeight));
        }

        skillTotalWeight = skillPieces.Count * DefaultWeight;
        if (skillPieces.Count > 0)
        {
            skillTimeLeft = sec;
            skillEndCallback = func;
        }
    }

    public bool IsBusySub() => skillTimeLeft > 0;

    public void ActiveBlockPattern(int id)
    {
        var pattern = patterns.Find(pattern => pattern.Id == id);
        if (pattern == null)
            return;

        activePattern = pattern;
        if (!pattern.Fix)
            patternOffset = kx_u.Rand(0, pieces.Count - 1);
    }

    public void DisableBlockPattern() => activePattern = null;

    /// <summary>Recalculates the total weight. If all pieces are excluded, makes the first one available.</summary>
    public void UpdateLotTotal()
    {
        totalWeight = 0;
        hasExclusions = false;

        foreach (var data in pieces)
        {
            bool isExcluded = data.InvalidSec != 0;
            if (isExcluded)
                hasExclusions = true;
            else
                totalWeight += data.Lot;
        }

        bool isEverythingExcluded = totalWeight == 0;
        if (isEverythingExcluded && pieces.Find(static data => data.Lot > 0) is { } first)
        {
            first.InvalidSec = 0;
            totalWeight = first.Lot;
        }
    }

    void UpdateSkillTimer()
    {
        skillTimeLeft -= Clock.FixedDelta;
        if (skillTimeLeft > kx_ManageFps.TimeTolerance)
            return;
        skillTimeLeft = 0;
        Once.Run(ref skillEndCallback);
    }

    void UpdateExclusions()
    {
        bool ended = false;
        foreach (var data in pieces)
        {
            if (data.InvalidSec <= 0)
                continue;

            data.InvalidSec -= Clock.FixedDelta;
            if (data.InvalidSec > kx_ManageFps.TimeTolerance)
                continue;

            data.InvalidSec = 0;
            Once.Run(ref data.InvalidEndCallback);
            ended = true;
        }

        if (ended)
            UpdateLotTotal();
    }

    PazzleBlockLotData? PickAvailableKind()
    {
        int start = kx_u.Rand(0, pieces.Count - 1);
        for (int i = 0; i < pieces.Count; i++)
        {
            var data = pieces[(start + i) % pieces.Count];
            if (data.Lot > 0 && data.InvalidSec <= 0)
                return data;
        }

        return null;
    }

    void LoadPatterns()
    {
        patterns.Clear();
        var csv = new kx_ParserCsv();
        if (!csv.ReadCsv("Csv/BlockPattern"))
            return;

        for (int y = 0; y < csv.GetSizeY(); y++)
        {
            // Each pattern starts with a row that contains its ID and settings. The cells follow in the next rows.
            if (csv.GetString(0, y) == "ID")
                patterns.Add(ReadPattern(csv, y));
        }
    }

    static PazzleBlockPatternData ReadPattern(kx_ParserCsv csv, int headerY)
    {
        const int IdColumn = 1, FixedColumn = 4;
        var pattern = new PazzleBlockPatternData
        {
            Id = csv.GetInt(IdColumn, headerY),
            Fix = csv.GetInt(FixedColumn, headerY) == 1,
        };

        for (int i = 0; i < pattern.Array.Length; i++)
        {
            int x = i % PazzleBlockPatternData.LINE_X, y = i / PazzleBlockPatternData.LINE_X;
            pattern.Array[i] = csv.GetInt(x, headerY + 1 + y);
        }

        return pattern;
    }
}
