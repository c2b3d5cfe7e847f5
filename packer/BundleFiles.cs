using System.Text;
using System.Text.RegularExpressions;
using SkiaSharp;
using static Velmira.Packer.SourceFolder;

namespace Velmira.Packer;

/// <summary>Creates the images, voices and songs for the download bundles. Each bundle has its own folder.</summary>
public sealed partial class BundleFiles(SourceFolder sources, GameTables tables, TextPainter textPainter)
{
    /// <summary>Bundle with the voice lines for menu screens, such as greetings.</summary>
    const string MainBundle = "Main_native";

    /// <summary>Icon for unknown cards and empty team slots.</summary>
    const string PlaceholderIcon = "xx_yy_zz_99";

    const int IconsPerAtlas = 90, Scale = 2;

    /// <summary>Bundle of the gallery images, which are encrypted like the card images.</summary>
    const string EncryptedBundle = "GalleryArt";

    /// <summary>Maps each image bundle to the bundle with its thumbnails.</summary>
    static readonly Dictionary<string, string> ThumbnailBundles = new() { [EncryptedBundle] = "GalleryThumbnail", ["SoundJacket"] = "SoundJacketThumbnail" };

    const float ThumbnailScale = 0.4f;

    const string FirstCostumeSuffix = "_a";

    static readonly string EncryptionKey = Settings.DataKey + Settings.DataVector;

    readonly CardPainter cards = new(sources.At("pictures/cards"), sources.At("pictures/Atlas/Common"), textPainter);

    public IEnumerable<Job> CreateJobs() =>
    [
        .. CreateCardJobs(), .. CreateCharacterJobs(), .. CreateCardIconJobs(), .. CreateItemIconJobs(),
        .. CreatePictureJobs(), .. CreateSpeakerIconJobs(), .. CreateEventPlaceJobs(), .. CreateTitleJobs(), .. CreateSoundJobs(),
        .. sources.CreateCopyJobs("bundles", ""),
        .. sources.Files("Resources/BundlePrefab").Select(f => Job.Copy(f, $"{Name(f)}/{Path.GetFileName(f)}")),
    ];

    IEnumerable<Job> CreateCardJobs()
    {
        foreach (Row row in tables["masterCard"].DistinctBy(r => r["cardimage_path"]))
        {
            (string path, string subject, bool hasBestFrame) = ParsePictureName(row, "cardimage_path");
            string[] layers = cards.GetLayerFiles(subject);
            string layout = cards.GetLayoutText(subject);

            yield return new([$"Card/{path}.bytes"], layers, Parameters: layout + EncryptionKey,
                outputs => SaveEncrypted(PalettePng.Write(cards.RenderCard(subject, hasBestFrame, small: false)), outputs[0]));

            yield return new([$"CardSmall/{path}_S.png"], layers, Parameters: layout,
                outputs => PalettePng.Save(cards.RenderCard(subject, hasBestFrame, small: true), outputs[0]));
        }
    }

    /// <summary>Creates the jobs that draw the idols alone, without a card frame or background.</summary>
    IEnumerable<Job> CreateCharacterJobs()
    {
        var cardImages = tables["masterCard"].Select(r => ParsePictureName(r, "fullimage_path"));
        var characterImages = tables["masterCharacter"].Select(r => ParsePictureName(r, "image_path"));
        foreach ((string path, string body, _) in cardImages.Concat(characterImages).DistinctBy(i => i.Path))
            yield return new([$"Character/{path}.bytes"], [cards.GetBodyFile(body)], Parameters: EncryptionKey,
                outputs => SaveEncrypted(PalettePng.Write(cards.RenderBody(body)), outputs[0]));
    }

    sealed record CardIcon(string Name, string Parameters, Func<SKBitmap> Draw);

    /// <summary>Creates the atlases with the icons of all cards, followed by the placeholder.</summary>
    IEnumerable<Job> CreateCardIconJobs()
    {
        string placeholderFile = sources.At("pictures/Atlas/Cards/card_plus.svg");
        var placeholder = new CardIcon(PlaceholderIcon, Parameters: "", () => Canvas.Draw(SvgImage.Load(placeholderFile), Scale));
        IEnumerable<CardIcon> cardIcons = tables["masterCard"].DistinctBy(r => r["iconimage_path"]).Select(CreateCardIcon);
        IEnumerable<CardIcon[]> atlases = cardIcons.Append(placeholder).Chunk(IconsPerAtlas);

        // Rebuild all atlases if any of these files changes.
        string[] inputs = [.. sources.Files("pictures/cards"), .. sources.Files("pictures/Atlas/Common", "c*_*.svg"), placeholderFile];

        foreach ((int i, CardIcon[] icons) in atlases.Index())
        {
            Job job = AtlasPacker.CreateJob($"CardIcon/CHA_card_icon_{i + 1:00}", Scale, usePalette: true, inputs, () => DrawIcons(icons));

            // Also rebuild the icons when the card table changes.
            string iconParameters = string.Join('\n', icons.Select(icon => $"{icon.Name} {icon.Parameters}"));
            yield return job with { Parameters = iconParameters };
        }

        static IEnumerable<AtlasPacker.Sprite> DrawIcons(CardIcon[] icons) =>
            icons.AsParallel().Select(icon => new AtlasPacker.Sprite(icon.Name, icon.Draw()));
    }

    CardIcon CreateCardIcon(Row card) => new(card["iconimage_path"], $"{card["rarity"]} {card["charm"]}", () =>
    {
        string subject = ParsePictureName(card, "iconimage_path").Subject;
        return cards.RenderIcon(subject, int.Parse(card["rarity"]), int.Parse(card["charm"]));
    });

    IEnumerable<Job> CreateItemIconJobs()
    {
        string[] boardItems = FindBoardItems();
        string[] icons = [.. sources.Files("pictures/delivery/EtcIcon"), .. boardItems];
        yield return AtlasPacker.CreateJob("EtcIcon/EtcIcons", Scale, usePalette: true, icons,
            () => icons.Select(f => new AtlasPacker.Sprite(Name(f), Canvas.Draw(SvgImage.Load(f), Scale))));
        foreach (string file in boardItems) yield return CreatePictureJob("EtcIcon", file, Scale);
    }

    /// <summary>
    /// Finds the images of items that also appear in the puzzle. Their source files are in the folder of the puzzle's
    /// atlas.
    /// </summary>
    string[] FindBoardItems()
    {
        HashSet<string> items = [.. tables["masterItem"].Select(r => r["image_path"])];
        return [.. sources.Files("pictures/Atlas/Stage").Where(f => items.Contains(Name(f)))];
    }

    IEnumerable<Job> CreatePictureJobs() =>
        from file in sources.Files("pictures/delivery")
        let folder = ParseScale(Path.GetDirectoryName(sources.GetRelativePath("pictures/delivery", file))!)
        select CreatePictureJob(folder.Name, file, folder.Scale);

    /// <summary>
    /// Creates the face icons that stories show on the name plate if the speaker is off-screen. The puzzle pieces use
    /// the same faces.
    /// </summary>
    IEnumerable<Job> CreateSpeakerIconJobs()
    {
        string[] idolFaces = sources.Files("pictures/Atlas/CharacterPiece", "PZL_chara_????_0?.svg");
        string mascotFace = sources.At("pictures/Atlas/Mascots/mofu_icon.svg");
        return idolFaces.Append(mascotFace).Select(f => CreatePictureJob(Bundles.StoryBundle, f, Scale));
    }

    /// <summary>
    /// Creates the backgrounds of event pages. They show places of the stories, whose images players may not have yet.
    /// </summary>
    IEnumerable<Job> CreateEventPlaceJobs() =>
        from place in tables["masterEvent"].Select(e => e.Find("detail_image_path")).Distinct()
        where place != ""
        select CreatePictureJob("Banner", sources.At($"pictures/delivery/Novel@1x/{place}.svg"), scale: 1);

    /// <summary>
    /// Creates an image. Its name has no scale suffix such as "@2x", because the game loads most of these images from
    /// raw bytes and would ignore the suffix.
    /// </summary>
    static Job CreatePictureJob(string bundle, string file, int scale) =>
        new([$"{bundle}/{Name(file)}.png"], [file], $"{scale}", outputs => PalettePng.Save(Canvas.Draw(SvgImage.Load(file), scale), outputs[0]));

    IEnumerable<Job> CreateTitleJobs()
    {
        var painter = new TitlePainter(sources.At("pictures/grounds"), cards, textPainter);
        foreach (Row title in tables.Titles)
        {
            string bundle = title["bundle"], name = title["name"];

            if (bundle == EncryptedBundle) yield return CreateJob(title, $"{bundle}/{name}.bytes", isEncrypted: true);
            else yield return CreateJob(title, $"{bundle}/{name}.png");

            if (ThumbnailBundles.TryGetValue(bundle, out string? thumbnailBundle))
                yield return CreateJob(title, $"{thumbnailBundle}/{name}_S.png", ThumbnailScale);
        }

        Job CreateJob(Row title, string output, float scale = 1, bool isEncrypted = false)
        {
            string background = title["background"], idols = title["idols"], text = title["text"];
            string parameters = $"{background}\t{idols}\t{text}\t{(isEncrypted ? EncryptionKey : "")}";
            return new([output], painter.GetLayerFiles(background, idols), parameters, outputs =>
            {
                byte[] image = PalettePng.Write(painter.Render(background, idols, text, scale));
                if (isEncrypted) SaveEncrypted(image, outputs[0]);
                else File.WriteAllBytes(outputs[0], image);
            });
        }
    }

    IEnumerable<Job> CreateSoundJobs() =>
    [
        .. sources.CreateCopyJobs("sounds/Voice", MainBundle + "/", "VO_EX_*"),
        .. sources.CreateCopyJobs("sounds/Voice", "SoundVoice/", "VO_????_??.ogg"),
        .. sources.Files("songs", "*.ogg").Select(CreateSongJob),
        .. sources.Files("songs", "*.ogg").SelectMany(CreateChartJobs),
    ];

    static Job CreateSongJob(string file)
    {
        string output = $"{Song.GetBundle(file)}/{Name(file).ToLowerInvariant()}.bytes";
        return new([output], [file], Parameters: EncryptionKey, outputs => SaveEncrypted(Bundles.Zip(file), outputs[0]));
    }

    static IEnumerable<Job> CreateChartJobs(string songFile) =>
        from chart in new SongCharts(new Song(songFile)).Create()
        let text = string.Concat(chart.Lines.Select(line => line + "\n"))
        select new Job([$"RhythmScore/{chart.Name}.csv"], [songFile], text, outputs => File.WriteAllText(outputs[0], text));

    static void SaveEncrypted(byte[] data, string file) =>
        File.WriteAllBytes(file, Rijndael256.Encrypt(data, Encoding.UTF8.GetBytes(Settings.DataKey), Encoding.UTF8.GetBytes(Settings.DataVector)));

    /// <summary>
    /// Parses the name of a card image. "CHA_card_0001_a2" shows costume "0001_a" after its last evolution, which adds
    /// the rainbow frame. "CHA_full_0001" shows the first costume of idol 0001, and "CHA_icon_note1" the material
    /// "note1".
    /// </summary>
    (string Path, string Subject, bool HasBestFrame) ParsePictureName(Row row, string column)
    {
        Match name = PictureNamePattern().Match(row[column]);
        if (!name.Success) throw row.Error($"{column}: invalid card picture {row[column]}");

        string subject = name.Groups["subject"].Value;
        if (subject.All(char.IsDigit)) subject += FirstCostumeSuffix;
        if (!File.Exists(cards.GetBodyFile(subject)) && !File.Exists(sources.At($"pictures/cards/materials/{subject}.svg")))
            throw row.Error($"{column}: {subject}.svg not found in pictures/cards/bodies or materials");

        bool hasBestFrame = name.Groups["step"].Value == GameTables.BestFrameSuffix;
        return (row[column], subject, hasBestFrame);
    }

    [GeneratedRegex(@"^CHA_(card|icon|full)_((?<subject>\d{4}_[a-z])(?<step>\d?)|(?<subject>\w+))$")]
    private static partial Regex PictureNamePattern();
}
