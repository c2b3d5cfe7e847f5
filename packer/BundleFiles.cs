using System.Text;
using System.Text.RegularExpressions;
using SkiaSharp;
using static Velmira.Packer.SourceFolder;

namespace Velmira.Packer;

/// <summary>The files inside the bundles, in a folder for each bundle: pictures that the master tables name, voices and songs.</summary>
public sealed partial class BundleFiles(SourceFolder sources, GameTables tables, TextPainter textPainter)
{
    /// <summary>The bundle of voices and effects that are looked for by name alone.</summary>
    const string MainBundle = "Main_native";

    /// <summary>The icon of an unknown card and of an empty place in a team.</summary>
    const string PlaceholderIcon = "xx_yy_zz_99";

    const int IconsPerAtlas = 90, Scale = 2;

    /// <summary>Collected pictures come enciphered, like cards.</summary>
    const string EncryptedBundle = "GalleryArt";

    /// <summary>Collections show small copies of their pictures.</summary>
    static readonly Dictionary<string, string> thumbnailBundles = new() { [EncryptedBundle] = "GalleryThumbnail", ["SoundJacket"] = "SoundJacketThumbnail" };

    const float ThumbnailScale = 0.4f;

    static readonly string encryptionKey = Settings.DataKey + Settings.DataVector;

    readonly CardPainter cards = new(sources.At("pictures/cards"), sources.At("pictures/Atlas/Common"), textPainter);

    public IEnumerable<Job> CreateJobs() =>
    [
        .. CreateCardJobs(), .. CreateIconJobs(), .. CreatePictureJobs(), .. CreateSpeakerJobs(), .. CreateTitleJobs(), .. CreateSoundJobs(),
        .. sources.CreateCopyJobs("bundles", ""),
        .. sources.Files("Resources/BundlePrefab").Select(f => Job.Copy(f, $"{Name(f)}/{Path.GetFileName(f)}")),
    ];

    IEnumerable<Job> CreateCardJobs()
    {
        IReadOnlyList<Row> rows = tables["masterCard"];
        foreach (Row row in rows.DistinctBy(r => r["cardimage_path"]))
        {
            (string path, string subject, bool hasBestFrame) = ParsePictureName(row, "cardimage_path");
            string recipe = cards.GetRecipe(subject);
            yield return new([$"Card/{path}.bytes"], cards.GetLayerFiles(subject), recipe + encryptionKey, to => SaveEncrypted(PalettePng.Write(cards.Card(subject, hasBestFrame, small: false)), to[0]));
            yield return new([$"CardSmall/{path}_S.png"], cards.GetLayerFiles(subject), recipe, to => PalettePng.Save(cards.Card(subject, hasBestFrame, small: true), to[0]));
        }
        var fullImages = rows.Select(r => ParsePictureName(r, "fullimage_path")).Concat(tables["masterCharacter"].Select(r => ParsePictureName(r, "image_path")));
        foreach ((string path, string body, _) in fullImages.DistinctBy(s => s.Path))
            yield return new([$"Character/{path}.bytes"], [cards.GetBodyFile(body)], encryptionKey, to => SaveEncrypted(PalettePng.Write(cards.Body(body)), to[0]));
    }

    IEnumerable<Job> CreateIconJobs()
    {
        string[] inputs = [.. sources.Files("pictures/cards"), .. sources.Files("pictures/Atlas/Common", "c*_*.svg")];
        string[] boardItems = FindBoardItems(), itemIcons = [.. sources.Files("pictures/delivery/EtcIcon"), .. boardItems];
        string emptySlot = sources.At("pictures/Atlas/Cards/card_plus.svg");
        var icons = tables["masterCard"].DistinctBy(r => r["iconimage_path"]).Select(r => (Name: r["iconimage_path"], Recipe: $"{r["rarity"]} {r["charm"]}", Draw: (Func<SKBitmap>)(() =>
            cards.Icon(ParsePictureName(r, "iconimage_path").Of, int.Parse(r["rarity"]), int.Parse(r["charm"])))));
        return
        [
            .. icons.Append((PlaceholderIcon, "", () => Canvas.Draw(SvgImage.Load(emptySlot), Scale))).Chunk(IconsPerAtlas).Select((some, i) =>
                AtlasPacker.CreateJob($"CardIcon/CHA_card_icon_{i + 1:00}", Scale, usePalette: true, [.. inputs, emptySlot], () => some.AsParallel().Select(icon => new AtlasPacker.Piece(icon.Name, icon.Draw())))
                    with { Recipe = string.Join('\n', some.Select(icon => $"{icon.Name} {icon.Recipe}")) }),
            AtlasPacker.CreateJob("EtcIcon/EtcIcons", Scale, usePalette: true, itemIcons, () => itemIcons.Select(f => new AtlasPacker.Piece(Name(f), Canvas.Draw(SvgImage.Load(f), Scale)))),
            .. boardItems.Select(f => CreatePictureJob("EtcIcon", f, Scale)),
        ];
    }

    /// <summary>Items that also fall in the puzzle are drawn once, for its atlas.</summary>
    string[] FindBoardItems()
    {
        HashSet<string> items = [.. tables["masterItem"].Select(r => r["image_path"])];
        return [.. sources.Files("pictures/Atlas/Stage").Where(f => items.Contains(Name(f)))];
    }

    IEnumerable<Job> CreatePictureJobs() =>
        from file in sources.Files("pictures/delivery")
        let folder = ParseScale(Path.GetDirectoryName(sources.GetRelativePath("pictures/delivery", file))!)
        select CreatePictureJob(folder.Name, file, folder.Scale);

    /// <summary>Who speaks from the wings of a story has the face of a piece on the name plate.</summary>
    IEnumerable<Job> CreateSpeakerJobs() => sources.Files("pictures/Atlas/CharacterPiece", "PZL_chara_????_0?.svg")
        .Append(sources.At("pictures/Atlas/Mascots/mofu_icon.svg")).Select(f => CreatePictureJob(Bundles.StoryBundle, f, Scale));

    /// <summary>The game reads most of these as bytes, so their names carry no scale.</summary>
    static Job CreatePictureJob(string bundle, string file, int scale) =>
        new([$"{bundle}/{Name(file)}.png"], [file], $"{scale}", to => PalettePng.Save(Canvas.Draw(SvgImage.Load(file), scale), to[0]));

    IEnumerable<Job> CreateTitleJobs()
    {
        var maker = new TitlePainter(sources.At("pictures/grounds"), cards, textPainter);
        foreach (Row row in tables.Titles)
        {
            (string bundle, string name, string background, string idols, string text) = (row["bundle"], row["name"], row["ground"], row["idols"], row["text"]);
            Job Title(string file, float size, string recipe, Action<byte[], string> save) => new([file], maker.GetLayerFiles(background, idols), $"{background}\t{idols}\t{text}\t{recipe}",
                to => save(PalettePng.Write(maker.Title(background, idols, text, size)), to[0]));

            yield return bundle == EncryptedBundle
                ? Title($"{bundle}/{name}.bytes", 1, encryptionKey, SaveEncrypted)
                : Title($"{bundle}/{name}.png", 1, "", Save);
            if (thumbnailBundles.TryGetValue(bundle, out string? thumbnailBundle)) yield return Title($"{thumbnailBundle}/{name}_S.png", ThumbnailScale, "", Save);
        }
        static void Save(byte[] data, string file) => File.WriteAllBytes(file, data);
    }

    IEnumerable<Job> CreateSoundJobs() =>
    [
        .. sources.CreateCopyJobs("sounds/Voice", MainBundle + "/", "VO_EX_*"),
        .. sources.CreateCopyJobs("sounds/Voice", "SoundVoice/", "VO_????_??.ogg"),
        .. sources.Files("songs", "*.csv").Select(f => Job.Copy(f, $"RhythmScore/{Path.GetFileName(f)}")),
        .. sources.Files("songs", "*.ogg").Select(f => new Job([$"{Song.GetBundle(f)}/{Name(f).ToLowerInvariant()}.bytes"], [f], encryptionKey, to =>
            SaveEncrypted(Bundles.Zip(f), to[0]))),
    ];

    static void SaveEncrypted(byte[] data, string file) =>
        File.WriteAllBytes(file, Rijndael256.Encrypt(data, Encoding.UTF8.GetBytes(Settings.DataKey), Encoding.UTF8.GetBytes(Settings.DataVector)));

    /// <summary>
    /// Whom a card picture shows: "CHA_icon_0001_a2" is the last step, with the best frame, of costume "0001_a";
    /// "CHA_full_0001" stands for the first costume, "CHA_icon_note1" for the material "note1".
    /// </summary>
    (string Path, string Of, bool Best) ParsePictureName(Row row, string column)
    {
        Match name = PictureNamePattern().Match(row[column]);
        if (!name.Success) throw row.Error($"{column}: {row[column]} is no name of a card picture");
        string subject = name.Groups["of"].Value;
        if (subject.All(char.IsDigit)) subject += "_a";
        if (!File.Exists(cards.GetBodyFile(subject)) && !File.Exists(sources.At($"pictures/cards/materials/{subject}.svg"))) throw row.Error($"{column}: pictures/cards has neither a body nor a material {subject}");
        return (row[column], subject, name.Groups["step"].Value == "2");
    }

    [GeneratedRegex(@"^CHA_(card|icon|full)_((?<of>\d{4}_[a-z])(?<step>\d?)|(?<of>\w+))$")]
    private static partial Regex PictureNamePattern();
}
