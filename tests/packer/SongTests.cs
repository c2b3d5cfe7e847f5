using Velmira.Packer;

namespace Velmira.Tests;

public sealed class SongTests : IDisposable
{
    // Files of song 1. The sequence contains the time of each note.
    const string Notes = "songs/fn_rhythm_game01_00_btn.csv", Sequence = "songs/fn_rhythm_game01_00_seq.csv", Actions = "songs/action_data01.csv";

    readonly string folder = Directory.CreateTempSubdirectory("velmira-songs-").FullName;

    /// <summary>Copies the game's songs and the files that they are checked against.</summary>
    public SongTests()
    {
        string content = Path.Combine(BuiltContent.Root, "content");
        foreach (string path in new[] { "songs", "Resources/Rhythm/2D", "Scenes/RhythmAction.xml", AssetReferences.BundleLoader, "tables/stages.tsv" })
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
    // The note is shown 40 steps before it must be hit. "move" is the number of steps for which it moves.
    [InlineData("move", "48", "the note moves before it is shown")]
    [InlineData("move", "4", "the note can be hit before it moves")]
    [InlineData("color", "9", "invalid color 9")]
    [InlineData("tag", "B001", "duplicate note B001")]
    [InlineData("tag", "B999", "the note B999 is missing in the sequence")]
    [InlineData("hit_sound", "SE_OK", "unknown hit sound \"SE_OK\"")]
    public void An_error_in_a_note_is_reported_with_its_line(string column, string invalidCell, string error)
    {
        string file = Path.Combine(folder, Notes);
        string[] lines = File.ReadAllLines(file), columns = lines[0].Split(','), secondNote = lines[2].Split(',');
        secondNote[Array.IndexOf(columns, column)] = invalidCell;
        lines[2] = string.Join(',', secondNote);
        File.WriteAllLines(file, lines);

        Assert.Contains($"btn.csv(3): error CONTENT: {error}", FindSongErrors());
    }

    [Theory]
    [InlineData(Sequence, "*tempo,120", "*tempo,100", "but the song ends at 75.00 s")] // At a slower tempo, the last notes come too late.
    [InlineData(Sequence, "rows,16", "rows,15", "seq.csv(2): error CONTENT: the number of rows must be a multiple of 4, not 15")]
    [InlineData(Sequence, ",B002,", ",B001,", "the note B001 is a duplicate")]
    [InlineData(Sequence, "\n3,,,,", "\n3,,", "seq.csv(5): error CONTENT: expected 44 fields, found 42")]
    [InlineData(Actions, "SETUP_SCENE,FINAL", "SETUP_SCENE,DANCE", "data01.csv(3): error CONTENT: unknown action SETUP_SCENE DANCE")]
    [InlineData(Actions, "0,SETUP_INTRO", "60,SETUP_INTRO", "data01.csv(3): error CONTENT: the frame is lower than in the line above")]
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
        File.Delete(Path.Combine(folder, Notes));

        Assert.Contains("btn.csv(1): error CONTENT: file not found", FindSongErrors());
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
