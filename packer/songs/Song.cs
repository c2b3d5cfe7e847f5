using System.Buffers.Binary;
using System.Xml.Linq;
using static Velmira.Packer.ChartFile;
using static Velmira.Packer.SourceFolder;

namespace Velmira.Packer;

/// <summary>
/// Checks a song of the rhythm game and its charts. The game itself doesn't validate them, so an error could freeze the
/// game or make the song unplayable.
/// </summary>
public sealed class Song
{
    const string Scene = "Scenes/RhythmAction.xml", Effects = "Resources/Rhythm/2D", FilePrefix = "BGM_";

    /// <summary>Fields of a row in the sequence: two labels, the notes, two effects, three idols.</summary>
    const int FirstNoteField = 2, NoteFields = 6, FirstEffectField = 8, EffectFields = 6, FirstIdolField = 20, IdolFields = 8, IdolCount = 3;

    /// <summary>In the intro, the idols come right after the labels, because there are no notes or effects.</summary>
    const int FirstIntroIdolField = 2;

    const int RowsPerBeat = 4, StepsPerBeat = 16;

    /// <summary>Number of measures between the start of the scene and the first row.</summary>
    const int LeadInMeasures = 2;

    const double FramesPerSecond = 60;

    /// <summary>Time that the game needs to judge the last note before the song ends.</summary>
    const double MinSecondsAfterLastNote = 0.1;

    readonly List<ContentError> errors = [];
    readonly SourceFolder sources;
    readonly string songFile;
    readonly int number;
    readonly int maxHitFrames, colorCount;

    // Tempo of the chart that was read most recently. Times are in seconds.
    double measureTime, rowTime;
    int beatsPerMeasure;

    Song(SourceFolder sources, string file)
    {
        this.sources = sources;
        songFile = file;
        number = int.Parse(Name(file)[FilePrefix.Length..]);

        XElement notes = XDocument.Load(sources.At(Scene)).Descendants("RhythmPart").Single();
        maxHitFrames = notes.Descendants("SuccessInfos").Elements().Max(i => (int)i.Attribute("ValidFrame")!);
        colorCount = ((string)notes.Attribute("RhythmIconOriginal")!).Split(';').Length;
    }

    public static string GetBundle(string file) => "RhythmBgm" + Name(file)[FilePrefix.Length..];

    /// <summary>Finds errors in all songs, and stages whose song is missing.</summary>
    public static IReadOnlyList<ContentError> FindErrors(SourceFolder sources)
    {
        string[] songs = sources.Files("songs", FilePrefix + "*.ogg");
        HashSet<string> bundles = AssetReferences.GetBundleNames(sources);
        IEnumerable<string> songsWithoutBundle = songs.Where(song => !bundles.Contains(GetBundle(song)));

        List<Row> stages = Table.Read(sources.At("tables/stages.tsv"));
        IEnumerable<Row> stagesWithoutSong = stages.Where(stage => !songs.Any(song => Name(song) == FilePrefix + stage["bgm_path"]));

        return
        [
            .. songs.SelectMany(song => new Song(sources, song).Validate()),
            .. songsWithoutBundle.Select(song => new ContentError(song, $"add the bundle {GetBundle(song)} to {AssetReferences.BundleLoader}")),
            .. stagesWithoutSong.Select(stage => stage.Error($"songs/{FilePrefix}{stage["bgm_path"]}.ogg not found")),
        ];
    }

    List<ContentError> Validate()
    {
        double sceneStart = ReadSceneStart(ReadChart($"action_data{number:00}"));
        Dictionary<string, double> hitTimes = CheckSequence(ReadChart($"fn_rhythm_game{number:00}_00_seq"), sceneStart);
        if (errors.Count == 0) CheckNotes(ReadChart($"fn_rhythm_game{number:00}_00_btn"), hitTimes, sceneStart);
        CheckFixedEffects(ReadChart($"fn_rhythm_game{number:00}_00_fix_eff"));
        CheckIntro(ReadChart($"fn_rhythm_game{number:00}_00_intro"));
        return errors;
    }

    /// <summary>Checks the action data. Returns the time in seconds at which the scene with the notes starts.</summary>
    double ReadSceneStart(ChartFile chart)
    {
        double? start = null;
        int previousFrame = 0;

        foreach (Line line in chart.GetLinesFrom(1))
        {
            int frame = line.GetInteger(0);
            line.Check(frame >= previousFrame, "the frame is lower than in the line above");

            bool isKnownAction = line[1] is "SETUP_SCENE" or "SETUP_INTRO";
            line.Check(isKnownAction && line[2] == "FINAL", $"unknown action {line[1]} {line[2]}");
            if (line[1] == "SETUP_SCENE")
            {
                line.Check(start == null, "duplicate SETUP_SCENE");
                start ??= frame / FramesPerSecond;
            }

            previousFrame = frame;
        }

        chart.Check(start != null, line: 1, "SETUP_SCENE is missing");
        return start ?? 0;
    }

    /// <summary>Checks the sequence. Returns the time in seconds at which each note must be hit.</summary>
    Dictionary<string, double> CheckSequence(ChartFile chart, double sceneStart)
    {
        var hitTimes = new Dictionary<string, double>();
        var motionEnds = new Dictionary<(int Idol, string Motion), int>();

        foreach ((int row, Line line) in ReadRows(chart, FirstIdolField + IdolCount * IdolFields).Index())
        {
            double hitTime = LeadInMeasures * measureTime + sceneStart + row * rowTime;
            IEnumerable<string> notes = Enumerable.Range(FirstNoteField, NoteFields).Select(field => line[field]).Where(note => note != "");

            foreach (string note in notes)
            {
                bool isNew = hitTimes.TryAdd(note, hitTime);
                line.Check(isNew && IsNote(note), $"the note {note} is a duplicate, or doesn't start with B");
            }

            CheckEffect(line, FirstEffectField);
            CheckEffect(line, FirstEffectField + EffectFields);
            CheckDance(line, FirstIdolField, row, motionEnds);
        }

        return hitTimes;
    }

    static bool IsNote(string name) => name.StartsWith('B');

    void CheckNotes(ChartFile chart, Dictionary<string, double> hitTimes, double sceneStart)
    {
        const int PositionCount = 16;
        double end = GetDuration(songFile), previousHitTime = 0;
        var seen = new HashSet<string>();

        foreach (Line line in chart.GetLinesFrom(0).Where(l => IsNote(l[0])))
        {
            string note = line[0], hitSound = line[8];
            line.Check(seen.Add(note), $"duplicate note {note}");
            bool isInSequence = hitTimes.TryGetValue(note, out double hitTime);
            if (!line.Check(isInSequence, $"the note {note} is missing in the sequence")) continue;

            int color = line.GetInteger(1), position = line.GetInteger(2), score = line.GetInteger(5);
            // Number of steps for which the note is visible, and for which it moves, before it must be hit.
            int stepsShown = line.GetInteger(3), stepsMoving = line.GetInteger(4);
            double stepTime = measureTime / (StepsPerBeat * beatsPerMeasure);

            line.Check(hitTime >= previousHitTime, $"the note {note} is hit before the one above");
            line.Check(hitTime + MinSecondsAfterLastNote < end, $"the note {note} is hit at {hitTime:0.00} s, but the song ends at {end:0.00} s");
            line.Check(color >= 0 && color < colorCount && position is >= 0 and < PositionCount, $"invalid color {color} or position {position}");
            line.Check(stepsShown >= stepsMoving, "the note moves before it is shown");
            line.Check(hitTime - stepsShown * stepTime >= sceneStart, "the note is shown before the scene starts");
            line.Check(stepsMoving * stepTime > maxHitFrames / FramesPerSecond, "the note can be hit before it moves");

            bool isKnownSound = hitSound is "SE_IN_RTM_001" or "SE_IN_RTM_002" or "SE_IN_RTM_003" or "SE_IN_RTM_004";
            line.Check(score == 0 || isKnownSound, $"unknown hit sound \"{hitSound}\"");
            previousHitTime = hitTime;
        }

        foreach (string note in hitTimes.Keys.Except(seen)) chart.Check(isValid: false, line: 1, $"the sequence contains the note {note}, but this file doesn't");
        chart.Check(seen.Count > 0, line: 1, "the file contains no notes");
    }

    void CheckFixedEffects(ChartFile chart)
    {
        foreach (Line line in chart.GetLinesFrom(1).Where(l => l[0] != "")) CheckEffect(line, 1);
    }

    void CheckIntro(ChartFile chart)
    {
        var motionEnds = new Dictionary<(int Idol, string Motion), int>();
        foreach ((int row, Line line) in ReadRows(chart, FirstIntroIdolField + IdolCount * IdolFields).Index())
            CheckDance(line, FirstIntroIdolField, row, motionEnds);
    }

    /// <summary>Reads the tempo from the header. Returns the rows after it.</summary>
    /// <param name="fieldCount">Number of fields that each row must have.</param>
    IEnumerable<Line> ReadRows(ChartFile chart, int fieldCount)
    {
        // The tempo, the number of rows in a measure, and the column names.
        const int HeaderLines = 3;
        int headerIndex = chart.GetLinesFrom(0).TakeWhile(l => !l[0].StartsWith('*')).Count();
        int firstRowIndex = headerIndex + HeaderLines;

        if (!chart.Check(chart.LineCount > firstRowIndex, line: 1, "the header is missing. It starts with *")) return [];
        if (!TrySetTempo(chart.GetLine(headerIndex), chart.GetLine(headerIndex + 1))) return [];
        return chart.GetLinesFrom(firstRowIndex).Where(l => l.Check(l.FieldCount == fieldCount, $"expected {fieldCount} fields, found {l.FieldCount}"));
    }

    /// <summary>
    /// Calculates how long a measure and a row last. Returns false if a number in the header is invalid.
    /// </summary>
    bool TrySetTempo(Line tempoLine, Line rowCountLine)
    {
        int tempo = tempoLine.GetInteger(1), rowsPerMeasure = rowCountLine.GetInteger(1);
        if (!tempoLine.Check(tempo > 0, "the tempo is missing")) return false;
        bool isValidRowCount = rowsPerMeasure > 0 && rowsPerMeasure % RowsPerBeat == 0;
        if (!rowCountLine.Check(isValidRowCount, $"the number of rows must be a multiple of {RowsPerBeat}, not {rowsPerMeasure}")) return false;

        beatsPerMeasure = rowsPerMeasure / RowsPerBeat;
        measureTime = 60.0 / tempo * beatsPerMeasure;
        rowTime = measureTime / rowsPerMeasure;
        return true;
    }

    void CheckEffect(Line line, int field)
    {
        if (line[field] == "") return;
        line.Check(File.Exists(sources.At($"{Effects}/{line[field]}.xml")), $"unknown effect {line[field]}");

        // Reading a field reports an error if it isn't a number.
        for (int i = 1; i < 4; i++) line.GetNumber(field + i);

        int scaleField = field + 4, layerField = field + 5;
        bool isValid = line.GetNumber(scaleField) > 0 && line.GetInteger(layerField) is >= 1 and <= 3;
        line.Check(isValid, $"the effect {line[field]} needs a scale above 0 and a layer from 1 to 3");
    }

    /// <summary>Checks the idols' motions that start in the given row, and stores when they end.</summary>
    /// <param name="firstField">The first field of the first idol.</param>
    /// <param name="motionEnds">The rows in which the idols' previous motions end.</param>
    static void CheckDance(Line line, int firstField, int row, Dictionary<(int Idol, string Motion), int> motionEnds)
    {
        // Offsets of an idol's fields from its first field.
        const int MoveX = 0, MoveY = 1, MoveLength = 2, Scale = 3, GrowthLength = 4, Turn = 5, TurnLength = 6, Depth = 7;

        for (int i = 0; i < IdolCount; i++)
        {
            int idolField = firstField + IdolFields * i;
            (string Name, bool IsUsed, int Length)[] motions =
            [
                ("move", IsSet(idolField + MoveX) || IsSet(idolField + MoveY), line.GetInteger(idolField + MoveLength)),
                ("growth", IsSet(idolField + Scale), line.GetInteger(idolField + GrowthLength)),
                ("turn", IsSet(idolField + Turn), line.GetInteger(idolField + TurnLength)),
            ];

            foreach ((string name, bool isUsed, int length) in motions)
            {
                line.Check(length > 0 || !isUsed, $"the {name} of idol {i} has no length");
                if (length == 0) continue;
                line.Check(row >= motionEnds.GetValueOrDefault((i, name)), $"the previous {name} of idol {i} hasn't ended yet");
                motionEnds[(i, name)] = row + length;
            }

            line.Check(line.GetInteger(idolField + Depth) is >= 0 and <= 3, $"the depth of idol {i} must be from 0 to 3");
        }

        bool IsSet(int field) => line.GetNumber(field) != 0;
    }

    ChartFile ReadChart(string name) => new(sources.At($"songs/{name}.csv"), errors);

    /// <summary>
    /// Returns the length of an OGG file in seconds. Its last page contains the total number of samples.
    /// </summary>
    static double GetDuration(string file)
    {
        const int SampleRateOffset = 12, SampleCountOffset = 6;
        ReadOnlySpan<byte> data = File.ReadAllBytes(file);
        int header = data.IndexOf("\u0001vorbis"u8), lastPage = data.LastIndexOf("OggS"u8);
        int sampleRate = BinaryPrimitives.ReadInt32LittleEndian(data[(header + SampleRateOffset)..]);
        long sampleCount = BinaryPrimitives.ReadInt64LittleEndian(data[(lastPage + SampleCountOffset)..]);
        return (double)sampleCount / sampleRate;
    }
}
