namespace Velmira;

/// <summary>Opens charts: files that define what happens in a song and when.</summary>
static class RhythmChart
{
    public const string Notes = "btn";

    /// <summary>Contains notes, effects and keyframes for the idols. Each row is one step of the music.</summary>
    public const string Sequence = "seq";

    public const string FixedEffects = "fix_eff";
    public const string Intro = "intro";

    public const int LabelFieldCount = 2;
    public const int NoteFieldCount = 6;

    static readonly string[] Prefixes = ["rhythm_game", "rw_rhythm_game", "fn_rhythm_game"];

    public static string Name(RhythmPart.SceneT scene, int music_no, string suffix) =>
        $"{Prefixes[(int)scene]}{music_no:00}_00_{suffix}";

    /// <summary>Opens a chart. Logs a message and returns null if it doesn't exist.</summary>
    public static CsvReader? Open(int music_no, string name)
    {
        var reader = new CsvReader();
        if (reader.Open(CommonResourceLoad.LoadTextRhythmScore(music_no, name)))
            return reader;
        kx_u.PRINT($"{name}.txt nothing!");
        return null;
    }

    /// <summary>
    /// Reads the tempo and the number of rows per measure. Afterwards, <see cref="CsvReader.NextLine"/> moves to the
    /// first row.
    /// </summary>
    public static (int Bpm, int Beat) ReadHeader(CsvReader reader)
    {
        // Each header line contains a label and a number. The label of the first one starts with "*".
        while (!reader.IsEOF() && !reader.GetItemString().StartsWith('*'))
            reader.NextLine();

        int bpm = reader.GetItemInt();
        reader.NextLine();

        SkipFields(reader, 1);
        int beat = reader.GetItemInt();
        reader.NextLine();
        return (bpm, beat);
    }

    public static void SkipFields(CsvReader reader, int count)
    {
        for (int i = 0; i < count; i++)
            reader.NextItem();
    }
}
