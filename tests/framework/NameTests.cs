using System.Text.RegularExpressions;

namespace Velmira.Tests.Framework;

/// <summary>A slip of the pen in the name of a sound would be silent, in that of a scene a black screen.</summary>
public partial class NameTests
{
    [Fact]
    public void Every_name_that_code_and_scenes_play_is_in_the_tables()
    {
        using var host = new TestHost("TestSystem");
        var sound = kx_uo.GetSound();
        var loader = sound.Get<kx_SoundLoader>();
        AudioClipData[] rows = [.. sound.ClipBgm, .. sound.ClipSe, .. sound.ClipVoice];
        Assert.DoesNotContain(rows, row => row.clip == null);
        string[] known =
        [
            .. rows.Select(row => row.name),
            .. loader.VoiceTeamArray.Concat(loader.VoicePieceArray).Select(line => line.Name + "_"),
        ];

        var asked = Sources("game", "*.cs").Concat(Sources("content", "*.xml")).SelectMany(NamesPlayedIn).ToHashSet();

        string[] unknown = [.. asked.Where(name => !known.Any(row =>
            row == name || (name.EndsWith('_') && row.StartsWith(name)) || (row.EndsWith('_') && name.StartsWith(row))))];

        Assert.Empty(unknown);
    }

    [Fact]
    public void Every_scene_that_code_opens_exists()
    {
        using var host = new TestHost();
        string[] names = [.. Sources("game", "*.cs").SelectMany(file => SceneCall().Matches(File.ReadAllText(file))).Select(call => call.Groups[2].Value)];

        Assert.Contains("Title", names);
        Assert.DoesNotContain(names, name => !Scenes.Exists(name));
    }

    /// <summary>Names that are put together at run time count by their fixed beginning.</summary>
    static IEnumerable<string> NamesPlayedIn(string file) =>
        from Match call in PlayCall().Matches(File.ReadAllText(file))
        from Match text in Text().Matches(call.Value)
        select text.Groups[1].Value;

    static string[] Sources(string folder, string pattern) =>
        Directory.GetFiles(Path.Combine(BuiltContent.Root, folder), pattern, SearchOption.AllDirectories);

    [GeneratedRegex("""(\bPlay(Se|SeDelay|Bgm|Voice)\(|\bSeName=)[^;]*?(;|>|\n\s*\n)""")]
    private static partial Regex PlayCall();

    [GeneratedRegex("""\b(MoveNextScene|MoveNextRootScene|LoadSceneRoot|LoadSceneNextAdd|LoadSceneAdditive|Leave)\("(?!SE_)(\w+)\b""")]
    private static partial Regex SceneCall();

    [GeneratedRegex("""["']([A-Z][A-Z0-9]*_[A-Z0-9_]+|[A-Z]{2,})""")]
    private static partial Regex Text();
}
