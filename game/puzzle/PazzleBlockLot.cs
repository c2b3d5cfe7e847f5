namespace Velmira;

/// <summary>Draws the pieces that come onto the board.</summary>
public class PazzleBlockLot : Component
{
    const int DefaultWeight = 10;

    static readonly int[] debugSequence = [0, 4, 2, 0, 0, 2, 1, 2, 1, 4, 5, 4, 3, 1, 5, 2, 0, 2, 2, 1, 5, 4, 3, 4, 2, 3, 4, 3, 2, 4];

    readonly List<PazzleBlockLotData> pieces = [];
    readonly List<PazzleBlockLotData> subPieces = [];
    readonly List<PazzleBlockPatternData> patterns = [];
    int totalWeight, subTotalWeight;

    /// <summary>Some entry is excluded for a while.</summary>
    bool hasExclusions;

    /// <summary>Seconds for which only the sub-list is drawn.</summary>
    float subTimeLeft;

    Action? subEndCallback;
    PazzleBlockPatternData? activePattern;

    /// <summary>Shifts the pieces of a pattern that is not fixed.</summary>
    int patternShift;

    PazzleTime time;

    /// <summary>Place in the developers' fixed order of pieces.</summary>
    int debugIndex;

    /// <summary>One entry for each piece of the stage.</summary>
    public List<PazzleBlockLotData> List => pieces;

    public List<PazzleBlockLotData> ListSub => subPieces;

    protected override void OnCreate() => time = SceneObject.Find<PazzleTime>();

    protected override void OnFixedStep()
    {
        if (time == null || !time.IsBusy(false, true))
            return;
        if (hasExclusions)
            UpdateExclusions();
        if (subTimeLeft > 0 && (subTimeLeft -= Clock.FixedDelta) <= kx_ManageFps.TimeTolerance)
        {
            subTimeLeft = 0;
            Once.Run(ref subEndCallback);
        }
    }

    public void Setup(PazzleMissionData mission)
    {
        pieces.Clear();
        foreach (int chara in mission.CharaTypeArray is { Length: > 0 } array ? array : [0, 1, 2])
            pieces.Add(new PazzleBlockLotData(chara, DefaultWeight));
        UpdateLotTotal();
        LoadPatterns();
    }

    public int GetLotCount() => pieces.Count;

    public int GetLotSubCount() => subPieces.Count;

    public PazzleBlockLotData? GetLotData(int index) => index < pieces.Count ? pieces[index] : null;

    /// <summary>The piece for a cell. The entry belongs to the lottery.</summary>
    public PazzleBlockLotData LotBlock(int px, int py)
    {
        int cell = py * PazzleBlockPatternData.LINE_X + px;
        if (activePattern != null && cell < activePattern.Array.Length && pieces.Count > 0)
            return pieces[kx_u.Repeat(activePattern.Array[cell] + (activePattern.Fix ? 0 : patternShift), 0, pieces.Count - 1)];
        return IsBusySub() ? LotBlockList(subPieces, subTotalWeight) : LotBlockList(pieces, totalWeight);
    }

    public PazzleBlockLotData LotBlockList(List<PazzleBlockLotData> list, int total)
    {
        if (total > 0)
        {
            int rest = kx_u.Rand(0, total - 1);
            foreach (var data in list)
            {
                if (data.InvalidSec <= 0 && (rest -= data.Lot) < 0)
                    return data;
            }
        }
        return new PazzleBlockLotData(0, 0);
    }

    /// <summary>For developers: always the same first pieces.</summary>
    public PazzleBlockLotData LotBlockCheat() => debugIndex < debugSequence.Length
        ? pieces[kx_u.Repeat(debugSequence[debugIndex++], 0, pieces.Count - 1)]
        : LotBlock(0, 0);

    /// <summary>Excludes some pieces of the stage for a while.</summary>
    public void SetLotInvalid(int count, float sec, Action? func)
    {
        foreach (var data in pieces)
        {
            data.InvalidSec = 0;
            if (data.InvalidEndCallback != func)
                Once.Run(ref data.InvalidEndCallback);
        }
        for (; count > 0 && FindAvailable() is { } data; count--)
            (data.InvalidSec, data.InvalidEndCallback) = (sec, func);
        UpdateLotTotal();
    }

    /// <summary>Lets only these characters come for a while. 0 is an empty place.</summary>
    public void SetupSubList(int[] chara_array, float sec, Action? func)
    {
        if (subEndCallback != func)
            subEndCallback?.Invoke();
        subPieces.Clear();
        foreach (int chara in chara_array)
        {
            if (chara > 0)
                subPieces.Add(new PazzleBlockLotData(chara, DefaultWeight));
        }
        subTotalWeight = subPieces.Count * DefaultWeight;
        if (subPieces.Count > 0)
            (subTimeLeft, subEndCallback) = (sec, func);
    }

    public bool IsBusySub() => subTimeLeft > 0;

    public void ActiveBlockPattern(int id)
    {
        var pattern = patterns.Find(pattern => pattern.Id == id);
        if (pattern == null)
            return;
        activePattern = pattern;
        if (!pattern.Fix)
            patternShift = kx_u.Rand(0, pieces.Count - 1);
    }

    public void DisableBlockPattern() => activePattern = null;

    public void UpdateLotTotal()
    {
        totalWeight = 0;
        hasExclusions = false;
        foreach (var data in pieces)
        {
            if (data.InvalidSec != 0)
                hasExclusions = true;
            else
                totalWeight += data.Lot;
        }
        if (totalWeight == 0 && pieces.Find(static data => data.Lot > 0) is { } first)
        {
            first.InvalidSec = 0;
            totalWeight = first.Lot;
        }
    }

    void UpdateExclusions()
    {
        bool ended = false;
        foreach (var data in pieces)
        {
            if (data.InvalidSec <= 0 || (data.InvalidSec -= Clock.FixedDelta) > kx_ManageFps.TimeTolerance)
                continue;
            data.InvalidSec = 0;
            Once.Run(ref data.InvalidEndCallback);
            ended = true;
        }
        if (ended)
            UpdateLotTotal();
    }

    PazzleBlockLotData? FindAvailable()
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
            if (csv.GetString(0, y) != "ID")
                continue;
            var pattern = new PazzleBlockPatternData { Id = csv.GetInt(1, y), Fix = csv.GetInt(4, y) == 1 };
            for (int i = 0; i < pattern.Array.Length; i++)
                pattern.Array[i] = csv.GetInt(i % PazzleBlockPatternData.LINE_X, y + 1 + i / PazzleBlockPatternData.LINE_X);
            patterns.Add(pattern);
            y += PazzleBlockPatternData.LINE_Y;
        }
    }
}
