namespace Velmira.Packer;

/// <summary>What the game gets, and from which sources. A source's folder tells the path by which the game asks for it.</summary>
public sealed class Content(string sources, string artifacts)
{
    const int Scale = 2;

    public int Build()
    {
        var workshop = new Workshop(Path.Combine(artifacts, "content"));
        string[] fonts = Fonts.Fetch(Path.Combine(artifacts, "fonts"));
        workshop.Run([
            .. fonts.Select(f => Job.Copy(f, $"Fonts/{Path.GetFileName(f)}")),
            .. Copies("Scenes", "Scenes", "*.xml"),
            .. Copies("Resources", "Resources", "*"),
            .. Copies("sounds", "Resources/Sound", "*.ogg"),
            .. Copies("songs", "Resources/RhythmBgm", "*.ogg"),
            .. Copies("tables", "Tables", "*.tsv"),
            .. Copies("pages", "Pages", "*"),
            .. Copies("scenario", "Scenario", "*.txt"),
            .. Pictures(),
        ]);
        workshop.Finish();
        return workshop.Made;
    }

    IEnumerable<Job> Copies(string folder, string output, string pattern) =>
        Files(folder, pattern).Select(f => Job.Copy(f, $"{output}/{Below(folder, f)}"));

    IEnumerable<Job> Pictures()
    {
        foreach (var group in Files("pictures", "*.svg").GroupBy(f => Path.GetDirectoryName(Below("pictures", f))!.Replace('\\', '/')))
        {
            string[] files = [.. group];
            if (group.Key.StartsWith("cards")) continue;
            if (group.Key.StartsWith("Atlas/")) yield return Atlas($"Resources/{group.Key}", files);
            else
                foreach (string file in files)
                    yield return new([$"Resources/{group.Key}/{Name(file)}@{Scale}x.png"], [file], "", to => Canvas.Save(Canvas.Draw(Drawing.Of(file), Scale), to[0]));
        }
    }

    static Job Atlas(string path, string[] files) => new([$"{path}.atlas.xml", $"{path}.png"], files, "", to =>
        AtlasMaker.Write(to[0], to[1], files.AsParallel().Select(f => new AtlasMaker.Piece(Name(f), Canvas.Draw(Drawing.Of(f), Scale), Drawing.Of(f).Border)), Scale, Path.GetDirectoryName(files[0])!));

    string[] Files(string folder, string pattern)
    {
        string path = Path.Combine(sources, folder);
        return Directory.Exists(path) ? [.. Directory.EnumerateFiles(path, pattern, SearchOption.AllDirectories).Order(StringComparer.Ordinal)] : [];
    }

    string Below(string folder, string file) => Path.GetRelativePath(Path.Combine(sources, folder), file).Replace('\\', '/');

    static string Name(string file) => Path.GetFileNameWithoutExtension(file);
}
