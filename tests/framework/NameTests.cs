using System.Text.RegularExpressions;

namespace Velmira.Tests.Framework;

/// <summary>
/// Finds typos that would otherwise go unnoticed: an unknown sound isn't played, and an unknown scene leaves the screen
/// black.
/// </summary>
public partial class NameTests
{
    [Fact]
    public void Every_sound_name_in_code_and_scenes_exists()
    {
        using var host = new TestHost("TestSystem");
        var sound = kx_uo.GetSound();
        var loader = sound.Get<kx_SoundLoader>();
        AudioClipData[] clips = [.. sound.ClipBgm, .. sound.ClipSe, .. sound.ClipVoice];
        Assert.DoesNotContain(clips, clip => clip.clip == null);
        // The game appends an idol's slot or ID to the name of a voice line.
        var voicePrefixes = loader.VoiceTeamArray.Concat(loader.VoicePieceArray).Select(line => line.Name + "_");
        string[] existingNames = [.. clips.Select(clip => clip.name), .. voicePrefixes];

        string[] files = [.. GetSourceFiles("game", "*.cs"), .. GetSourceFiles("content", "*.xml")];
        var usedNames = files.SelectMany(FindSoundNames).ToHashSet();
        Assert.Contains("SE_OK", usedNames);

        Assert.DoesNotContain(usedNames, name => !existingNames.Any(existing => IsMatch(name, existing)));
    }

    [Fact]
    public void Every_scene_opened_by_code_exists()
    {
        using var host = new TestHost();
        var calls = GetSourceFiles("game", "*.cs").SelectMany(file => SceneCallPattern().Matches(File.ReadAllText(file)));
        string[] names = [.. calls.Select(call => call.Groups["scene"].Value)];
        Assert.Contains("Title", names);

        Assert.DoesNotContain(names, name => !Scenes.Exists(name));
    }

    /// <summary>Returns whether two sound names match. A name that ends with an underscore is a prefix.</summary>
    static bool IsMatch(string first, string second) =>
        first == second
        || (first.EndsWith('_') && second.StartsWith(first))
        || (second.EndsWith('_') && first.StartsWith(second));

    /// <summary>
    /// Returns the sound names in a file. For names composed at run time, returns the constant prefix.
    /// </summary>
    static IEnumerable<string> FindSoundNames(string file) =>
        from Match call in PlayCallPattern().Matches(File.ReadAllText(file))
        from Match text in SoundName().Matches(call.Value)
        select text.Groups[1].Value;

    static string[] GetSourceFiles(string folder, string pattern) =>
        Directory.GetFiles(Path.Combine(BuiltContent.Root, folder), pattern, SearchOption.AllDirectories);

    [GeneratedRegex("""(\bPlay(Se|SeDelay|Bgm|Voice)\(|\bSeName=)[^;]*?(;|>|\n\s*\n)""")]
    private static partial Regex PlayCallPattern();

    /// <summary>Skips calls such as Leave("SE_OK"), which pass a sound instead of a scene.</summary>
    [GeneratedRegex("""\b(MoveNextScene|MoveNextRootScene|LoadSceneRoot|LoadSceneNextAdd|LoadSceneAdditive|Leave)\("(?!SE_)(?<scene>\w+)\b""")]
    private static partial Regex SceneCallPattern();

    [GeneratedRegex("""["']([A-Z][A-Z0-9]*_[A-Z0-9_]+|[A-Z]{2,})""")]
    private static partial Regex SoundName();
}
