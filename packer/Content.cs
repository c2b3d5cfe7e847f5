using System.Text.Unicode;
using static Velmira.Packer.SourceFolder;

namespace Velmira.Packer;

/// <summary>Builds all of the game's content. Built-in resources keep the path of their source file.</summary>
public sealed class Content(string folder, string artifacts)
{
    public const int DefaultFontWeight = 800;

    const int PictureScale = 2;

    /// <summary>Atlases with soft gradients, which need more than 256 colors.</summary>
    static readonly string[] FullColorAtlases = ["Atlas/Common", "Atlas/RhythmLight", "Atlas/Stage"];

    /// <summary>
    /// Bundle files that are also built into the game, so that screens work before the first download.
    /// </summary>
    static readonly (string Source, string Target)[] FilesCopiedIntoGame =
        [("HeaderFooter/*", "HeaderFooter/_32"), ("IdolRank/*", "IdolRank/"), ("Banner/TWR_room_00*", "TextureBin/Banner/")];

    /// <summary>
    /// Files that are built into the game and left out of their bundle. If a file isn't in the bundle, the game uses
    /// the built-in one.
    /// </summary>
    static readonly (string Source, string Target)[] FilesMovedIntoGame =
        [("TitleTexture/TTL_*", "TextureBin/TitleTexture/"), ("TitleTexture/CMN_*", "TextureBin/TitleTexture/")];

    /// <summary>The game version to store with the content. The game rejects content from another version.</summary>
    static readonly string Version = typeof(Content).Assembly.GetName().Version!.ToString(3);

    readonly SourceFolder sources = new(folder);
    readonly AssetReferences references = new(Path.GetFullPath(Path.Combine(folder, "..")), new(folder));
    readonly string fontFolder = Path.Combine(artifacts, "fonts");
    readonly string bundleFolder = Path.Combine(artifacts, "delivery");
    readonly string contentFolder = Path.Combine(artifacts, "content");

    /// <summary>Returns the number of jobs that were run, or 0 if everything was up to date.</summary>
    public int Build()
    {
        if (FindErrors(sources) is { Count: > 0 } errors) throw new AggregateException(errors);

        GameTables[] seasons = GameTables.BuildSeasons(sources);
        Dictionary<int, string> fonts = Fonts.Fetch(fontFolder);

        int jobsRun = BuildBundleFiles(seasons[0], new TextPainter(fonts[DefaultFontWeight]));
        jobsRun += BuildContent(seasons, fonts);
        BuildIcon();

        // Tests may read this file during a build.
        JobRunner.ReplaceFile(Path.Combine(artifacts, "places.tsv"), seasons.SelectMany(tables => tables.GetSourceLines()));
        foreach (string warning in references.FindMissing(seasons, contentFolder, bundleFolder)) Console.WriteLine(warning);
        return jobsRun;
    }

    int BuildBundleFiles(GameTables tables, TextPainter textPainter)
    {
        HashSet<string> bundles = [.. AssetReferences.GetBundleNames(sources), Bundles.StoryBundle];
        IEnumerable<Job> jobs = new BundleFiles(sources, tables, textPainter).CreateJobs();

        var runner = new JobRunner(bundleFolder);
        runner.Run(jobs.Where(job => bundles.Contains(GetBundle(job))));
        runner.Finish();
        return runner.JobsRun;

        static string GetBundle(Job job) => job.Outputs[0].Split('/')[0];
    }

    int BuildContent(GameTables[] seasons, Dictionary<int, string> fonts)
    {
        HashSet<string> filesNotInBundles = [.. FilesMovedIntoGame.SelectMany(files => FindBundleFiles(files.Source))];
        var runner = new JobRunner(contentFolder);

        runner.Run([
            .. CreateFontJobs(fonts),
            Job.Copy(sources.At("CREDITS.md"), "Credits/CREDITS.md"),
            .. sources.CreateCopyJobs("Scenes", "Scenes/", "*.xml"),
            .. sources.CreateCopyJobs("Resources", "Resources/"),
            .. CreateSoundJobs(),
            new(["Version.txt"], [], Version, outputs => File.WriteAllText(outputs[0], Version)),
            .. seasons.SelectMany(tables => tables.CreateJobs()),
            .. new Licenses(sources, artifacts).CreateJobs(),
            .. sources.CreateCopyJobs("pages", "Pages/").Where(j => j.Outputs[0] != Licenses.Page),
            .. new PagePictures(sources).CreateJobs(),
            .. FindBundleFiles("Banner/BNR_gacha_*").Select(f => Job.Copy(f, $"Pages/pictures/Banner/{Path.GetFileName(f)}")),
            .. sources.CreateCopyJobs("scenario", "Scenario/", "*.txt"),
            .. CreateAtlasJobs(),
            .. CreatePictureJobs(),
            .. CreateBuiltInCopyJobs(),
            .. Bundles.CreateJobs(bundleFolder, filesNotInBundles),
        ]);

        // The version file depends on all other bundles, and the list on all bundles including the version file.
        string[] bundles = Bundles.GetBundleFiles(runner);
        runner.Run([Bundles.CreateVersionJob(bundles)]);
        string[] bundlesWithVersion = Bundles.GetBundleFiles(runner);
        runner.Run([Bundles.CreateListJob(bundlesWithVersion)]);

        runner.Finish();
        return runner.JobsRun;
    }

    void BuildIcon()
    {
        var runner = new JobRunner(Path.Combine(artifacts, "icon"));
        runner.Run([ProgramIcon.CreateJob(sources.At("pictures/Atlas/Mascots/mofu_icon.svg"))]);
        runner.Finish();
    }

    /// <summary>Finds errors in source files that the game itself doesn't detect.</summary>
    public static IReadOnlyList<ContentError> FindErrors(SourceFolder sources) =>
    [
        .. Song.FindErrors(sources),
        .. from file in sources.Files("Resources/Csv")
           let text = File.ReadAllText(file)
           where !text.EndsWith('\n')
           select new ContentError(file, "add a line break at the end of the file", text.Count('\n') + 1),
        .. from file in sources.Files("scenario", "*.txt").Concat(sources.Files("pages", "*.html"))
           where !Utf8.IsValid(File.ReadAllBytes(file))
           select new ContentError(file, NotUtf8Error),
    ];

    /// <summary>Creates jobs for the referenced font weights, the fallback font and the font licenses.</summary>
    IEnumerable<Job> CreateFontJobs(Dictionary<int, string> fonts) =>
    [
        .. fonts.Where(f => f.Key == DefaultFontWeight || references.IsReferenced($"Weight=\"{f.Key}")).Select(f => Job.Compress(f.Value, "Fonts/")),
        Job.Compress(Fonts.GetFallbackFont(fontFolder), "SpareFonts/"),
        .. Fonts.GetLicenseFiles(fontFolder).Select(f => Job.Copy(f, "Credits/" + Path.GetFileName(f))),
    ];

    IEnumerable<Job> CreateBuiltInCopyJobs() =>
        from files in FilesCopiedIntoGame.Concat(FilesMovedIntoGame)
        from file in FindBundleFiles(files.Source)
        select Job.Copy(file, $"Resources/{files.Target}{Path.GetFileName(file)}");

    IEnumerable<string> FindBundleFiles(string pattern) => Directory.EnumerateFiles(bundleFolder, pattern);

    /// <summary>
    /// Copies the built-in sounds. Voices are built in only if something refers to them. The game downloads all other
    /// voices.
    /// </summary>
    IEnumerable<Job> CreateSoundJobs()
    {
        foreach (Job job in sources.CreateCopyJobs("sounds", "Resources/Sound/", "*.ogg"))
        {
            string output = job.Outputs[0];
            bool isVoice = output.Contains("/Voice/");
            string resourcePath = output["Resources/".Length..^".ogg".Length];
            if (!isVoice || references.IsReferenced(resourcePath)) yield return job;
        }
    }

    /// <summary>Creates a job for each atlas that code, scenes or tables refer to.</summary>
    IEnumerable<Job> CreateAtlasJobs() =>
        from files in sources.Files("pictures/Atlas").GroupBy(f => Path.GetFileName(Path.GetDirectoryName(f)!))
        let folder = ParseScale(files.Key)
        let path = "Atlas/" + folder.Name
        where references.IsReferenced(path)
        select AtlasPacker.CreateJob("Resources/" + path, folder.Scale, usePalette: !FullColorAtlases.Contains(path), [.. files],
            () => files.AsParallel().Select(f => RenderSprite(f, folder.Scale)));

    static AtlasPacker.Sprite RenderSprite(string file, int scale)
    {
        SvgImage image = SvgImage.Load(file);
        return new(Name(file), Canvas.Draw(image, scale), image.Border);
    }

    IEnumerable<Job> CreatePictureJobs() =>
        from file in sources.Files("pictures/Picture")
        let path = Path.ChangeExtension(sources.GetRelativePath("pictures", file), null)
        where references.IsReferenced(path)
        select new Job([$"Resources/{path}@{PictureScale}x.png"], [file], "", outputs => PalettePng.Save(Canvas.Draw(SvgImage.Load(file), PictureScale), outputs[0]));
}
