using System.Text.Unicode;
using static Velmira.Packer.SourceFolder;

namespace Velmira.Packer;

/// <summary>Everything the game gets. What lies in the program's own resources keeps the path of its source.</summary>
public sealed class Content(string folder, string artifacts)
{
    const int Scale = 2, UsualWeight = 800;

    /// <summary>Atlases that need all their colours, for light and for the soft shades of the interface; figures do with 256.</summary>
    static readonly string[] shaded = ["Atlas/Common", "Atlas/RhythmLight", "Atlas/Stage"];

    /// <summary>Delivered pictures that also come with the program, so that a screen can be opened without a download.</summary>
    static readonly (string Delivered, string BuiltIn)[] both =
        [("HeaderFooter/*", "HeaderFooter/_32"), ("IdolRank/*", "IdolRank/"), ("Banner/TWR_room_00*", "TextureBin/Banner/")];

    /// <summary>The game finds these in the program when their bundle has none.</summary>
    static readonly (string Delivered, string BuiltIn)[] builtInAlone =
        [("TitleTexture/TTL_*", "TextureBin/TitleTexture/"), ("TitleTexture/CMN_*", "TextureBin/TitleTexture/")];

    /// <summary>The game asks whether its content belongs to it.</summary>
    static readonly string version = typeof(Content).Assembly.GetName().Version!.ToString(3);

    readonly SourceFolder sources = new(folder);
    readonly Uses uses = new(Path.GetDirectoryName(Path.GetFullPath(folder).TrimEnd(Path.DirectorySeparatorChar))!, new(folder));

    public int Build()
    {
        if (Faults(sources) is { Count: > 0 } faults) throw new AggregateException(faults);
        var tables = new GameTables(sources);
        string fontFolder = Path.Combine(artifacts, "fonts");
        Dictionary<int, string> fonts = Fonts.Fetch(fontFolder);
        var letters = new Lettering(fonts[UsualWeight]);

        string parts = Path.Combine(artifacts, "delivery"), output = Path.Combine(artifacts, "content");
        var delivery = new Workshop(parts);
        HashSet<string> bundles = [.. Uses.BundleList(sources), Bundles.OfStories];
        delivery.Run(new Delivery(sources, tables, letters).Parts().Where(j => bundles.Contains(j.Outputs[0].Split('/')[0])));
        delivery.Finish();

        var content = new Workshop(output);
        content.Run([
            .. fonts.Where(f => f.Key == UsualWeight || uses.Ask($"Weight=\"{f.Key}")).Select(f => Job.Pack(f.Value, "Fonts/")),
            Job.Pack(Fonts.SpareIn(fontFolder), "SpareFonts/"),
            .. Fonts.LicencesIn(fontFolder).Select(f => Job.Copy(f, "Credits/" + Path.GetFileName(f))),
            Job.Copy(sources.At("CREDITS.md"), "Credits/CREDITS.md"),
            .. sources.Copies("Scenes", "Scenes/", "*.xml"),
            .. sources.Copies("Resources", "Resources/"),
            .. Sounds(),
            new(["Version.txt"], [], version, to => File.WriteAllText(to[0], version)),
            .. tables.Jobs(),
            .. new Licences(sources, artifacts).Jobs(),
            .. sources.Copies("pages", "Pages/").Where(j => j.Outputs[0] != Licences.Page),
            .. new PagePictures(sources).Jobs(),
            .. sources.Copies("scenario", "Scenario/", "*.txt"),
            .. Atlases(),
            .. Pictures(),
            .. both.Concat(builtInAlone).SelectMany(b => Directory.EnumerateFiles(parts, b.Delivered).Select(f => Job.Copy(f, $"Resources/{b.BuiltIn}{Path.GetFileName(f)}"))),
            .. Bundles.Pack(parts, [.. builtInAlone.SelectMany(b => Directory.EnumerateFiles(parts, b.Delivered))]),
        ]);
        content.Run([Bundles.Version(Bundles.In(content))]);
        content.Run([Bundles.List(Bundles.In(content))]);
        content.Finish();
        var icon = new Workshop(Path.Combine(artifacts, "icon"));
        icon.Run([ProgramIcon.Make(sources.At("pictures/Atlas/Mascots/mofu_icon.svg"))]);
        icon.Finish();
        File.WriteAllLines(Path.Combine(artifacts, "places.tsv"), tables.Places());
        foreach (string warning in uses.Missing(tables, output, parts)) Console.WriteLine(warning);
        return delivery.Made + content.Made;
    }

    /// <summary>What the game would stumble over, or leave out without a word.</summary>
    public static IReadOnlyList<ContentError> Faults(SourceFolder sources) =>
    [
        .. Song.Faults(sources),
        .. from file in sources.Files("Resources/Csv")
           let text = File.ReadAllText(file)
           where !text.EndsWith('\n')
           select new ContentError(file, "the last line needs a line break", text.Count('\n') + 1),
        .. from file in sources.Files("scenario", "*.txt").Concat(sources.Files("pages", "*.html"))
           where !Utf8.IsValid(File.ReadAllBytes(file))
           select new ContentError(file, NotUnicode),
    ];

    /// <summary>The idols' own voices come by download alone.</summary>
    IEnumerable<Job> Sounds() => sources.Copies("sounds", "Resources/Sound/", "*.ogg").Where(j =>
        !j.Outputs[0].Contains("/Voice/") || uses.Ask(j.Outputs[0]["Resources/".Length..^".ogg".Length]));

    /// <summary>Only what something names is built.</summary>
    IEnumerable<Job> Atlases() =>
        from files in sources.Files("pictures/Atlas").GroupBy(f => Path.GetFileName(Path.GetDirectoryName(f)!))
        let folder = Sharpness(files.Key)
        let path = "Atlas/" + folder.Name
        where uses.Ask(path)
        select AtlasMaker.Make("Resources/" + path, folder.Scale, !shaded.Contains(path), [.. files], () =>
            files.AsParallel().Select(f => new AtlasMaker.Piece(Name(f), Canvas.Draw(Drawing.Of(f), folder.Scale), Drawing.Of(f).Border)));

    IEnumerable<Job> Pictures() =>
        from file in sources.Files("pictures/Picture")
        let path = Path.ChangeExtension(sources.Below("pictures", file), null)
        where uses.Ask(path)
        select new Job([$"Resources/{path}@{Scale}x.png"], [file], "", to => PaletteFile.Save(Canvas.Draw(Drawing.Of(file), Scale), to[0]));
}
