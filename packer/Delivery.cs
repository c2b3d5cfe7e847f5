using System.Text;
using System.Text.RegularExpressions;
using SkiaSharp;
using static Velmira.Packer.SourceFolder;

namespace Velmira.Packer;

/// <summary>The files inside the bundles, in a folder for each bundle: pictures that the master tables name, voices and songs.</summary>
public sealed partial class Delivery(SourceFolder sources, GameTables tables, Lettering letters)
{
    /// <summary>The bundle of voices and effects that are looked for by name alone.</summary>
    const string Main = "Main_native";

    /// <summary>The icon of an unknown card and of an empty place in a team.</summary>
    const string NoCard = "xx_yy_zz_99";

    const int IconsInAtlas = 90, Scale = 2;

    /// <summary>Collected pictures come enciphered, like cards.</summary>
    const string Enciphered = "GalleryArt";

    /// <summary>Collections show small copies of their pictures.</summary>
    static readonly Dictionary<string, string> thumbnails = new() { [Enciphered] = "GalleryThumbnail", ["SoundJacket"] = "SoundJacketThumbnail" };

    const float ThumbnailSize = 0.4f;

    static readonly string enciphered = Settings.DataKey + Settings.DataVector;

    readonly CardMaker cards = new(sources.At("pictures/cards"), sources.At("pictures/Atlas/Common"), letters);

    public IEnumerable<Job> Parts() =>
    [
        .. CardPictures(), .. Icons(), .. Drawn(), .. Speakers(), .. Titles(), .. Sounds(),
        .. sources.Copies("bundles", ""),
        .. sources.Files("Resources/BundlePrefab").Select(f => Job.Copy(f, $"{Name(f)}/{Path.GetFileName(f)}")),
    ];

    IEnumerable<Job> CardPictures()
    {
        IReadOnlyList<Row> rows = tables["masterCard"];
        foreach (Row row in rows.DistinctBy(r => r["cardimage_path"]))
        {
            (string path, string of, bool best) = Subject(row, "cardimage_path");
            string arrangement = cards.Arrangement(of);
            yield return new([$"Card/{path}.bytes"], cards.Layers(of), arrangement + enciphered, to => SaveEnciphered(PaletteFile.Write(cards.Card(of, best, small: false)), to[0]));
            yield return new([$"CardSmall/{path}_S.png"], cards.Layers(of), arrangement, to => PaletteFile.Save(cards.Card(of, best, small: true), to[0]));
        }
        var whole = rows.Select(r => Subject(r, "fullimage_path")).Concat(tables["masterCharacter"].Select(r => Subject(r, "image_path")));
        foreach ((string path, string body, _) in whole.DistinctBy(s => s.Path))
            yield return new([$"Character/{path}.bytes"], [cards.BodyFile(body)], enciphered, to => SaveEnciphered(PaletteFile.Write(cards.Body(body)), to[0]));
    }

    IEnumerable<Job> Icons()
    {
        string[] inputs = [.. sources.Files("pictures/cards"), .. sources.Files("pictures/Atlas/Common", "c*_*.svg")];
        string[] itemsOnBoard = ItemsOnBoard(), itemIcons = [.. sources.Files("pictures/delivery/EtcIcon"), .. itemsOnBoard];
        string emptyPlace = sources.At("pictures/Atlas/Cards/card_plus.svg");
        var icons = tables["masterCard"].DistinctBy(r => r["iconimage_path"]).Select(r => (Name: r["iconimage_path"], Recipe: $"{r["rarity"]} {r["charm"]}", Draw: (Func<SKBitmap>)(() =>
            cards.Icon(Subject(r, "iconimage_path").Of, int.Parse(r["rarity"]), int.Parse(r["charm"])))));
        return
        [
            .. icons.Append((NoCard, "", () => Canvas.Draw(Drawing.Of(emptyPlace), Scale))).Chunk(IconsInAtlas).Select((some, i) =>
                AtlasMaker.Make($"CardIcon/CHA_card_icon_{i + 1:00}", Scale, figures: true, [.. inputs, emptyPlace], () => some.AsParallel().Select(icon => new AtlasMaker.Piece(icon.Name, icon.Draw())))
                    with { Recipe = string.Join('\n', some.Select(icon => $"{icon.Name} {icon.Recipe}")) }),
            AtlasMaker.Make("EtcIcon/EtcIcons", Scale, figures: true, itemIcons, () => itemIcons.Select(f => new AtlasMaker.Piece(Name(f), Canvas.Draw(Drawing.Of(f), Scale)))),
            .. itemsOnBoard.Select(f => Picture("EtcIcon", f, Scale)),
        ];
    }

    /// <summary>Items that also fall in the puzzle are drawn once, for its atlas.</summary>
    string[] ItemsOnBoard()
    {
        HashSet<string> items = [.. tables["masterItem"].Select(r => r["image_path"])];
        return [.. sources.Files("pictures/Atlas/Stage").Where(f => items.Contains(Name(f)))];
    }

    IEnumerable<Job> Drawn() =>
        from file in sources.Files("pictures/delivery")
        let folder = Sharpness(Path.GetDirectoryName(sources.Below("pictures/delivery", file))!)
        select Picture(folder.Name, file, folder.Scale);

    /// <summary>Who speaks from the wings of a story has the face of a piece on the name plate.</summary>
    IEnumerable<Job> Speakers() => sources.Files("pictures/Atlas/CharacterPiece", "PZL_chara_????_0?.svg")
        .Append(sources.At("pictures/Atlas/Mascots/mofu_icon.svg")).Select(f => Picture(Bundles.OfStories, f, Scale));

    /// <summary>The game reads most of these as bytes, so their names carry no scale.</summary>
    static Job Picture(string bundle, string file, int scale) =>
        new([$"{bundle}/{Name(file)}.png"], [file], $"{scale}", to => PaletteFile.Save(Canvas.Draw(Drawing.Of(file), scale), to[0]));

    IEnumerable<Job> Titles()
    {
        var maker = new TitleMaker(sources.At("pictures/grounds"), cards, letters);
        foreach (Row row in tables.Titles)
        {
            (string bundle, string name, string ground, string idols, string text) = (row["bundle"], row["name"], row["ground"], row["idols"], row["text"]);
            Job Title(string file, float size, string recipe, Action<byte[], string> save) => new([file], maker.Layers(ground, idols), $"{ground}\t{idols}\t{text}\t{recipe}",
                to => save(PaletteFile.Write(maker.Title(ground, idols, text, size)), to[0]));

            yield return bundle == Enciphered
                ? Title($"{bundle}/{name}.bytes", 1, enciphered, SaveEnciphered)
                : Title($"{bundle}/{name}.png", 1, "", Save);
            if (thumbnails.TryGetValue(bundle, out string? small)) yield return Title($"{small}/{name}_S.png", ThumbnailSize, "", Save);
        }
        static void Save(byte[] data, string file) => File.WriteAllBytes(file, data);
    }

    IEnumerable<Job> Sounds() =>
    [
        .. sources.Copies("sounds/Voice", Main + "/", "VO_EX_*"),
        .. sources.Copies("sounds/Voice", "SoundVoice/", "VO_????_??.ogg"),
        .. sources.Files("songs", "*.csv").Select(f => Job.Copy(f, $"RhythmScore/{Path.GetFileName(f)}")),
        .. sources.Files("songs", "*.ogg").Select(f => new Job([$"{Song.Bundle(f)}/{Name(f).ToLowerInvariant()}.bytes"], [f], enciphered, to =>
            SaveEnciphered(Bundles.Zip(f), to[0]))),
    ];

    static void SaveEnciphered(byte[] data, string file) =>
        File.WriteAllBytes(file, Rijndael256.Encrypt(data, Encoding.UTF8.GetBytes(Settings.DataKey), Encoding.UTF8.GetBytes(Settings.DataVector)));

    /// <summary>
    /// Whom a card picture shows: "CHA_icon_0001_a2" is the last step, with the best frame, of costume "0001_a";
    /// "CHA_full_0001" stands for the first costume, "CHA_icon_note1" for the material "note1".
    /// </summary>
    (string Path, string Of, bool Best) Subject(Row row, string column)
    {
        Match name = PictureName().Match(row[column]);
        if (!name.Success) throw row.Fault($"{column}: {row[column]} is no name of a card picture");
        string of = name.Groups["of"].Value;
        if (of.All(char.IsDigit)) of += "_a";
        if (!File.Exists(cards.BodyFile(of)) && !File.Exists(sources.At($"pictures/cards/materials/{of}.svg"))) throw row.Fault($"{column}: pictures/cards has neither a body nor a material {of}");
        return (row[column], of, name.Groups["step"].Value == "2");
    }

    [GeneratedRegex(@"^CHA_(card|icon|full)_((?<of>\d{4}_[a-z])(?<step>\d?)|(?<of>\w+))$")]
    private static partial Regex PictureName();
}
