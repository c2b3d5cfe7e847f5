using System.Text.RegularExpressions;
using Velmira.Tests.Home;

namespace Velmira.Tests.Story;

/// <summary>Tests all stories in content/scenario.</summary>
public class StoryContentTests
{
    const string FullWidthSpace = "\u3000";

    static string[] ScriptFiles => [.. Directory.GetFiles(Path.Combine(BuiltContent.Folder, "Scenario"), "*.txt").Order()];

    /// <summary>The spoken text of each voice, by its name. It is in the third column of the table.</summary>
    static Dictionary<string, string> VoiceTexts => File.ReadLines(Path.Combine(BuiltContent.Root, "studio/voices/lines.tsv"))
        .Select(static row => row.Split('\t'))
        .ToDictionary(static columns => columns[0], static columns => columns[2]);

    [Fact]
    public void Stories_end_and_show_every_line()
    {
        using var game = new HomeGame();
        foreach (string file in ScriptFiles)
        {
            var script = NovelScript.Read(File.ReadAllText(file));
            var displayedTexts = ReadAllParts(game, Path.GetFileNameWithoutExtension(file), script);
            // A brace would be part of a variable that the game hasn't replaced.
            Assert.DoesNotContain(displayedTexts, static text => text.Contains('{'));

            // Lines with variables other than the player's name look different in the game, so don't compare them.
            var expectedTexts = GetTextLines(script).Select(GetDisplayedText).Where(static text => !text.Contains('{'));
            Assert.Empty(expectedTexts.Except(displayedTexts.Select(static text => text.Replace("\n", ""))));
        }
    }

    [Fact]
    public void Voices_in_stories_match_the_displayed_text()
    {
        var voiceTexts = VoiceTexts;
        foreach (string file in ScriptFiles)
        {
            var lines = NovelScript.Read(File.ReadAllText(file)).Lines;
            for (int i = 0; i < lines.Count; i++)
            {
                if (lines[i].Command != "voice")
                    continue;

                string voice = lines[i].Cell(0);
                string nextText = lines.Skip(i).First(static line => line.Command == NovelLine.Say).Text;
                Assert.StartsWith(voiceTexts[voice], RemoveSpaces(nextText.Replace("|", "")));
            }
        }
    }

    [Fact]
    public void Voices_in_video_ads_match_the_displayed_text()
    {
        var voiceTexts = VoiceTexts;
        foreach (string file in Directory.GetFiles(Path.Combine(BuiltContent.Folder, "Resources/Film")))
        {
            string ad = File.ReadAllText(file);
            // An ad plays a voice with Film.Say('NAME') and shows its text in an attribute.
            foreach (Match call in Regex.Matches(ad, @"Film\.Say\('(\w+)'\)"))
            {
                string voice = call.Groups[1].Value;
                Assert.Contains($"\"{voiceTexts[voice]}\"", RemoveSpaces(ad));
            }
        }
    }

    /// <summary>A long name can make a line too long. The game should then break the line at a pause.</summary>
    [Fact]
    public void Longest_player_name_does_not_break_words()
    {
        foreach (string file in ScriptFiles)
        {
            foreach (var line in GetTextLines(NovelScript.Read(File.ReadAllText(file))))
            {
                string textWithLongestName = NovelScript.WithLongestName(line.Text);
                string[] writtenLines = textWithLongestName.Split('|');
                foreach (string shownLine in NovelScript.Break(textWithLongestName))
                {
                    bool endsAsWritten = writtenLines.Any(writtenLine => writtenLine.EndsWith(shownLine));
                    bool endsWithPause = (FullWidthSpace + "、。！？").Contains(shownLine[^1]);
                    Assert.True(endsAsWritten || endsWithPause, $"{Path.GetFileName(file)}({line.Number}): {shownLine}");
                }
            }
        }
    }

    /// <param name="text">"|" starts a new line.</param>
    /// <param name="expectedLines">Lines of up to 18 characters, separated by slashes.</param>
    [Theory]
    [InlineData("みじかい。|二行め。", "みじかい。/二行め。")]
    [InlineData("はい、一二三四五六七八九十さんの分です。", "はい、/一二三四五六七八九十さんの分です。")]
    // A line must not start with "。".
    [InlineData("一二三四五六七八九十一二三四五六七八。", "一二三四五六七八九十一二三四五六七/八。")]
    [InlineData("一二三四五六七八九十一二三四五六七八九十", "一二三四五六七八九十一二三四五六七八/九十")]
    public void Long_lines_wrap_after_punctuation_if_possible(string text, string expectedLines) =>
        Assert.Equal(expectedLines, string.Join('/', NovelScript.Break(text)));

    /// <summary>Reads each part of a script once for every choice. Returns all displayed texts.</summary>
    static HashSet<string> ReadAllParts(HomeGame game, string name, NovelScript script)
    {
        HashSet<string> texts = [];
        foreach (string mark in GetStartMarks(script))
        {
            var part = script.Lines.Skip(script.Find(mark)).TakeWhile(static line => line.Command != "end");
            int choices = Math.Max(1, part.Count(static line => line.Command == "choice"));
            for (int choice = 0; choice < choices; choice++)
                texts.UnionWith(ReadStory(game, name + mark, choice));
        }

        return texts;
    }

    /// <summary>Returns the mark at which each part starts. The first part has none.</summary>
    static List<string> GetStartMarks(NovelScript script)
    {
        List<string> marks = [""];
        for (int i = 1; i < script.Lines.Count; i++)
        {
            // A mark after one of these commands is the start of a part that follows a stage.
            if (script.Lines[i].Command == NovelLine.Mark && script.Lines[i - 1].Command is "play" or "end")
                marks.Add(script.Lines[i].Cell(0));
        }

        return marks;
    }

    static List<string> ReadStory(HomeGame game, string label, int choice)
    {
        game.OpenStoryAt(label);
        var texts = game.ReadToEnd(choice);

        // Return to the menu, not to the stage that follows.
        ScenarioMain.GoPazzleStageId = "";
        game.WaitForScene("ScenarioSelect");
        return texts;
    }

    /// <summary>Returns all lines that show text, including the narration.</summary>
    static IEnumerable<NovelLine> GetTextLines(NovelScript script) => script.Lines.Where(static line => line.Command == NovelLine.Say);

    /// <summary>Removes the spaces between sentences. The table of voices doesn't contain them.</summary>
    static string RemoveSpaces(string text) => text.Replace(FullWidthSpace, "");

    static string GetDisplayedText(NovelLine line) => line.Text.Replace("|", "").Replace("{name}", HomeGame.User.Profile.name);
}
