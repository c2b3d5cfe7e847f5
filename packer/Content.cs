using System.Text.Unicode;
using static Velmira.Packer.SourceFolder;

namespace Velmira.Packer;

/// <summary>Everything the game gets. What lies in the program's own resources keeps the path of its source.</summary>
public sealed class Content(string folder, string artifacts)
{
    const int PictureScale = 2, DefaultFontWeight = 800;

    /// <summary>Atlases that need all their colours, for light and for the soft shades of the interface; figures do with 256.</summary>
    static readonly string[] fullColorAtlases = ["Atlas/Common", "Atlas/RhythmLight", "Atlas/Stage"];

    /// <summary>Delivered pictures that also come with the program, so that a screen can be opened without a download.</summary>
    static readonly (string Delivered, string BuiltIn)[] alsoBuiltIn =
        [("HeaderFooter/*", "HeaderFooter/_32"), ("IdolRank/*", "IdolRank/"), ("Banner/TWR_room_00*", "TextureBin/Banner/")];

    /// <summary>The game finds these in the program when their bundle has none.</summary>
    static readonly (string Delivered, string BuiltIn)[] onlyBuiltIn =
        [("TitleTexture/TTL_*", "TextureBin/TitleTexture/"), ("TitleTexture/CMN_*", "TextureBin/TitleTexture/")];

    /// <summary>The game asks whether its content belongs to it.</summary>
    static readonly string version = typeof(Content).Assembly.GetName().Version!.ToString(3);

    readonly SourceFolder sources = new(folder);
    readonly References references = new(Path.GetDirectoryName(Path.GetFullPath(folder).TrimEnd(Path.DirectorySeparatorChar))!, new(folder));

    public int Build()
    {
        if (FindErrors(sources) is { Count: > 0 } errors) throw new AggregateException(errors);
        var tables = new GameTables(sources);
        string fontFolder = Path.Combine(artifacts, "fonts");
        Dictionary<int, string> fonts = Fonts.Fetch(fontFolder);
        var textPainter = new TextPainter(fonts[DefaultFontWeight]);

        string bundleFolder = Path.Combine(artifacts, "delivery"), contentFolder = Path.Combine(artifacts, "content");
        var bundleRunner = new JobRunner(bundleFolder);
        HashSet<string> bundles = [.. References.BundleList(sources), Bundles.StoryBundle];
        bundleRunner.Run(new BundleFiles(sources, tables, textPainter).CreateJobs().Where(j => bundles.Contains(j.Outputs[0].Split('/')[0])));
        bundleRunner.Finish();

        var contentRunner = new JobRunner(contentFolder);
        contentRunner.Run([
            .. fonts.Where(f => f.Key == DefaultFontWeight || references.Ask($"Weight=\"{f.Key}")).Select(f => Job.Compress(f.Value, "Fonts/")),
            Job.Compress(Fonts.GetFallbackFont(fontFolder), "SpareFonts/"),
            .. Fonts.GetLicenses(fontFolder).Select(f => Job.Copy(f, "Credits/" + Path.GetFileName(f))),
            Job.Copy(sources.At("CREDITS.md"), "Credits/CREDITS.md"),
            .. sources.CreateCopyJobs("Scenes", "Scenes/", "*.xml"),
            .. sources.CreateCopyJobs("Resources", "Resources/"),
            .. CreateSoundJobs(),
            new(["Version.txt"], [], version, to => File.WriteAllText(to[0], version)),
            .. tables.CreateJobs(),
            .. new Licenses(sources, artifacts).CreateJobs(),
            .. sources.CreateCopyJobs("pages", "Pages/").Where(j => j.Outputs[0] != Licenses.Page),
            .. new PagePictures(sources).CreateJobs(),
            .. sources.CreateCopyJobs("scenario", "Scenario/", "*.txt"),
            .. CreateAtlasJobs(),
            .. CreatePictureJobs(),
            .. alsoBuiltIn.Concat(onlyBuiltIn).SelectMany(b => Directory.EnumerateFiles(bundleFolder, b.Delivered).Select(f => Job.Copy(f, $"Resources/{b.BuiltIn}{Path.GetFileName(f)}"))),
            .. Bundles.Pack(bundleFolder, [.. onlyBuiltIn.SelectMany(b => Directory.EnumerateFiles(bundleFolder, b.Delivered))]),
        ]);
        contentRunner.Run([Bundles.Version(Bundles.In(contentRunner))]);
        contentRunner.Run([Bundles.List(Bundles.In(contentRunner))]);
        contentRunner.Finish();
        var iconRunner = new JobRunner(Path.Combine(artifacts, "icon"));
        iconRunner.Run([ProgramIcon.CreateJob(sources.At("pictures/Atlas/Mascots/mofu_icon.svg"))]);
        iconRunner.Finish();
        File.WriteAllLines(Path.Combine(artifacts, "places.tsv"), tables.Places());
        foreach (string warning in references.Missing(tables, contentFolder, bundleFolder)) Console.WriteLine(warning);
        return bundleRunner.JobsRun + contentRunner.JobsRun;
    }

    /// <summary>What the game would stumble over, or leave out without a word.</summary>
    public static IReadOnlyList<ContentError> FindErrors(SourceFolder sources) =>
    [
        .. Song.FindErrors(sources),
        .. from file in sources.Files("Resources/Csv")
           let text = File.ReadAllText(file)
           where !text.EndsWith('\n')
           select new ContentError(file, "the last line needs a line break", text.Count('\n') + 1),
        .. from file in sources.Files("scenario", "*.txt").Concat(sources.Files("pages", "*.html"))
           where !Utf8.IsValid(File.ReadAllBytes(file))
           select new ContentError(file, NotUtf8Error),
    ];

    /// <summary>The idols' own voices come by download alone.</summary>
    IEnumerable<Job> CreateSoundJobs() => sources.CreateCopyJobs("sounds", "Resources/Sound/", "*.ogg").Where(j =>
        !j.Outputs[0].Contains("/Voice/") || references.Ask(j.Outputs[0]["Resources/".Length..^".ogg".Length]));

    /// <summary>Only what something names is built.</summary>
    IEnumerable<Job> CreateAtlasJobs() =>
        from files in sources.Files("pictures/Atlas").GroupBy(f => Path.GetFileName(Path.GetDirectoryName(f)!))
        let folder = ParseScale(files.Key)
        let path = "Atlas/" + folder.Name
        where references.Ask(path)
        select AtlasPacker.CreateJob("Resources/" + path, folder.Scale, !fullColorAtlases.Contains(path), [.. files], () =>
            files.AsParallel().Select(f => new AtlasPacker.Piece(Name(f), Canvas.Draw(SvgImage.Load(f), folder.Scale), SvgImage.Load(f).Border)));

    IEnumerable<Job> CreatePictureJobs() =>
        from file in sources.Files("pictures/Picture")
        let path = Path.ChangeExtension(sources.GetRelativePath("pictures", file), null)
        where references.Ask(path)
        select new Job([$"Resources/{path}@{PictureScale}x.png"], [file], "", to => PalettePng.Save(Canvas.Draw(SvgImage.Load(file), PictureScale), to[0]));
}
