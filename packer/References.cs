using System.Text.RegularExpressions;
using System.Xml;
using System.Xml.Linq;

namespace Velmira.Packer;

/// <summary>What code, scenes, templates and tables ask for by name: it decides which pictures are built at all, and must all exist.</summary>
public sealed partial class References
{
    static readonly string[] searchedFolders = ["content/Scenes", "content/Resources", "content/bundles", "game", "tests"];

    public const string BundleLoader = "Resources/Bundle/BundleLoader.xml";

    /// <summary>Columns of the master tables that name a delivered picture or sound, and the bundle it must be in.</summary>
    static readonly (string Table, string Column, string Bundle)[] assetColumns =
    [
        ("masterStage", "image_path", "Banner"), ("masterStage", "stage_image_path", "Banner"),
        ("masterScenario", "image_path", "Banner"), ("masterScenarioChapter", "image_path", "Banner"), ("masterBanner", "image_path", "Banner"),
        ("masterCard", "voice_id", "SoundVoice"), ("masterTitle", "image_path", "IdolRank"), ("masterItem", "image_path", "EtcIcon"),
        ("masterLoginBonus", "image_path", "LoginBonusBg"), ("masterLoginBonus", "sound_path", "Main_native"),
        ("masterPurchaseSetItem", "image_path", "Banner"), ("masterAdvertisement", "image_path", "AdvertiseBg"), ("masterVote", "image_path", "Banner"),
        ("masterVoteCandidate", "icon_image_path", "Banner"), ("masterVoteCandidate", "banner_image_path", "Banner"),
        ("masterTower", "image_path", "Banner"), ("masterBingo", "image_path", "Banner"), ("masterEventCollectionReward", "image_path", "OrnamentCollection"),
    ];

    /// <summary>Banners of what opens and closes have a picture for each phase; this one is always seen.</summary>
    const string OpenPhaseSuffix = "_L_st";

    readonly string testFolder;
    readonly SourceFolder sources;
    readonly List<(string File, string Text)> sourceTexts;

    public References(string root, SourceFolder sources)
    {
        testFolder = Path.Combine(root, "tests");
        this.sources = sources;
        sourceTexts = [.. searchedFolders.Select(f => Path.Combine(root, f)).Where(Directory.Exists)
            .SelectMany(f => Directory.EnumerateFiles(f, "*", SourceFolder.VisibleFiles))
            .Where(f => Path.GetExtension(f) is ".cs" or ".xml").AsParallel().Select(f => (f, File.ReadAllText(f)))];
    }

    /// <summary>Something names this path or one below it.</summary>
    public bool Ask(string path)
    {
        var pattern = new Regex(Regex.Escape(path) + "\\b");
        return sourceTexts.Any(t => pattern.IsMatch(t.Text));
    }

    /// <summary>The bundles that the game downloads.</summary>
    public static HashSet<string> BundleList(SourceFolder sources)
    {
        string file = sources.At(BundleLoader);
        string list = XDocument.Load(file).Descendants().Attributes("BundleList").Select(a => a.Value).FirstOrDefault()
            ?? throw new ContentError(file, "has no BundleList");
        return [.. list.Split(';', StringSplitOptions.TrimEntries)];
    }

    /// <summary>A line for every name that nothing answers to, in the form of a compiler's warning.</summary>
    /// <param name="tables">Pictures and sounds that they name must be delivered.</param>
    /// <param name="output">The built content.</param>
    /// <param name="bundleFolder">The files inside the bundles.</param>
    public IEnumerable<string> Missing(GameTables tables, string output, string bundleFolder)
    {
        string resources = Path.Combine(output, "Resources");
        HashSet<string> paths = [.. Directory.EnumerateFiles(resources, "*", SearchOption.AllDirectories).Select(f => GetResourcePath(Path.GetRelativePath(resources, f)))];
        Dictionary<string, HashSet<string>> atlases = Directory.EnumerateFiles(resources, "*.atlas.xml", SearchOption.AllDirectories)
            .ToDictionary(f => GetResourcePath(Path.GetRelativePath(resources, f)), f => XDocument.Load(f).Root!.Elements().Select(s => (string)s.Attribute("Name")!).ToHashSet());

        // Tests bring content of their own.
        foreach ((string file, string text) in sourceTexts.Where(t => !t.File.StartsWith(testFolder)))
        {
            foreach (Match path in ResourcePathPattern().Matches(text))
                if (!paths.Contains(path.Groups[1].Value)) yield return Warning(file, text.AsSpan(0, path.Index).Count('\n') + 1, $"there is no {path.Groups[1].Value}");
            if (file.EndsWith(".xml"))
                foreach (string warning in FindMissingSprites(file, text, atlases)) yield return warning;
        }
        foreach ((string table, string column, string bundle) in assetColumns)
        {
            HashSet<string> files = [.. Directory.EnumerateFiles(Path.Combine(bundleFolder, bundle)).Select(SourceFolder.Name)];
            foreach (Row row in tables[table].Where(r => r.Find(column) != "").DistinctBy(r => r[column]))
                if (!files.Contains(row[column]) && !files.Contains(row[column] + OpenPhaseSuffix))
                    yield return Warning(row.File, row.Line, $"{column}: the bundle {bundle} has neither {row[column]} nor, for what opens and closes, {row[column]}{OpenPhaseSuffix}");
        }
    }

    static IEnumerable<string> FindMissingSprites(string file, string text, Dictionary<string, HashSet<string>> atlases)
    {
        XDocument document;
        try { document = XDocument.Parse(text, LoadOptions.SetLineInfo); }
        catch (XmlException e) { return [Warning(file, e.LineNumber, e.Message)]; }
        return from element in document.Descendants()
               let name = (string?)element.Attribute("SpriteName")
               let atlas = (string?)element.Attribute("Atlas")
               where !string.IsNullOrEmpty(name) && !(atlas != null && atlases.TryGetValue(atlas, out var own) ? own.Contains(name) : atlases.Values.Any(a => a.Contains(name)))
               select Warning(file, ((IXmlLineInfo)element).LineNumber, $"no sprite {name} in {atlas ?? "any atlas"}");
    }

    static string Warning(string file, int line, string message) => $"{Path.GetFullPath(file)}({line}): warning CONTENT: {message}";

    /// <summary>The path by which the game asks: without extension and scale.</summary>
    static string GetResourcePath(string file)
    {
        string path = file.Replace('\\', '/');
        int dot = path.IndexOf('.', path.LastIndexOf('/') + 1);
        return path[..dot].Replace("@2x", "");
    }

    [GeneratedRegex("\"((?:Atlas|Picture|UI|Sound)/[\\w/]*\\w)\"")]
    private static partial Regex ResourcePathPattern();
}
