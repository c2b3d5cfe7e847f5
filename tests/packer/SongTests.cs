using Velmira.Packer;

namespace Velmira.Tests;

public sealed class SongTests : IDisposable
{
    const string SongText = "songs/BGM_1.txt";

    readonly string folder = Directory.CreateTempSubdirectory("velmira-songs-").FullName;

    /// <summary>Copies the game's songs and the files that they are checked against.</summary>
    public SongTests()
    {
        string content = Path.Combine(BuiltContent.Root, "content");
        foreach (string path in new[] { "songs", "Resources/Rhythm/2D", AssetReferences.BundleLoader, "tables/stages.tsv" })
        {
            string source = Path.Combine(content, path);
            foreach (string file in File.Exists(source) ? [source] : Directory.GetFiles(source))
            {
                string copy = Path.Combine(folder, Path.GetRelativePath(content, file));
                Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
                File.Copy(file, copy);
            }
        }
    }

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Theory]
    [InlineData(SongText, "tempo 120", "120", "BGM_1.txt(1): error CONTENT: start with a tempo of up to 300, such as \"tempo 120\"")]
    [InlineData(SongText, "tempo 120", "tempo 100", "but the music ends at 75.00 s")] // At a slower tempo, the last notes come too late.
    [InlineData(SongText, "verse", "vers", "BGM_1.txt(9): error CONTENT: unknown section \"vers\"")]
    [InlineData(SongText, "r... ....", "r... ...", "BGM_1.txt(6): error CONTENT: bar 3 has 15 steps instead of 16")]
    [InlineData(SongText, "r...", "m...", "bar 3 has unknown notes: m")]
    [InlineData(SongText, "....", "r...", "bar 1 is too early for notes. They can start in bar 3")]
    [InlineData(SongText, "solo left", "solo", "bar 7 has an unknown move: solo")]
    [InlineData(SongText, "r... .... l... l...", "r... .... l... l... sway", "bar 6 can't have a move, because a solo lasts two bars")]
    [InlineData(AssetReferences.BundleLoader, "RhythmBgm3", "RhythmBgm4", "BGM_3.ogg(1): error CONTENT: add the bundle RhythmBgm3 to")]
    public void An_error_in_a_song_is_reported(string file, string original, string invalid, string error)
    {
        string path = Path.Combine(folder, file), text = File.ReadAllText(path);
        int start = text.IndexOf(original, StringComparison.Ordinal);
        File.WriteAllText(path, text[..start] + invalid + text[(start + original.Length)..]);

        Assert.Contains(error, FindSongErrors());
    }

    [Fact]
    public void The_songs_of_the_game_have_no_errors() => NoErrors.In([FindSongErrors()]);

    [Fact]
    public void A_stage_without_its_song_is_reported()
    {
        File.Delete(Path.Combine(folder, "songs/BGM_2.ogg"));

        Assert.Matches(@"stages\.tsv\(\d+\): error CONTENT: songs/BGM_2\.ogg not found", FindSongErrors());
    }

    [Fact]
    public void A_song_without_its_notes_is_reported()
    {
        File.Delete(Path.Combine(folder, SongText));

        Assert.Contains("BGM_1.txt(1): error CONTENT: file not found", FindSongErrors());
    }

    [Fact]
    public void A_missing_effect_is_reported()
    {
        File.Delete(Path.Combine(folder, "Resources/Rhythm/2D/pve_002_1.xml"));

        Assert.Contains("pve_002_1.xml(1): error CONTENT: songs use this effect, but it doesn't exist", FindSongErrors());
    }

    [Fact]
    public void The_charts_contain_each_note_with_its_step()
    {
        CreateFile(SongText, """
            tempo 120

            verse
            .... .... .... ....
            .... .... .... ....
            ..r. L... .... ....
            """u8);

        Dictionary<string, string[]> charts = new SongCharts(new(Path.Combine(folder, SongText))).Create().ToDictionary(c => c.Name, c => c.Lines);

        string[] notes = charts["fn_rhythm_game01_00_btn"], sequence = charts["fn_rhythm_game01_00_seq"];
        Assert.Equal(["B001,0,2,40,40,10,0,,SE_IN_RTM_002", "B002,1,13,40,40,20,1,,SE_IN_RTM_004"], notes[1..]);
        // After three header lines, the sequence has a row for each step from bar 3 on.
        Assert.StartsWith("3,,B001,", sequence[3 + 2]);
        Assert.StartsWith("3,,B002,", sequence[3 + 4]);
    }

    [Fact]
    public void A_puzzle_table_without_a_final_line_break_is_reported()
    {
        CreateFile("Resources/Csv/BlockPattern.csv", "1,2\n3,4"u8);

        ContentError error = Assert.Single(Content.FindErrors(new SourceFolder(folder)));
        Assert.Contains("BlockPattern.csv(2): error CONTENT: add a line break at the end of the file", error.Message);
    }

    [Fact]
    public void A_story_in_the_wrong_encoding_is_reported_unless_it_is_a_hidden_file()
    {
        byte[] shiftJisText = [0x82, 0xA0];
        CreateFile("scenario/ep09_01.txt", shiftJisText);
        CreateFile("scenario/._ep09_01.txt", shiftJisText);

        ContentError error = Assert.Single(Content.FindErrors(new SourceFolder(folder)));
        Assert.Contains("/ep09_01.txt(1): error CONTENT: save this file as UTF-8", error.Message.Replace('\\', '/'));
    }

    /// <summary>Returns one error on each line.</summary>
    string FindSongErrors() => string.Join('\n', Song.FindErrors(new SourceFolder(folder)).Select(static error => error.Message));

    void CreateFile(string name, ReadOnlySpan<byte> bytes)
    {
        string path = Path.Combine(folder, name);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllBytes(path, bytes);
    }
}
