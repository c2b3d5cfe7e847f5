using System.Collections;
using System.Text.RegularExpressions;
using net;

namespace Velmira.Packer;

/// <summary>
/// Builds the tables for the game and the server. Some are copied from files with the same name. The others are
/// generated from more compact source tables.
/// </summary>
public sealed partial class GameTables
{
    static readonly Dictionary<string, string[]> MasterColumns = typeof(ResponseMasterGetList).GetFields().Where(f => typeof(IList).IsAssignableFrom(f.FieldType))
        .ToDictionary(f => f.Name, f => f.FieldType.GetGenericArguments()[0].GetFields().Select(c => c.Name).ToArray());

    readonly SourceFolder sources;
    readonly int season;
    readonly SortedDictionary<string, List<Row>> tables = new(StringComparer.Ordinal);
    readonly List<ContentError> errors = [];
    readonly List<Row> cards, classes;

    /// <summary>Text templates for generated names and messages.</summary>
    readonly Dictionary<string, string> phrases = [];

    /// <param name="season">The season to build, from 0 to <see cref="SeasonalContent.SeasonCount"/> - 1.</param>
    public GameTables(SourceFolder sources, int season = 0)
    {
        this.sources = sources;
        this.season = season;
        Titles = Table.Read(sources.At("pictures/titles.tsv"));

        // These tables are copied. The others are generated below.
        foreach (string name in sources.Files("tables", "*.tsv").Select(SourceFolder.Name))
        {
            if (MasterColumns.ContainsKey(name)) tables[name] = ReadTable(name, name);
            else if (name.StartsWith("server_")) tables[name] = Table.Read(GetFile(name), season);
        }

        cards = ReadTable("cards", "masterCard", "class", "costume", "no_gacha");
        classes = ReadTable("classes", "masterCard", "class", "unit_value_min", "unit_value_max", "friend_value_min", "friend_value_max",
            "event_effect_ratio", "friend_effect_ratio", "luck_effect_ratio", "effect_ratio");
        ForEachCollectingErrors(Table.Read(GetFile("phrases")), r => phrases.Add(r["name"], r["text"]));

        AddCards();
        AddMaterials();
        AddUnits();
        AddBirthdays();
        AddBots();
        AddStages();
        AddCollections();
        CheckStageSongs();
        AddScenarios();
        AddChapters();
        AddEvents();
        AddGachas();
        AddNews();
        CheckPictures();

        if (errors.Count > 0) throw new AggregateException(errors);
    }

    /// <summary>Builds the tables of all seasons. The first ones also contain the titles of the others.</summary>
    public static GameTables[] BuildSeasons(SourceFolder sources)
    {
        var first = new GameTables(sources);
        GameTables[] others = [.. Enumerable.Range(1, SeasonalContent.SeasonCount - 1).Select(season => new GameTables(sources, season))];

        foreach (GameTables other in others)
        {
            first.AddTitlesFrom(other);
            other.RemoveTablesIn(first);
        }

        return [first, .. others];
    }

    public IReadOnlyList<Row> this[string name] => tables[name];

    /// <summary>Returns a table's rows. In later seasons, it's empty if the first season's table applies.</summary>
    public IReadOnlyList<Row> Find(string name) => tables.GetValueOrDefault(name, []);

    /// <summary>One row for each image drawn by <see cref="TitlePainter"/>, from titles.tsv and other tables.</summary>
    public List<Row> Titles { get; }

    public IEnumerable<Job> CreateJobs() =>
        from table in tables
        let text = FormatTable(table.Key, table.Value)
        let sourceFiles = table.Value.Select(r => r.File).DefaultIfEmpty(GetFile(table.Key)).Distinct()
        let output = $"Tables/{SeasonalContent.GetTableFileName(table.Key, season)}.tsv"
        select new Job([output], [.. sourceFiles], text, outputs => File.WriteAllText(outputs[0], text));

    /// <summary>Returns the source file and line of each table row, so that the table check can report them.</summary>
    public IEnumerable<string> GetSourceLines() =>
        from table in tables
        where table.Value.Count > 0
        let header = (table.Value[0].File, Line: 1)
        let fileName = SeasonalContent.GetTableFileName(table.Key, season)
        from source in table.Value.Select(r => (r.File, r.Line)).Prepend(header).Index()
        select $"{fileName}\t{source.Index + 1}\t{sources.GetRelativePath("", source.Item.File)}\t{source.Item.Line}";

    void AddTitlesFrom(GameTables other)
    {
        var ownTitles = Titles.ToDictionary(GetPath);
        foreach (Row title in other.Titles)
        {
            if (!ownTitles.TryGetValue(GetPath(title), out Row? own)) Titles.Add(title);
            else if (GetContent(title) != GetContent(own)) throw title.Error($"{title["name"]} needs another name in season {other.season + 1}, because it looks different");
        }

        static string GetPath(Row title) => $"{title["bundle"]}/{title["name"]}";

        static string GetContent(Row title) => $"{title["background"]}\t{title["idols"]}\t{title["text"]}";
    }

    /// <summary>Removes all tables that are the same in the first season.</summary>
    void RemoveTablesIn(GameTables first)
    {
        string[] unchanged = [.. tables.Keys.Where(name => FormatTable(name, tables[name]) == FormatTable(name, first.tables[name]))];
        foreach (string name in unchanged) tables.Remove(name);
    }

    static string FormatTable(string name, List<Row> rows)
    {
        if (MasterColumns.TryGetValue(name, out string[]? columns)) return FormatMasterTable(rows, columns);
        // Server tables keep all columns.
        return FormatRows(rows, columns: rows.Count > 0 ? [.. rows[0].Columns] : []);
    }

    /// <summary>Formats a master table with its generated columns. Omits columns that are empty in all rows.</summary>
    static string FormatMasterTable(List<Row> rows, string[] knownColumns)
    {
        const string DataTypeColumn = "data_type";
        List<Row> completeRows = rows.ConvertAll(row =>
        {
            var itemTypes = GetItemTypes(row).Where(type => knownColumns.Contains(type.Column));
            return row.With([.. itemTypes, (DataTypeColumn, $"{DataType.InUse}")]);
        });

        string[] usedColumns = [.. knownColumns.Where(c => c == DataTypeColumn || completeRows.Exists(r => r.Find(c) != ""))];
        return FormatRows(completeRows, usedColumns);
    }

    static string FormatRows(List<Row> rows, string[] columns)
    {
        IEnumerable<IEnumerable<string>> lines = rows.Select(r => columns.Select(r.Find)).Prepend(columns);
        return string.Concat(lines.Select(cells => string.Join('\t', cells.Select(Quote)) + "\n"));
    }

    /// <summary>
    /// Returns the type column for each item column. The prefix of the item's id determines the type. Gallery pictures
    /// have no type column.
    /// </summary>
    static IEnumerable<(string Column, string Type)> GetItemTypes(Row row) =>
        from column in row.Columns
        where ItemColumnPattern().IsMatch(column) && row[column] != "" && !row[column].StartsWith("gal_")
        select (column[..^"id".Length] + "type", $"{GetItemType(row[column])}");

    static int GetItemType(string itemId) => itemId.Split('_')[0] switch
    {
        "pit" => ItemKind.SkillItem,
        "crd" => ItemKind.Card,
        "gap" => ItemKind.GalleryPart,
        "snd" => ItemKind.SoundPart,
        "evt" => ItemKind.EventItem,
        _ => ItemKind.Item,
    };

    /// <summary>
    /// Quotes a cell that starts and ends with quotation marks. Otherwise, the game would mistake them for those that
    /// spreadsheet programs add, and remove them.
    /// </summary>
    static string Quote(string cell) => cell is ['"', .., '"'] ? $"\"{cell.Replace("\"", "\"\"")}\"" : cell;

    string GetFile(string fileName) => sources.At($"tables/{fileName}.tsv");

    /// <param name="targetTable">
    /// The table to build from the file. If it's a master table, all of its columns are allowed.
    /// </param>
    /// <param name="extraColumns">Other columns that are allowed.</param>
    List<Row> ReadTable(string fileName, string targetTable, params string[] extraColumns)
    {
        List<Row> rows = Table.Read(GetFile(fileName), season);
        string[] allowedColumns = [.. MasterColumns.GetValueOrDefault(targetTable, []), .. extraColumns];
        IEnumerable<string> unknownColumns = rows.Take(1).SelectMany(r => r.Columns).Except(allowedColumns);
        errors.AddRange(unknownColumns.Select(c => new ContentError(GetFile(fileName), $"unknown column {c}")));

        HashSet<string> ids = [];
        List<Row> duplicates = rows.FindAll(r => r.Find("id") != "" && !ids.Add(r["id"]));
        errors.AddRange(duplicates.Select(r => r.Error($"duplicate id {r["id"]}")));

        // Most reward rows have no id, so compare whole rows. A duplicate would give the reward twice. Other tables may
        // repeat a row, for example to make an idol say a line more often.
        bool isRewardTable = fileName.EndsWith("Reward");
        if (isRewardTable) errors.AddRange(FindDuplicateRows(rows).Select(r => r.Error("duplicate row")));

        return [.. rows.Except(duplicates)];
    }

    /// <summary>Returns all rows that are identical to an earlier one.</summary>
    static IEnumerable<Row> FindDuplicateRows(List<Row> rows) =>
        rows.GroupBy(r => string.Join('\t', r.Columns.Select(r.Find))).SelectMany(identical => identical.Skip(1));

    /// <summary>Runs an action for each row. Collects errors, so that one build reports them all.</summary>
    void ForEachCollectingErrors(IEnumerable<Row> rows, Action<Row> action)
    {
        foreach (Row row in rows)
            try { action(row); }
            catch (Exception error) { errors.Add(error as ContentError ?? row.Error(error.Message)); }
    }

    /// <summary>Checks that all images exist and have unique names.</summary>
    void CheckPictures()
    {
        List<Row> layouts = Table.Read(sources.At("pictures/cards/cards.tsv"));
        HashSet<string> costumes = [], titles = [];
        ForEachCollectingErrors(layouts, layout =>
        {
            string costume = layout["card"];
            if (!costumes.Add(costume)) throw layout.Error($"duplicate card {costume}");

            RequirePicture(layout, $"cards/bodies/{costume}.svg");
            RequirePicture(layout, $"cards/backgrounds/{layout["background"]}.svg");
            RequirePicture(layout, $"cards/frames/{layout["frame"]}.svg");
            if (layout["crop"] is not ("full" or "scene" or "near")) throw layout.Error($"invalid crop \"{layout["crop"]}\". Use full, scene or near");
        });

        ForEachCollectingErrors(Titles, title =>
        {
            if (!titles.Add($"{title["bundle"]}/{title["name"]}")) throw title.Error($"duplicate picture {title["name"]}");
            if (title["background"] != "") RequirePicture(title, $"grounds/{title["background"]}.svg");
            foreach (string idol in SplitWords(title["idols"])) RequireCostume(title, idol);
        });

        ForEachCollectingErrors(tables["masterEvent"].Where(e => e.Find("detail_image_path") != ""),
            gameEvent => RequirePicture(gameEvent, $"delivery/Novel@1x/{gameEvent["detail_image_path"]}.svg"));
        ForEachCollectingErrors(cards, card => RequireCostume(card, GetCostume(card)));

        void RequireCostume(Row row, string costume)
        {
            RequirePicture(row, $"cards/bodies/{costume}.svg");
            if (!costumes.Contains(costume)) throw row.Error($"{costume} not found in pictures/cards/cards.tsv");
        }

        void RequirePicture(Row row, string picture)
        {
            if (!File.Exists(sources.At($"pictures/{picture}"))) throw row.Error($"pictures/{picture} not found");
        }
    }

    void Add(string table, Row row)
    {
        if (!tables.TryGetValue(table, out List<Row>? rows)) tables[table] = rows = [];
        rows.Add(row);
    }

    /// <param name="source">The row to report if nothing is found.</param>
    static Row FindRow(IEnumerable<Row> rows, string column, string value, Row source) =>
        rows.FirstOrDefault(r => r[column] == value) ?? throw source.Error($"{column} {value} not found");

    void AddBanner(Row row, string id, string imageName) => Add("masterBanner", row.CreateRow(("id", id), ("image_path", imageName)));

    void AddTitle(Row row, string name, string background, string idols, string text, string bundle = "Banner") =>
        Titles.Add(row.CreateRow(("bundle", bundle), ("name", name), ("background", background), ("idols", idols), ("text", text)));

    string FormatPhrase(string name, string argument) => phrases[name].Replace("{0}", argument);

    // In titles, "\n" is always a line break. "|" is a line break only on narrow banners.
    static string FormatForWideBanner(string title) => title.Replace("|", "");

    static string FormatForNarrowBanner(string title) => title.Replace("|", "\\n");

    static string ToPlainText(string title) => FormatForWideBanner(title).Replace("\\n", "");

    /// <summary>Returns a number from a row's id, such as 2 from "stg_01_0002".</summary>
    static int GetIdNumber(Row row, Index partIndex)
    {
        string[] parts = row["id"].Split('_');
        if (parts.Length > 1 && int.TryParse(parts[partIndex], out int number)) return number;
        throw row.Error($"invalid id \"{row["id"]}\". Use an id with numbers, like stg_01_0002");
    }

    [GeneratedRegex(@"^(?:.*_)?(?:item|gift)\d?_id$")]
    private static partial Regex ItemColumnPattern();
}
