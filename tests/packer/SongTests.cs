using Velmira.Packer;

namespace Velmira.Tests;

public sealed class SongTests : IDisposable
{
    const string Notes = "songs/fn_rhythm_game01_00_btn.csv", Rows = "songs/fn_rhythm_game01_00_seq.csv", Actions = "songs/action_data01.csv",
        Loader = "Resources/Bundle/BundleLoader.xml";

    readonly string folder = Directory.CreateTempSubdirectory("velmira-songs-").FullName;

    public SongTests()
    {
        foreach (string part in new[] { "songs", "Resources/Rhythm/2D", "Scenes/RhythmAction.xml", Loader, "tables/stages.tsv" })
        {
            string source = Path.Combine(BuiltContent.Root, "content", part);
            foreach (string file in File.Exists(source) ? [source] : Directory.GetFiles(source))
            {
                string copy = Path.Combine(folder, Path.GetRelativePath(Path.Combine(BuiltContent.Root, "content"), file));
                Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
                File.Copy(file, copy);
            }
        }
    }

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Theory]
    [InlineData(Notes, "B002,1,12,40,40", "B002,1,12,40,48", "btn.csv(3): error CONTENT: is shown only after it has set out")]
    [InlineData(Notes, "B002,1,12,40,40", "B002,1,12,40,4", "btn.csv(3): error CONTENT: can be tapped before it sets out")]
    [InlineData(Notes, "B002,1,", "B002,9,", "btn.csv(3): error CONTENT: there is no colour 9")]
    [InlineData(Notes, "B002,", "B001,", "btn.csv(3): error CONTENT: B001 is there twice")]
    [InlineData(Notes, "B002,", "B999,", "btn.csv(3): error CONTENT: no row of the sequence names B999")]
    [InlineData(Notes, "SE_IN_RTM_001", "SE_OK", "btn.csv(2): error CONTENT: there is no hit sound \"SE_OK\"")]
    [InlineData(Rows, "*tempo,120", "*tempo,100", "but the song ends at 75.00 s")]
    [InlineData(Rows, "rows,16", "rows,15", "seq.csv(2): error CONTENT: 15 rows are no multiple of 4")]
    [InlineData(Rows, ",B002,", ",B001,", "B001 is named twice")]
    [InlineData(Rows, "\n3,,,,", "\n3,,", "seq.csv(5): error CONTENT: has 42 fields, not 44")]
    [InlineData(Actions, "SETUP_SCENE,FINAL", "SETUP_SCENE,DANCE", "data01.csv(3): error CONTENT: SETUP_SCENE DANCE is nothing that is played")]
    [InlineData(Actions, "0,SETUP_INTRO", "60,SETUP_INTRO", "data01.csv(3): error CONTENT: comes before the line above")]
    [InlineData(Loader, "RhythmBgm3", "RhythmBgm4", "BGM_3.ogg(1): error CONTENT: the game does not download RhythmBgm3")]
    public void An_error_in_a_song_is_reported_with_its_file_and_line(string file, string original, string modified, string error)
    {
        string path = Path.Combine(folder, file), text = File.ReadAllText(path);
        int at = text.IndexOf(original, StringComparison.Ordinal);
        File.WriteAllText(path, text[..at] + modified + text[(at + original.Length)..]);
        Assert.Contains(Song.FindErrors(new SourceFolder(folder)), f => f.Message.Contains(error));
    }

    [Fact]
    public void A_stage_without_a_song_or_chart_is_reported()
    {
        Assert.Empty(Song.FindErrors(new SourceFolder(folder)));
        File.Delete(Path.Combine(folder, "songs/BGM_2.ogg"));
        File.Delete(Path.Combine(folder, Notes));
        var errors = Song.FindErrors(new SourceFolder(folder));
        Assert.Contains(errors, static f => f.Message.Contains("stages.tsv(") && f.Message.EndsWith("there is no song 2"));
        Assert.Contains(errors, static f => f.Message.EndsWith("btn.csv(1): error CONTENT: is missing"));
    }

    [Fact]
    public void A_puzzle_table_without_a_final_line_break_is_reported()
    {
        string csv = Directory.CreateDirectory(Path.Combine(folder, "Resources/Csv")).FullName;
        File.WriteAllText(Path.Combine(csv, "BlockPattern.csv"), "1,2\n3,4");
        Assert.Contains("BlockPattern.csv(2): error CONTENT: the last line needs a line break", Assert.Single(Content.FindErrors(new SourceFolder(folder))).Message);
    }

    [Fact]
    public void A_story_in_the_wrong_encoding_is_reported()
    {
        string story = Directory.CreateDirectory(Path.Combine(folder, "scenario")).FullName;
        foreach (string file in (string[])["ep09_01.txt", "._ep09_01.txt"])
            File.WriteAllBytes(Path.Combine(story, file), [.. "- "u8, 0x82, 0xA0]);
        Assert.Contains("ep09_01.txt(1): error CONTENT: is not saved as Unicode", Assert.Single(Content.FindErrors(new SourceFolder(folder))).Message);
    }
}
