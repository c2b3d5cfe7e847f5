using System.Buffers.Binary;
using System.Xml.Linq;
using static Velmira.Packer.Chart;
using static Velmira.Packer.SourceFolder;

namespace Velmira.Packer;

/// <summary>
/// A song of the rhythm part and its charts. The game plays them as they are, so whatever would hang or spoil the part must
/// be found here.
/// </summary>
public sealed class Song
{
    const string Scene = "Scenes/RhythmAction.xml", Effects = "Resources/Rhythm/2D", Prefix = "BGM_";

    /// <summary>Fields of a sequence row: two labels, the notes, two effects, three idols.</summary>
    const int FirstNote = 2, Notes = 6, FirstEffect = 8, EffectFields = 6, FirstIdol = 20, IdolFields = 8, Idols = 3;

    /// <summary>The last hit must have been judged when the song ends.</summary>
    const double TimeToMiss = 0.1;

    readonly List<ContentError> faults = [];
    readonly SourceFolder sources;
    readonly string file;
    readonly int number;
    readonly int widestWindow, colours;
    double measure, row;

    Song(SourceFolder sources, string file)
    {
        (this.sources, this.file) = (sources, file);
        number = int.Parse(Name(file)[Prefix.Length..]);
        XElement notes = XDocument.Load(sources.At(Scene)).Descendants("RhythmPart").Single();
        widestWindow = notes.Descendants("SuccessInfos").Elements().Max(i => (int)i.Attribute("ValidFrame")!);
        colours = ((string)notes.Attribute("RhythmIconOriginal")!).Split(';').Length;
    }

    /// <summary>The bundle in which a song comes.</summary>
    public static string Bundle(string file) => "RhythmBgm" + Name(file)[Prefix.Length..];

    /// <summary>What is wrong with any song, and stages that have none.</summary>
    public static IReadOnlyList<ContentError> Faults(SourceFolder sources)
    {
        string[] songs = sources.Files("songs", Prefix + "*.ogg");
        HashSet<string> bundles = Uses.BundleList(sources);
        return
        [
            .. songs.SelectMany(s => new Song(sources, s).Check()),
            .. songs.Where(s => !bundles.Contains(Bundle(s))).Select(s => new ContentError(s, $"the game does not download {Bundle(s)}, see {Uses.BundleLoader}")),
            .. Table.Read(sources.At("tables/stages.tsv")).Where(stage => !songs.Any(song => Name(song) == Prefix + stage["bgm_path"]))
                .Select(stage => stage.Fault($"there is no song {stage["bgm_path"]}")),
        ];
    }

    List<ContentError> Check()
    {
        double start = Actions(Read($"action_data{number:00}"));
        Dictionary<string, double> hits = Sequence(Read($"fn_rhythm_game{number:00}_00_seq"), start);
        if (faults.Count == 0) Taps(Read($"fn_rhythm_game{number:00}_00_btn"), hits, start);
        FixedEffects(Read($"fn_rhythm_game{number:00}_00_fix_eff"));
        Intro(Read($"fn_rhythm_game{number:00}_00_intro"));
        return faults;
    }

    /// <summary>Gives the second at which the notes' scene starts.</summary>
    double Actions(Chart chart)
    {
        double? start = null;
        int last = 0;
        foreach (Line line in chart.From(1))
        {
            int frame = line.Whole(0);
            line.Demand(frame >= last, "comes before the line above");
            line.Demand(line[1] is "SETUP_SCENE" or "SETUP_INTRO" && line[2] == "FINAL", $"{line[1]} {line[2]} is nothing that is played");
            if (line[1] == "SETUP_SCENE")
            {
                line.Demand(start == null, "starts the scene again");
                start ??= frame / 60.0;
            }
            last = frame;
        }
        chart.Demand(start != null, 1, "starts no scene");
        return start ?? 0;
    }

    /// <summary>Gives the second at which each note is hit.</summary>
    Dictionary<string, double> Sequence(Chart chart, double start)
    {
        var hits = new Dictionary<string, double>();
        var busy = new int[Idols * 3];
        int number = 0;
        foreach (Line line in Rows(chart, FirstIdol + Idols * IdolFields))
        {
            foreach (string tag in Enumerable.Range(FirstNote, Notes).Select(i => line[i]).Where(t => t != ""))
                line.Demand(tag.StartsWith('B') && hits.TryAdd(tag, 2 * measure + start + number * row), $"{tag} is named twice, or does not begin with B");
            Effect(line, FirstEffect);
            Effect(line, FirstEffect + EffectFields);
            Dance(line, FirstIdol, number++, busy);
        }
        return hits;
    }

    void Taps(Chart chart, Dictionary<string, double> hits, double start)
    {
        double end = Seconds(file), last = 0;
        var seen = new HashSet<string>();
        foreach (Line line in chart.From(0).Where(l => l[0].StartsWith('B')))
        {
            line.Demand(seen.Add(line[0]), $"{line[0]} is there twice");
            if (!line.Demand(hits.TryGetValue(line[0], out double hit), $"no row of the sequence names {line[0]}")) continue;
            int colour = line.Whole(1), place = line.Whole(2), show = line.Whole(3), move = line.Whole(4), score = line.Whole(5);
            double step = measure / 16 / Math.Round(measure / row / 4);
            line.Demand(hit >= last, $"{line[0]} is hit before the note above");
            line.Demand(hit + TimeToMiss < end, $"{line[0]} is hit at {hit:0.00} s, but the song ends at {end:0.00} s");
            line.Demand(colour >= 0 && colour < colours && place is >= 0 and < 16, $"there is no colour {colour} or no place {place}");
            line.Demand(show >= move, "is shown only after it has set out");
            line.Demand(hit - show * step >= start, "is to be shown before its scene starts");
            line.Demand(move * step > widestWindow / 60.0, "can be tapped before it sets out");
            line.Demand(score == 0 || line[8] is "SE_IN_RTM_001" or "SE_IN_RTM_002" or "SE_IN_RTM_003" or "SE_IN_RTM_004", $"there is no hit sound \"{line[8]}\"");
            last = hit;
        }
        foreach (string tag in hits.Keys.Except(seen)) chart.Demand(false, 1, $"the sequence names {tag}, which is not here");
        chart.Demand(seen.Count > 0, 1, "has no notes");
    }

    void FixedEffects(Chart chart)
    {
        foreach (Line line in chart.From(1).Where(l => l[0] != "")) Effect(line, 1);
    }

    void Intro(Chart chart)
    {
        var busy = new int[Idols * 3];
        int number = 0;
        foreach (Line line in Rows(chart, FirstNote + Idols * IdolFields)) Dance(line, FirstNote, number++, busy);
    }

    /// <summary>Reads the head, then gives the lines below it.</summary>
    IEnumerable<Line> Rows(Chart chart, int fields)
    {
        int head = chart.From(0).TakeWhile(l => !l[0].StartsWith('*')).Count();
        if (!chart.Demand(chart.Length > head + 3, 1, "has no head that begins with *")) return [];
        int tempo = chart.At(head).Whole(1), rows = chart.At(head + 1).Whole(1);
        if (!chart.Demand(tempo > 0, head + 1, "has no tempo") || !chart.Demand(rows > 0 && rows % 4 == 0, head + 2, $"{rows} rows are no multiple of 4")) return [];
        measure = 60.0 / tempo * (rows / 4);
        row = measure / rows;
        return chart.From(head + 3).Where(l => l.Demand(l.Length == fields, $"has {l.Length} fields, not {fields}"));
    }

    void Effect(Line line, int at)
    {
        if (line[at] == "") return;
        line.Demand(File.Exists(sources.At($"{Effects}/{line[at]}.xml")), $"there is no effect {line[at]}");
        for (int i = 1; i < 4; i++) line.Number(at + i);
        line.Demand(line.Number(at + 4) > 0 && line.Whole(at + 5) is >= 1 and <= 3, $"{line[at]} needs a scale, and a layer from 1 to 3");
    }

    /// <param name="busy">The row up to which each idol is still in her last move, growth and turn.</param>
    static void Dance(Line line, int at, int number, int[] busy)
    {
        for (int i = 0; i < Idols; i++, at += IdolFields)
        {
            (string What, bool Told, int Rows)[] motions =
            [
                ("move", line.Number(at) != 0 || line.Number(at + 1) != 0, line.Whole(at + 2)),
                ("growth", line.Number(at + 3) != 0, line.Whole(at + 4)),
                ("turn", line.Number(at + 5) != 0, line.Whole(at + 6)),
            ];
            for (int m = 0; m < motions.Length; m++)
            {
                (string what, bool told, int rows) = motions[m];
                line.Demand(rows > 0 || !told, $"a {what} of idol {i} has no length");
                if (rows == 0) continue;
                line.Demand(number >= busy[3 * i + m], $"idol {i} is still in her last {what}");
                busy[3 * i + m] = number + rows;
            }
            line.Demand(line.Whole(at + 7) is >= 0 and <= 3, $"idol {i} has no depth from 1 to 3");
        }
    }

    Chart Read(string name) => new(sources.At($"songs/{name}.csv"), faults);

    /// <summary>The last page of an OGG file tells how many samples there are.</summary>
    static double Seconds(string file)
    {
        ReadOnlySpan<byte> data = File.ReadAllBytes(file);
        int head = data.IndexOf("\u0001vorbis"u8), last = data.LastIndexOf("OggS"u8);
        return (double)BinaryPrimitives.ReadInt64LittleEndian(data[(last + 6)..]) / BinaryPrimitives.ReadInt32LittleEndian(data[(head + 12)..]);
    }
}
