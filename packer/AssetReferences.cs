using System.Text.RegularExpressions;
using System.Xml;
using System.Xml.Linq;
using net;

namespace Velmira.Packer;

/// <summary>
/// Finds the assets that code, scenes and tables refer to. Unreferenced images aren't built, and references to missing
/// assets cause a warning.
/// </summary>
public sealed partial class AssetReferences
{
    static readonly string[] SearchedFolders = ["content/Scenes", "content/Resources", "content/bundles", "game", "tests"];

    public const string BundleLoader = "Resources/Bundle/BundleLoader.xml";

    /// <summary>
    /// Master data columns with the names of downloaded images or sounds, and the bundle that must contain these files.
    /// </summary>
    static readonly (string Table, string Column, string Bundle)[] AssetColumns =
    [
        ("masterStage", "image_path", "Banner"), ("masterStage", "stage_image_path", "Banner"),
        ("masterScenario", "image_path", "Banner"), ("masterScenarioChapter", "image_path", "Banner"), ("masterBanner", "image_path", "Banner"),
        ("masterEvent", "detail_image_path", "Banner"),
        ("masterCard", "voice_id", "SoundVoice"), ("masterTitle", "image_path", "IdolRank"), ("masterItem", "image_path", "EtcIcon"),
        ("masterLoginBonus", "image_path", "LoginBonusBg"), ("masterLoginBonus", "sound_path", "Main_native"),
        ("masterPurchaseSetItem", "image_path", "Banner"), ("masterAdvertisement", "image_path", "AdvertiseBg"), ("masterVote", "image_path", "Banner"),
        ("masterVoteCandidate", "icon_image_path", "Banner"), ("masterVoteCandidate", "banner_image_path", "Banner"),
        ("masterTower", "image_path", "Banner"), ("masterBingo", "image_path", "Banner"), ("masterEventCollectionReward", "image_path", "OrnamentCollection"),
    ];

    /// <summary>
    /// Suffix of the banner that is shown while an event or another limited offer is open. Banners for the time before
    /// and after are optional.
    /// </summary>
    const string OpenPhaseSuffix = $"_L_{GameTables.OpenPhase}";

    readonly string testFolder;
    readonly SourceFolder sources;
    readonly List<(string File, string Text)> sourceFiles;

    public AssetReferences(string root, SourceFolder sources)
    {
        testFolder = Path.Combine(root, "tests");
        this.sources = sources;

        IEnumerable<string> folders = SearchedFolders.Select(f => Path.Combine(root, f)).Where(Directory.Exists);
        IEnumerable<string> files = folders.SelectMany(f => Directory.EnumerateFiles(f, "*", SourceFolder.VisibleFilesOnly))
            .Where(f => Path.GetExtension(f) is ".cs" or ".xml");
        sourceFiles = [.. files.AsParallel().Select(f => (f, File.ReadAllText(f)))];
    }

    /// <summary>Returns whether anything refers to a path or to something inside it.</summary>
    public bool IsReferenced(string path)
    {
        var pattern = new Regex(Regex.Escape(path) + "\\b");
        return sourceFiles.Any(t => pattern.IsMatch(t.Text));
    }

    /// <summary>Returns the names of the bundles that the game downloads.</summary>
    public static HashSet<string> GetBundleNames(SourceFolder sources)
    {
        string file = sources.At(BundleLoader);
        string list = XDocument.Load(file).Descendants().Attributes("BundleList").Select(a => a.Value).FirstOrDefault()
            ?? throw new ContentError(file, "BundleList is missing");
        return [.. list.Split(';', StringSplitOptions.TrimEntries)];
    }

    /// <summary>Returns a compiler-style warning for each reference to a missing asset.</summary>
    /// <param name="seasons">Tables whose images and sounds must be in a bundle.</param>
    /// <param name="output">Folder of the built content.</param>
    /// <param name="bundleFolder">Folder with the files inside the bundles.</param>
    public IEnumerable<string> FindMissing(GameTables[] seasons, string output, string bundleFolder)
    {
        string resources = Path.Combine(output, "Resources");
        HashSet<string> paths = [.. Directory.EnumerateFiles(resources, "*", SearchOption.AllDirectories).Select(GetPath)];
        Dictionary<string, HashSet<string>> atlases =
            Directory.EnumerateFiles(resources, "*.atlas.xml", SearchOption.AllDirectories).ToDictionary(GetPath, ReadSpriteNames);

        // Skip the tests, because they have their own content.
        foreach ((string file, string text) in sourceFiles.Where(t => !t.File.StartsWith(testFolder)))
        {
            foreach (string warning in FindMissingResources(file, text, paths)) yield return warning;
            if (!file.EndsWith(".xml")) continue;
            foreach (string warning in FindMissingSprites(file, text, atlases)) yield return warning;
        }

        foreach (string warning in FindMissingBundleFiles(seasons, bundleFolder)) yield return warning;
        foreach (string warning in FindMissingIdolFiles(seasons[0])) yield return warning;

        string GetPath(string file) => GetResourcePath(Path.GetRelativePath(resources, file));
    }

    static HashSet<string> ReadSpriteNames(string atlasFile)
    {
        IEnumerable<XElement> sprites = XDocument.Load(atlasFile).Root!.Elements();
        return [.. sprites.Select(s => (string)s.Attribute("Name")!)];
    }

    static IEnumerable<string> FindMissingResources(string file, string text, HashSet<string> paths)
    {
        foreach (Match match in ResourcePathPattern().Matches(text))
        {
            string path = match.Groups[1].Value;
            int line = text.AsSpan(0, match.Index).Count('\n') + 1;
            if (!paths.Contains(path)) yield return Warning(file, line, $"{path} not found");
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
               where !string.IsNullOrEmpty(name) && !HasSprite(atlas, name)
               select Warning(file, ((IXmlLineInfo)element).LineNumber, $"sprite {name} not found in {atlas ?? "any atlas"}");

        // If the atlas isn't known before the scene runs, the sprite can be in any atlas.
        bool HasSprite(string? atlas, string name)
        {
            if (atlas != null && atlases.TryGetValue(atlas, out HashSet<string>? sprites)) return sprites.Contains(name);
            return atlases.Values.Any(a => a.Contains(name));
        }
    }

    static IEnumerable<string> FindMissingBundleFiles(GameTables[] seasons, string bundleFolder)
    {
        foreach ((string table, string column, string bundle) in AssetColumns)
        {
            HashSet<string> files = [.. Directory.EnumerateFiles(Path.Combine(bundleFolder, bundle)).Select(SourceFolder.Name)];
            IEnumerable<Row> rowsWithAsset = seasons.SelectMany(tables => tables.Find(table)).Where(r => r.Find(column) != "");

            foreach (Row row in rowsWithAsset.DistinctBy(r => r[column]))
            {
                string name = row[column], openPhase = name + OpenPhaseSuffix;
                if (!files.Contains(name) && !files.Contains(openPhase))
                    yield return Warning(row.File, row.Line, $"{column}: neither {name} nor {openPhase} found in bundle {bundle}");
            }
        }
    }

    /// <summary>
    /// Finds idols that lack a face for the puzzle or a line of their voice. In the game, they would look like another
    /// character or remain silent.
    /// </summary>
    IEnumerable<string> FindMissingIdolFiles(GameTables tables)
    {
        const int FaceCount = 5, VoiceLineCount = 10;
        HashSet<string> idols = [.. tables["masterCard"].Where(card => card["card_type"] == $"{CardType.Idol}").Select(card => card["character_id"])];

        foreach (Row idol in tables["masterCharacter"].Where(character => idols.Contains(character["id"])))
        {
            string number = idol["id"]["chr_".Length..];
            IEnumerable<string> faces = Enumerable.Range(1, FaceCount).Select(face => $"pictures/Atlas/CharacterPiece/PZL_chara_{number}_{face:00}");
            IEnumerable<string> voiceLines = Enumerable.Range(1, VoiceLineCount).Select(line => $"sounds/Voice/VO_{number}_{line:00}.ogg");

            string[] files = [.. faces.Select(face => $"{face}.svg"), .. faces.Select(face => $"{face}_Xmas.svg"), .. voiceLines];
            string[] missingFiles = [.. files.Where(file => !File.Exists(sources.At(file)))];
            if (missingFiles.Length > 0)
                yield return Warning(idol.File, idol.Line, $"{idol["name"]} lacks {string.Join(", ", missingFiles)}");
        }
    }

    static string Warning(string file, int line, string message) => $"{Path.GetFullPath(file)}({line}): warning CONTENT: {message}";

    /// <summary>Returns the path that the game uses to load a resource, without its extension and "@2x".</summary>
    static string GetResourcePath(string file)
    {
        string path = file.Replace('\\', '/');
        int dot = path.IndexOf('.', path.LastIndexOf('/') + 1);
        return path[..dot].Replace("@2x", "");
    }

    [GeneratedRegex("\"((?:Atlas|Picture|UI|Sound)/[\\w/]*\\w)\"")]
    private static partial Regex ResourcePathPattern();
}
