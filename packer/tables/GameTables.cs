using System.Collections;
using System.Text.RegularExpressions;
using net;

namespace Velmira.Packer;

/// <summary>
/// The tables that game and server read. Those that designers write as they are lie in a file of the same name; the others
/// are made of short ones, which hold each fact once.
/// </summary>
public sealed partial class GameTables
{
    /// <summary>What the tables can hold.</summary>
    static readonly Dictionary<string, string[]> columns = typeof(ResponseMasterGetList).GetFields().Where(f => typeof(IList).IsAssignableFrom(f.FieldType))
        .ToDictionary(f => f.Name, f => f.FieldType.GetGenericArguments()[0].GetFields().Select(c => c.Name).ToArray());

    readonly SourceFolder sources;
    readonly SortedDictionary<string, List<Row>> tables = new(StringComparer.Ordinal);
    readonly List<ContentError> faults = [];
    readonly List<Row> cards, classes;

    /// <summary>Words around a name or a number that the build puts in.</summary>
    readonly Dictionary<string, string> phrases = [];

    public GameTables(SourceFolder sources)
    {
        this.sources = sources;
        Titles = Table.Read(sources.At("pictures/titles.tsv"));
        foreach (string name in sources.Files("tables", "*.tsv").Select(SourceFolder.Name))
            if (columns.ContainsKey(name)) tables[name] = Read(name, name);
            else if (name.StartsWith("server_")) tables[name] = Table.Read(FileOf(name));
        cards = Read("cards", "masterCard", "class", "costume", "no_gacha");
        classes = Read("classes", "masterCard", "class", "unit_value_min", "unit_value_max", "friend_value_min", "friend_value_max",
            "event_effect_ratio", "friend_effect_ratio", "luck_effect_ratio", "effect_ratio");
        Each(Table.Read(FileOf("phrases")), r => phrases.Add(r["name"], r["text"]));
        Cards();
        Materials();
        Units();
        Birthdays();
        Players();
        Stages();
        Collections();
        Scenarios();
        Chapters();
        Events();
        Gachas();
        News();
        Pictures();
        if (faults.Count > 0) throw new AggregateException(faults);
    }

    public IReadOnlyList<Row> this[string name] => tables[name];

    /// <summary>Banners and other pictures with words: those of titles.tsv, and what has a title in another table.</summary>
    public List<Row> Titles { get; }

    public IEnumerable<Job> Jobs() =>
        from table in tables
        let text = Text(table.Value, columns.GetValueOrDefault(table.Key))
        select new Job([$"Tables/{table.Key}.tsv"], [.. table.Value.Select(r => r.File).DefaultIfEmpty(FileOf(table.Key)).Distinct()], text, to => File.WriteAllText(to[0], text));

    /// <summary>For each line of each table the file and the line where it is written, so that the table check can name them.</summary>
    public IEnumerable<string> Places() =>
        from table in tables
        where table.Value.Count > 0
        from place in table.Value.Select(r => (r.File, r.Line)).Prepend((table.Value[0].File, Line: 1)).Index()
        select $"{table.Key}\t{place.Index + 1}\t{sources.Below("", place.Item.File)}\t{place.Item.Line}";

    static string Text(List<Row> rows, string[]? known)
    {
        if (known != null) rows = rows.ConvertAll(r => r.With([.. Kinds(r).Where(k => known.Contains(k.Column)), ("data_type", "1")]));
        string[] used = known == null ? [.. rows.Take(1).SelectMany(r => r.Columns)] : [.. known.Where(c => c == "data_type" || rows.Exists(r => r.Find(c) != ""))];
        return string.Concat(rows.Select(r => used.Select(r.Find)).Prepend(used).Select(line => string.Join('\t', line.Select(Quoted)) + "\n"));
    }

    /// <summary>What kind of thing an item is, as its id tells. The picture of a stage is none.</summary>
    static IEnumerable<(string Column, string Kind)> Kinds(Row row) =>
        from column in row.Columns
        where ItemColumn().IsMatch(column) && row[column] != "" && !row[column].StartsWith("gal_")
        select (column[..^"id".Length] + "type", $"{row[column].Split('_')[0] switch
        {
            "pit" => ItemKind.SkillItem,
            "crd" => ItemKind.Card,
            "gap" => ItemKind.GalleryPart,
            "snd" => ItemKind.SoundPart,
            "evt" => ItemKind.EventItem,
            _ => ItemKind.Item,
        }}");

    /// <summary>Quotation marks around a whole cell would be taken for those of a spreadsheet.</summary>
    static string Quoted(string cell) => cell is ['"', .., '"'] ? $"\"{cell.Replace("\"", "\"\"")}\"" : cell;

    string FileOf(string source) => sources.At($"tables/{source}.tsv");

    /// <param name="table">The table that takes over all columns of the same name.</param>
    /// <param name="own">The other columns.</param>
    List<Row> Read(string source, string table, params string[] own)
    {
        List<Row> rows = Table.Read(FileOf(source));
        if (rows is [var row, ..])
            faults.AddRange(row.Columns.Except([.. columns.GetValueOrDefault(table, []), .. own]).Select(c => new ContentError(FileOf(source), $"nobody reads the column {c}")));
        HashSet<string> ids = [];
        List<Row> again = rows.FindAll(r => r.Find("id") is not "" and var id && !ids.Add(id));
        faults.AddRange(again.Select(r => r.Fault($"the id {r["id"]} occurs twice")));
        // Most rewards have no id, and would be given twice. What an idol says may stand twice: she says it more often.
        if (source.EndsWith("Reward"))
            faults.AddRange(rows.GroupBy(r => string.Join('\t', r.Columns.Select(r.Find))).SelectMany(same => same.Skip(1)).Select(r => r.Fault("the same line stands above")));
        return [.. rows.Except(again)];
    }

    /// <summary>Makes something of every row; what is wrong with one does not hide what is wrong with the next.</summary>
    void Each(IEnumerable<Row> rows, Action<Row> make)
    {
        foreach (Row row in rows)
            try { make(row); }
            catch (Exception fault) { faults.Add(fault as ContentError ?? row.Fault(fault.Message)); }
    }

    /// <summary>Whatever is to be drawn must be there, and have a name of its own.</summary>
    void Pictures()
    {
        List<Row> looks = Table.Read(sources.At("pictures/cards/cards.tsv"));
        HashSet<string> costumes = [], titles = [];
        Each(looks, look =>
        {
            if (!costumes.Add(look["card"])) throw look.Fault($"{look["card"]} has a line above");
            Need(look, $"cards/bodies/{look["card"]}.svg");
            Need(look, $"cards/backgrounds/{look["background"]}.svg");
            Need(look, $"cards/frames/{look["frame"]}.svg");
            if (look["crop"] is not ("full" or "scene" or "near")) throw look.Fault($"crop is full, scene or near, not \"{look["crop"]}\"");
        });
        Each(Titles, title =>
        {
            if (!titles.Add($"{title["bundle"]}/{title["name"]}")) throw title.Fault($"the picture {title["name"]} is made twice");
            if (title["ground"] != "") Need(title, $"grounds/{title["ground"]}.svg");
            foreach (string idol in Words(title["idols"])) NeedCostume(title, idol);
        });
        Each(cards, card => NeedCostume(card, $"{card["id"][^4..]}_{card["costume"]}"));

        void NeedCostume(Row row, string costume)
        {
            Need(row, $"cards/bodies/{costume}.svg");
            if (!costumes.Contains(costume)) throw row.Fault($"pictures/cards/cards.tsv has no line for {costume}");
        }

        void Need(Row row, string picture)
        {
            if (!File.Exists(sources.At($"pictures/{picture}"))) throw row.Fault($"there is no pictures/{picture}");
        }
    }

    void Add(string table, Row row)
    {
        if (!tables.TryGetValue(table, out List<Row>? rows)) tables[table] = rows = [];
        rows.Add(row);
    }

    /// <param name="asking">The row that names what is looked for.</param>
    static Row Find(IEnumerable<Row> rows, string column, string value, Row asking) =>
        rows.FirstOrDefault(r => r[column] == value) ?? throw asking.Fault($"there is no {column} {value}");

    void Banner(Row row, string id, string picture) => Add("masterBanner", row.Gives(("id", id), ("image_path", picture)));

    void Title(Row row, string name, string ground, string idols, string text, string bundle = "Banner") =>
        Titles.Add(row.Gives(("bundle", bundle), ("name", name), ("ground", ground), ("idols", idols), ("text", text)));

    string Phrase(string name, string about) => phrases[name].Replace("{0}", about);

    // In a title "\n" ends a line everywhere, "|" only where there is little room.
    static string Wide(string title) => title.Replace("|", "");

    static string Narrow(string title) => title.Replace("|", "\\n");

    static string Plain(string title) => Wide(title).Replace("\\n", "");

    /// <summary>Part of an id, such as 2 of "stg_01_0002".</summary>
    static int Number(Row row, Index part) =>
        row["id"].Split('_') is { Length: > 1 } parts && int.TryParse(parts[part], out int number) ? number : throw row.Fault($"the id \"{row["id"]}\" has no number there");

    [GeneratedRegex(@"^(?:.*_)?(?:item|gift)\d?_id$")]
    private static partial Regex ItemColumn();
}
