using System.Buffers.Binary;
using static Velmira.Packer.SourceFolder;

namespace Velmira.Packer;

/// <summary>A song of the rhythm game: its music, and a text file with the tempo, notes and dance moves.</summary>
sealed class Song
{
    /// <summary>A bar of four beats.</summary>
    /// <param name="Steps">A character for each sixteenth, such as 'r' for a note on the right.</param>
    /// <param name="Move">The words of the dance move. Empty if the idols stand still or finish a solo.</param>
    public sealed record Bar(Section Section, string Steps, string[] Move, int Line);

    public const int StepsPerBeat = 4, StepsPerBar = 16;

    /// <summary>Number of bars at the start without notes, so that players see the first one coming.</summary>
    public const int BarsBeforeNotes = 2;

    public const char Rest = '.', LastNote = 'X';

    const string Notes = "rlRLX", FilePrefix = "BGM_";

    readonly string musicFile, textFile;
    readonly List<ContentError> errors = [];

    public Song(string musicFile)
    {
        this.musicFile = musicFile;
        textFile = Path.ChangeExtension(musicFile, ".txt");

        ReadText();
        // After other errors, the last note may be at the wrong time.
        if (errors.Count == 0) CheckLastNote();
    }

    public int Number => int.Parse(Name(musicFile)[FilePrefix.Length..]);

    /// <summary>Beats per minute.</summary>
    public int Tempo { get; private set; }

    public List<Bar> Bars { get; } = [];

    public Dance Dance { get; } = new();

    /// <summary>The steps of all bars.</summary>
    public string Steps => string.Concat(Bars.Select(bar => bar.Steps));

    /// <summary>The step of the last note, or -1 if there are no notes.</summary>
    public int LastNoteStep => Steps.AsSpan().LastIndexOfAnyExcept(Rest);

    public static string GetBundle(string musicFile) => "RhythmBgm" + Name(musicFile)[FilePrefix.Length..];

    /// <summary>Finds errors in all songs, stages whose song is missing, and missing effects.</summary>
    public static IReadOnlyList<ContentError> FindErrors(SourceFolder sources)
    {
        string[] songs = sources.Files("songs", FilePrefix + "*.ogg");
        HashSet<string> bundles = AssetReferences.GetBundleNames(sources);
        IEnumerable<string> songsWithoutBundle = songs.Where(song => !bundles.Contains(GetBundle(song)));

        IEnumerable<Row> stages = Enumerable.Range(0, SeasonalContent.SeasonCount).SelectMany(season => Table.Read(sources.At("tables/stages.tsv"), season));
        IEnumerable<Row> stagesWithoutSong = stages.Where(stage => !songs.Any(song => Name(song) == FilePrefix + stage["bgm_path"]));

        return
        [
            .. songs.SelectMany(song => new Song(song).errors),
            .. songsWithoutBundle.Select(song => new ContentError(song, $"add the bundle {GetBundle(song)} to {AssetReferences.BundleLoader}")),
            .. stagesWithoutSong.DistinctBy(stage => stage.Line).Select(stage => stage.Error($"songs/{FilePrefix}{stage["bgm_path"]}.ogg not found")),
            .. Effect.FindMissing(sources),
        ];
    }

    void ReadText()
    {
        if (!Check(File.Exists(textFile), line: 1, "file not found")) return;

        Section section = Section.All[0];

        foreach ((int i, string text) in File.ReadLines(textFile).Index())
        {
            int line = i + 1;
            string[] words = text.Split([' ', '\t'], StringSplitOptions.RemoveEmptyEntries);
            string[] beats = [.. words.TakeWhile(IsBeat)], move = words[beats.Length..];

            if (line == 1) ReadTempo(words);
            else if (beats.Length > 0) AddBar(new(section, string.Concat(beats), move, line));
            else if (words.Length > 0) section = FindSection(text.Trim(), line);
        }
    }

    void ReadTempo(string[] words)
    {
        // In faster songs, players would see the first note too late.
        const int MaxTempo = 300;

        if (words is ["tempo", var number] && int.TryParse(number, out int tempo)) Tempo = tempo;
        Check(Tempo is > 0 and <= MaxTempo, line: 1, $"start with a tempo of up to {MaxTempo}, such as \"tempo 120\"");
    }

    /// <summary>Returns whether a word contains steps. Unknown notes get their own error later.</summary>
    static bool IsBeat(string word) => word.Contains(Rest) || word.All(Notes.Contains);

    Section FindSection(string name, int line)
    {
        Section? section = Array.Find(Section.All, s => s.Name == name);
        Check(section != null, line, $"unknown section \"{name}\". Use {string.Join(", ", Section.All.Select(s => s.Name))}");
        return section ?? Section.All[0];
    }

    void AddBar(Bar bar)
    {
        bool isSecondOfSolo = Bars.LastOrDefault()?.Move is ["solo", ..];
        int firstStep = Bars.Count * StepsPerBar;
        Bars.Add(bar);

        string name = $"bar {Bars.Count}", notes = bar.Steps.Replace($"{Rest}", ""), unknownNotes = string.Concat(notes.Except(Notes));
        Check(bar.Steps.Length == StepsPerBar, bar.Line, $"{name} has {bar.Steps.Length} steps instead of {StepsPerBar}");
        Check(unknownNotes == "", bar.Line, $"{name} has unknown notes: {unknownNotes}");
        Check(notes == "" || Bars.Count > BarsBeforeNotes, bar.Line, $"{name} is too early for notes. They can start in bar {BarsBeforeNotes + 1}");
        Check(Dance.TryAdd(bar, firstStep), bar.Line, $"{name} has an unknown move: {string.Join(' ', bar.Move)}");
        Check(!isSecondOfSolo || bar.Move is [], bar.Line, $"{name} can't have a move, because a solo lasts two bars");
    }

    void CheckLastNote()
    {
        // The notes start 0.05 s after the music, and the game needs 0.1 s to judge the last one.
        const double MinSecondsAfterLastNote = 0.15;

        if (!Check(LastNoteStep >= 0, line: 1, "the song has no notes")) return;

        double time = LastNoteStep * 60.0 / (StepsPerBeat * Tempo), end = GetDuration(musicFile);
        int line = Bars[LastNoteStep / StepsPerBar].Line;
        Check(time + MinSecondsAfterLastNote < end, line, $"the last note is at {time:0.00} s, but the music ends at {end:0.00} s");
    }

    /// <summary>Adds an error unless the condition is true. Returns the condition.</summary>
    bool Check(bool isValid, int line, string error)
    {
        if (!isValid) errors.Add(new ContentError(textFile, error, line));
        return isValid;
    }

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
