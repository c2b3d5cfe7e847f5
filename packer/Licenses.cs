using System.Text;
using System.Text.Json;
using System.Xml.Linq;

namespace Velmira.Packer;

/// <summary>The packages that go to players as parts of the program, with the texts that must go along.</summary>
public sealed class Licenses(SourceFolder sources, string artifacts)
{
    /// <summary>The page of rights, which names them.</summary>
    public const string Page = "Pages/agreement/Copyright.html";

    const string SourcePage = "pages/agreement/Copyright.html", PackagesPlaceholder = "<!-- packages -->";

    /// <summary>Has no text.</summary>
    const string PublicDomain = "public-domain";

    static readonly string[] assetGroups = ["runtime", "native", "runtimeTargets"];

    /// <summary>Any other one stops the build: somebody must first read whether such a part may be given away.</summary>
    static readonly string[] allowedLicenses = ["Apache-2.0", "LGPL-2.0-or-later", "MIT", "MS-PL", "Zlib", PublicDomain];

    sealed record Package(string Name, string Owner, string Licence, string[] NoticeFiles);

    /// <summary>All texts in one file, and the page of rights with the names.</summary>
    public IEnumerable<Job> CreateJobs()
    {
        Package[] packages = [.. FindPackages()];
        string page = File.ReadAllText(sources.At(SourcePage)).Replace(PackagesPlaceholder, string.Join('\n', packages.GroupBy(p => (p.Owner, p.Licence)).Select(packagesByOwner =>
            new XElement("li", $"{string.Join("、", packagesByOwner.Select(p => p.Name))}（{packagesByOwner.Key.Licence}）", new XElement("br"), packagesByOwner.Key.Owner).ToString(SaveOptions.DisableFormatting))));
        return [CreateTextJob("Credits/LICENCES.txt", BuildLicenseFile(packages)), CreateTextJob(Page, page)];

        Job CreateTextJob(string output, string text) => new([output], [sources.At(SourcePage)], text, to => File.WriteAllText(to[0], text));
    }

    string BuildLicenseFile(Package[] packages)
    {
        var text = new StringBuilder("Packages in this program\n\n");
        foreach (Package package in packages) text.Append($"{package.Name}: {package.Licence}\n    {package.Owner}\n");
        foreach ((string license, string words) in GetLicenseTexts(packages.Select(p => p.Licence).Distinct().Where(l => l != PublicDomain))) text.Append(Chapter(license, words));
        foreach ((string name, string file) in packages.SelectMany(p => p.NoticeFiles.Select(n => (p.Name, n))).DistinctBy(n => File.ReadAllText(n.n)))
            text.Append(Chapter($"{name}: {Path.GetFileName(file)}", File.ReadAllText(file)));
        return text.ToString();

        static string Chapter(string title, string words) => $"\n\n======== {title} ========\n\n{words.ReplaceLineEndings("\n").Trim()}\n";
    }

    IEnumerable<(string Licence, string Text)> GetLicenseTexts(IEnumerable<string> licenses)
    {
        var files = licenses.ToDictionary(l => Path.Combine(artifacts, "licences", l + ".json"), l => $"licenses/{l}.json");
        NpmPackage.Fetch("spdx-license-list@6.12.0", files);
        return files.Keys.Select(f => (SourceFolder.Name(f), JsonDocument.Parse(File.ReadAllText(f)).RootElement.GetProperty("licenseText").GetString()!));
    }

    IEnumerable<Package> FindPackages()
    {
        using JsonDocument restored = JsonDocument.Parse(File.ReadAllText(Path.Combine(artifacts, "obj/Game/project.assets.json")));
        string[] folders = [.. restored.RootElement.GetProperty("packageFolders").EnumerateObject().Select(f => f.Name)];
        JsonElement libraries = restored.RootElement.GetProperty("libraries");
        return [.. from target in restored.RootElement.GetProperty("targets").EnumerateObject()
                   from package in target.Value.EnumerateObject()
                   where package.Value.GetProperty("type").GetString() == "package" && HasFilesForPlayers(package.Value)
                   select package.Name into name
                   group name by name into same
                   orderby same.Key
                   let path = libraries.GetProperty(same.Key).GetProperty("path").GetString()!
                   select ReadPackage(folders.Select(f => Path.Combine(f, path)).First(Directory.Exists))];
    }

    static bool HasFilesForPlayers(JsonElement package) =>
        assetGroups.Any(a => package.TryGetProperty(a, out JsonElement files) && files.EnumerateObject().Any(f => !f.Name.EndsWith("/_._")));

    Package ReadPackage(string folder)
    {
        XElement[] nuspec = [.. XDocument.Load(Directory.GetFiles(folder, "*.nuspec")[0]).Descendants()];
        string package = GetNuspecValue("id")!, table = sources.At("packages.tsv");
        Row? overrides = Table.Read(table).Find(r => r["package"] == package);
        string? expression = nuspec.FirstOrDefault(e => e.Name.LocalName == "license" && (string?)e.Attribute("type") == "expression")?.Value;
        string license = GetOverride("licence") ?? expression ?? throw new ContentError(table, $"the package {package} tells no licence by name; it needs a line here");
        return new Package(GetOverride("name") ?? package, GetOverride("owner") ?? GetNuspecValue("copyright") ?? GetNuspecValue("authors") ?? "",
            license.Split(" OR ").FirstOrDefault(allowedLicenses.Contains)
                ?? throw new ContentError(table, $"the package {package} has the licence {license}: if that lets us give the game away, name it among the known ones in Licences.cs"),
            [.. Directory.EnumerateFiles(folder).Where(f => Path.GetFileName(f).ToUpperInvariant() is var name && (name.StartsWith("LICENSE") || name.Contains("NOTICE"))).Order(StringComparer.Ordinal)]);

        string? GetNuspecValue(string name) => nuspec.FirstOrDefault(e => e.Name.LocalName == name)?.Value;
        string? GetOverride(string column) => overrides?[column] is { Length: > 0 } cell ? cell : null;
    }
}
