using System.Text.RegularExpressions;

namespace Velmira.Server;

/// <summary>Tells which pages and scenarios the tables, or the scenarios themselves, name in vain.</summary>
static partial class TextCheck
{
    public static IEnumerable<string> Faults(string contentFolder, MasterData tables)
    {
        string pages = Path.Combine(contentFolder, "Pages"), scenarios = Path.Combine(contentFolder, "Scenario");
        string[] named =
            [.. tables.List.masterHelp.Select(help => help.path.TrimStart('/')), .. tables.News.Select(news => $"information/{news.id}.html")];
        foreach (string page in named.Where(page => !File.Exists(Path.Combine(pages, page))))
            yield return $"there is no page {page}";

        Dictionary<string, string[]> scripts = Directory.Exists(scenarios)
            ? Directory.GetFiles(scenarios, "*.txt").ToDictionary(file => Path.GetFileNameWithoutExtension(file), File.ReadAllLines) : [];
        HashSet<string> labels = [.. scripts.Keys];
        foreach ((string name, string[] lines) in scripts)
            labels.UnionWith(lines.Where(line => line.StartsWith('#')).Select(mark => name + mark.Trim()));
        foreach (var chapter in tables.List.masterScenarioChapter.Where(chapter => !labels.Contains(chapter.text_path)))
            yield return $"{chapter.id} begins at {chapter.text_path}, which no scenario has";
        foreach (Match stage in scripts.SelectMany(script => script.Value).Select(line => StageLine().Match(line)).Where(line => line.Success))
            if (tables.Stage(stage.Groups[1].Value) == null || !labels.Contains(stage.Groups[2].Value) || !labels.Contains(stage.Groups[3].Value))
                yield return $"a scenario leads nowhere: {stage.Value}";
    }

    /// <summary>A stage, and where the story goes on after a success and after giving up.</summary>
    [GeneratedRegex(@"^@GoPazzle (\S*) ?(\S*) ?(\S*)$")]
    private static partial Regex StageLine();
}
