using Velmira.Packer;

namespace Velmira.Tests;

public sealed class SongTests : IDisposable
{
    const string NotesFile = "songs/fn_rhythm_game01_00_btn.csv", Rows = "songs/fn_rhythm_game01_00_seq.csv", Actions = "songs/action_data01.csv",
        Loader = "Resources/Bundle/BundleLoader.xml";

    readonly string folder = Directory.CreateTempSubdirectory("velmira-songs-").FullName;

    public SongTests()
    {
        string content = Path.Combine(BuiltContent.Root, "content");
        foreach (string path in new[] { "songs", "Resources/Rhythm/2D", "Scenes/RhythmAction.xml", Loader, "tables/stages.tsv" })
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
    [InlineData(NotesFile, "B002,1,12,40,40", "B002,1,12,40,48", "btn.csv(3): error CONTENT: the note moves before it is shown")]
    [InlineData(NotesFile, "B002,1,12,40,40", "B002,1,12,40,4", "btn.csv(3): error CONTENT: the note can be hit before it moves")]
    [InlineData(NotesFile, "B002,1,", "B002,9,", "btn.csv(3): error CONTENT: invalid color 9")]
    [InlineData(NotesFile, "B002,", "B001,", "btn.csv(3): error CONTENT: duplicate note B001")]
    [InlineData(NotesFile, "B002,", "B999,", "btn.csv(3): error CONTENT: the note B999 is missing in the sequence")]
    [InlineData(NotesFile, "SE_IN_RTM_001", "SE_OK", "btn.csv(2): error CONTENT: unknown hit sound \"SE_OK\"")]
    [InlineData(Rows, "*tempo,120", "*tempo,100", "but the song ends at 75.00 s")]
    [InlineData(Rows, "rows,16", "rows,15", "seq.csv(2): error CONTENT: the number of rows must be a multiple of 4, not 15")]
    [InlineData(Rows, ",B002,", ",B001,", "the note B001 is a duplicate")]
    [InlineData(Rows, "\n3,,,,", "\n3,,", "seq.csv(5): error CONTENT: expected 44 fields, found 42")]
    [InlineData(Actions, "SETUP_SCENE,FINAL", "SETUP_SCENE,DANCE", "data01.csv(3): error CONTENT: unknown action SETUP_SCENE DANCE")]
    [InlineData(Actions, "0,SETUP_INTRO", "60,SETUP_INTRO", "data01.csv(3): error CONTENT: the frame is lower than in the line above")]
    [InlineData(Loader, "RhythmBgm3", "RhythmBgm4", "BGM_3.ogg(1): error CONTENT: add the bundle RhythmBgm3 to")]
    public void An_error_in_a_song_is_reported_with_its_file_and_line(string file, string original, string modified, string error)
    {
        string path = Path.Combine(folder, file), text = File.ReadAllText(path);
        int start = text.IndexOf(original, StringComparison.Ordinal);
        File.WriteAllText(path, text[..start] + modified + text[(start + original.Length)..]);
        Assert.Contains(Song.FindErrors(new SourceFolder(folder)), f => f.Message.Contains(error));
    }

    [Fact]
    public void A_stage_without_a_song_or_chart_is_reported()
    {
        Assert.Empty(Song.FindErrors(new SourceFolder(folder)));
        File.Delete(Path.Combine(folder, "songs/BGM_2.ogg"));
        File.Delete(Path.Combine(folder, NotesFile));
        var errors = Song.FindErrors(new SourceFolder(folder));
        Assert.Contains(errors, static f => f.Message.Contains("stages.tsv(") && f.Message.EndsWith("songs/BGM_2.ogg not found"));
        Assert.Contains(errors, static f => f.Message.EndsWith("btn.csv(1): error CONTENT: file not found"));
    }

    [Fact]
    public void A_puzzle_table_without_a_final_line_break_is_reported()
    {
        string csv = Directory.CreateDirectory(Path.Combine(folder, "Resources/Csv")).FullName;
        File.WriteAllText(Path.Combine(csv, "BlockPattern.csv"), "1,2\n3,4");
        Assert.Contains("BlockPattern.csv(2): error CONTENT: add a line break at the end of the file", Assert.Single(Content.FindErrors(new SourceFolder(folder))).Message);
    }

    [Fact]
    public void A_story_in_the_wrong_encoding_is_reported()
    {
        string story = Directory.CreateDirectory(Path.Combine(folder, "scenario")).FullName;
        foreach (string file in (string[])["ep09_01.txt", "._ep09_01.txt"])
            File.WriteAllBytes(Path.Combine(story, file), [.. "- "u8, 0x82, 0xA0]);
        Assert.Contains("ep09_01.txt(1): error CONTENT: save this file as UTF-8", Assert.Single(Content.FindErrors(new SourceFolder(folder))).Message);
    }
}
