using System.Text.RegularExpressions;
using Velmira.Tests.Home;

namespace Velmira.Tests.Story;

/// <summary>Every story of the content, read to its end.</summary>
public class StoryContentTests
{
    [Fact]
    public void Stories_end_and_show_every_line()
    {
        using var game = new HomeGame();
        foreach (string file in Directory.GetFiles(Path.Combine(BuiltContent.Folder, "Scenario"), "*.txt").Order())
        {
            var script = NovelScript.Read(File.ReadAllText(file));
            // What begins after an end is what follows a stage.
            string[] marks = ["", .. script.Lines.Where((line, i) => line.Command == NovelLine.Mark && script.Lines[i - 1].Command == "end").Select(line => line.Cell(0))];
            HashSet<string> read = [];
            foreach (string mark in marks)
            {
                int choices = script.Lines.Skip(script.Find(mark)).TakeWhile(static line => line.Command != "end").Count(static line => line.Command == "choice");
                for (int choice = 0; choice < Math.Max(choices, 1); choice++)
                    read.UnionWith(ReadStory(game, Path.GetFileNameWithoutExtension(file) + mark, choice));
            }
            Assert.DoesNotContain(read, static text => text.Contains('{'));
            var texts = script.Lines.Where(static line => line.Command == NovelLine.Say).Select(GetDisplayedText).Where(static text => !text.Contains('{'));
            Assert.Empty(texts.Except(read.Select(static text => text.Replace("\n", ""))));
        }
        Assert.Contains("RAIN", game.Host.PlayedClips);
    }

    [Fact]
    public void Voice_lines_match_the_displayed_text()
    {
        var words = File.ReadLines(Path.Combine(BuiltContent.Root, "content/sounds/voices.tsv")).Select(static row => row.Split('\t'))
            .ToDictionary(static row => row[0], static row => row[2]);
        foreach (string file in Directory.GetFiles(Path.Combine(BuiltContent.Folder, "Scenario"), "*.txt"))
        {
            var lines = NovelScript.Read(File.ReadAllText(file)).Lines;
            foreach (var (i, voice) in lines.Index().Where(static line => line.Item.Command == "voice"))
                Assert.StartsWith(words[voice.Cell(0)], lines.Skip(i).First(static line => line.Command == NovelLine.Say).Text.Replace("|", "").Replace("　", ""));
        }
        foreach (string film in Directory.GetFiles(Path.Combine(BuiltContent.Folder, "Resources/Film")).Select(File.ReadAllText))
            Assert.All(Regex.Matches(film, @"Film\.Say\('(\w+)'\)"), voice => Assert.Contains($"\"{words[voice.Groups[1].Value]}\"", film.Replace("　", "")));
    }

    [Fact]
    public void Longest_player_name_does_not_break_words()
    {
        foreach (string file in Directory.GetFiles(Path.Combine(BuiltContent.Folder, "Scenario"), "*.txt"))
        {
            foreach (var line in NovelScript.Read(File.ReadAllText(file)).Lines.Where(static line => line.Command == NovelLine.Say))
            {
                string text = NovelScript.WithName(line.Text);
                string[] written = text.Split('|');
                Assert.All(NovelScript.Break(text), shown => Assert.True(written.Any(whole => whole.EndsWith(shown)) || "　、。！？".Contains(shown[^1]),
                    $"{Path.GetFileName(file)}({line.Number}): {shown}"));
            }
        }
    }

    [Theory]
    [InlineData("みじかい。|二行め。", "みじかい。/二行め。")]
    [InlineData("はい、一二三四五六七八九十さんの分です。", "はい、/一二三四五六七八九十さんの分です。")]
    [InlineData("一二三四五六七八九十一二三四五六七八。", "一二三四五六七八九十一二三四五六七/八。")]
    [InlineData("一二三四五六七八九十一二三四五六七八九十", "一二三四五六七八九十一二三四五六七八/九十")]
    public void Long_lines_wrap_after_punctuation_if_possible(string text, string lines) => Assert.Equal(lines, string.Join('/', NovelScript.Break(text)));

    static List<string> ReadStory(HomeGame game, string label, int choice)
    {
        (ScenarioNovelMain.FromPazzle, ScenarioNovelMain.FromPazzleScenario) = (true, label);
        NullScene.MoveNextRootScene("ScenarioNovel");
        var read = game.ReadToEnd(choice);
        ScenarioMain.GoPazzleStageId = "";
        game.See("ScenarioSelect");
        return read;
    }

    static string GetDisplayedText(NovelLine line) => line.Text.Replace("|", "").Replace("{name}", HomeGame.User.Profile.name);
}
