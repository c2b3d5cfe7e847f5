using System.Collections;
using System.Reflection;
using System.Text.RegularExpressions;
using net;

namespace Velmira.Server;

/// <summary>
/// Checks the master data for errors that would only show up in the game: missing ids, and values that break a screen,
/// block the player's progress, or promise rewards that can't be given. The rules for each table are in
/// TableCheck.Rules.cs.
/// </summary>
public sealed partial class TableCheck
{
    readonly List<string> errors = [];
    readonly Dictionary<string, HashSet<string>> ids = [];

    /// <summary>Maps each line of the built tables to the line in the source file that designers edit.</summary>
    readonly Dictionary<string, string> sources;

    /// <summary>The table and line number that each row was read from.</summary>
    readonly Dictionary<object, (string Table, int Line)> rowPlaces = new(ReferenceEqualityComparer.Instance);

    readonly TableReader reader;
    readonly MasterData tables;
    readonly ResponseMasterGetList master;
    readonly List<GachaRate> gachaRates;
    readonly List<GachaPoolCard> gachaPools;
    readonly List<Bot> bots;
    readonly List<BotTeam> teams;
    readonly List<News> news;
    readonly List<StagePanelRates> stageParts;
    readonly List<StartValue> start;

    TableCheck(string contentFolder, Dictionary<string, string> sources, int season)
    {
        this.sources = sources;
        string folder = Path.Combine(contentFolder, "Tables");
        tables = new MasterData(folder, DateTime.Today, season);
        master = tables.List;

        reader = new TableReader(folder, DateTime.Today, season);
        gachaRates = reader.Read<GachaRate>("server_gacha_rate");
        gachaPools = reader.Read<GachaPoolCard>("server_gacha_pool");
        bots = reader.Read<Bot>("server_player");
        teams = reader.Read<BotTeam>("server_player_team");
        news = reader.Read<News>("server_news");
        stageParts = reader.Read<StagePanelRates>("server_stage_parts");
        start = reader.Read<StartValue>("server_start");
    }

    /// <param name="contentFolder">The folder with the built content.</param>
    /// <param name="placesFile">
    /// Lists the source file and line for each line of the built tables. If null, errors refer to the built tables.
    /// </param>
    /// <returns>A line for each error, formatted like a compiler error. Empty if the content is playable.</returns>
    public static IReadOnlyList<string> FindErrors(string contentFolder, string? placesFile = null)
    {
        Dictionary<string, string> sources = placesFile == null ? [] : ReadSources(placesFile);
        var seasons = Enumerable.Range(0, SeasonalContent.SeasonCount);
        return [.. seasons.SelectMany(season => FindErrors(contentFolder, sources, season)).Distinct()];
    }

    static IReadOnlyList<string> FindErrors(string contentFolder, Dictionary<string, string> sources, int season)
    {
        TableCheck check;
        try
        {
            check = new TableCheck(contentFolder, sources, season);
        }
        catch (TableException unreadable)
        {
            return [FormatError(sources, unreadable.Table, unreadable.Line, unreadable.Error)];
        }

        check.CheckRows();
        if (check.errors.Count == 0)
        {
            check.CheckRules();
            check.CheckTexts(Path.Combine(contentFolder, "Pages"), new ScriptCheck(contentFolder, check.tables));
        }

        return check.errors;
    }

    static Dictionary<string, string> ReadSources(string placesFile) =>
        File.ReadLines(placesFile).Select(line => line.Split('\t'))
            .ToDictionary(cells => FormatLocation(cells[0], cells[1]), cells => $"{cells[2]}({cells[3]})");

    /// <summary>Checks that all referenced pages and stories exist and that the stories have no errors.</summary>
    void CheckTexts(string pages, ScriptCheck scripts)
    {
        foreach (MasterHelp help in master.masterHelp)
            Require(File.Exists(Path.Combine(pages, help.path.TrimStart('/'))), help, $"page {help.path.TrimStart('/')} not found");
        foreach (News newsItem in news)
            Require(File.Exists(Path.Combine(pages, $"information/{newsItem.id}.html")), newsItem, $"page information/{newsItem.id}.html not found");
        foreach (MasterEvent gameEvent in master.masterEvent)
        {
            string detailPage = $"information/event_detail/{gameEvent.id}.html";
            bool hasDetails = gameEvent.detail_description != "" || File.Exists(Path.Combine(pages, detailPage));
            // The game has no button for the details of other events.
            bool needsDetails = gameEvent.active_flag is EventKind.Songs or EventKind.ScoreAttack or EventKind.Ornaments or EventKind.Gathering;
            Require(hasDetails || !needsDetails, gameEvent, $"add a detail_description or the page {detailPage}");
        }

        foreach (MasterScenarioChapter chapter in master.masterScenarioChapter)
            Require(scripts.HasLabel(chapter.text_path), chapter, $"text_path: {chapter.text_path} not found in the scenarios");
        errors.AddRange(scripts.FindErrors());
    }

    /// <summary>
    /// Checks the rules for all tables: every row is active, ids are unique, and references to other rows are valid.
    /// </summary>
    void CheckRows()
    {
        (string Name, IList Rows)[] lists =
        [
            .. typeof(ResponseMasterGetList).GetFields().Where(MasterData.IsTable).Select(list => (list.Name, (IList)list.GetValue(master)!)),
            ("server_gacha_rate", gachaRates), ("server_gacha_pool", gachaPools), ("server_player", bots), ("server_player_team", teams),
            ("server_news", news), ("server_stage_parts", stageParts), ("server_start", start),
        ];

        foreach ((string table, IList rows) in lists)
            IndexRows(table, rows);
        foreach ((string table, IList rows) in lists)
            foreach (object row in rows)
                CheckRow(table, row);
    }

    /// <summary>Stores each row's id and line number.</summary>
    void IndexRows(string table, IList rows)
    {
        ids[table] = [];

        // Line 1 contains the column names.
        int line = 2;
        foreach (object row in rows)
        {
            rowPlaces[row] = (table, line);
            line++;
            if (GetId(row) is { } id)
                Require(ids[table].Add(id), row, "duplicate id");
        }
    }

    void CheckRow(string table, object row)
    {
        bool isActive = row.GetType().GetField("data_type") is null || GetNumber(row, "data_type") == DataType.InUse;
        Require(isActive, row, $"data_type must be {DataType.InUse}");

        foreach (FieldInfo column in row.GetType().GetFields())
        {
            if (column.FieldType != typeof(string) || column.GetValue(row) is not string { Length: > 0 } value)
                continue;

            CheckCountIfItem(row, column.Name);
            if (column.Name.EndsWith("_at"))
                CheckDate(row, column.Name, value);
            else if (GetTargetTables(table, column.Name, row) is { } targets)
                CheckReference(row, column.Name, value, targets);
        }
    }

    /// <summary>If the column contains the id of a price or reward, checks that its count is above 0.</summary>
    void CheckCountIfItem(object row, string column)
    {
        Match item = ItemIdColumn().Match(column);
        // clear_gift_count isn't used, because clear_gift_id refers to a gallery picture.
        bool isStagePicture = column == "clear_gift_id";
        if (!item.Success || isStagePicture)
            return;

        FieldInfo? count = row.GetType().GetField(item.Groups[1].Value + "_count");
        if (count != null)
            Require((int)count.GetValue(row)! > 0, row, $"{count.Name} must be above 0");
    }

    void CheckDate(object row, string column, string date)
    {
        long time = JapanTime.ParseUnixTime(date);
        Require(time > 0, row, $"{column}: invalid date \"{date}\". Use a date like 2018-04-01 15:00:00");
        if (time > 0 && column == "close_at")
            CheckOpensBefore(row, time);
    }

    void CheckOpensBefore(object row, long closingTime)
    {
        // The order of a fixed and a relative date depends on when the server was first started.
        if (tables.HasFixedAndRelativeDates(GetId(row) ?? ""))
            return;
        if (row.GetType().GetField("open_at")?.GetValue(row) is string { Length: > 0 } open)
            Require(JapanTime.ParseUnixTime(open) < closingTime, row, "closes before it opens");
    }

    /// <summary>Checks that one of the target tables contains the id.</summary>
    void CheckReference(object row, string column, string id, string[] targets)
    {
        string error = targets.Length == 0 ? "can't be a reward here" : $"not found in {string.Join(" or ", targets)}";
        Require(targets.Any(target => ids[target].Contains(id)), row, $"{column}: \"{id}\" {error}");
    }

    /// <summary>
    /// Returns the tables that the id in a column can refer to. At least one of them must contain it. Null if the
    /// column doesn't refer to another table.
    /// </summary>
    static string[]? GetTargetTables(string table, string column, object row)
    {
        if (column == "id")
            return null;

        switch (table, column)
        {
            case ("masterGacha", "image_path"): return ["masterBanner"];
            case ("masterStage", "clear_gift_id"): return ["masterGallery"];
            case ("masterAdvertisement", "condition_value"): return GetAdvertisedTable(((MasterAdvertisement)row).condition_value);
            case ("masterScenarioChapter", _) when column.StartsWith("condition"): return ["masterStage", "masterCard"];
            case ("masterEvolution", _): return ["masterCard"];
            case ("masterTeamName", _) when column.StartsWith("member"):
                bool containsCards = GetNumber(row, "id_type") == TeamNameType.ThreeCards;
                return containsCards ? ["masterCard"] : ["masterCharacter"];
        }

        if (ItemIdColumn().Match(column) is { Success: true } item)
            return GetAllowedItemTables(table, column, row, typeColumn: item.Groups[1].Value + "_type");
        if (column.EndsWith("banner_id"))
            return ["masterBanner"];

        // For example, "strong1_character_id" becomes "strong_character_id".
        string columnWithoutNumber = NumberInColumn().Replace(column, "_").TrimEnd('_');
        return columnWithoutNumber switch
        {
            "character_id" or "friend_character_id" or "leader_character_id" or "strong_character_id"
                or "panel_character_id" or "card_character_id" => ["masterCharacter"],
            "card_id" or "evolution_card_id" or "leader_card_id" or "second_card_id" or "third_card_id" => ["masterCard"],
            "skill_id" => ["masterSkill"],
            "dorama_id" => ["masterDorama"],
            "event_id" => ["masterEvent"],
            "stage_id" => ["masterStage"],
            "scenario_id" => ["masterScenario"],
            "title_id" => ["masterTitle"],
            "vote_id" => ["masterVote"],
            "gallery_id" => ["masterGallery"],
            "sound_collection_id" => ["masterSoundCollection"],
            "login_bonus_id" => ["masterLoginBonus"],
            "event_collection_reward_id" => ["masterEventCollectionReward"],
            "event_gather_ranking_id" => ["masterEventGatherRanking"],
            "item_condition_id" => ["masterPresentCondition"],
            _ => null,
        };
    }

    /// <summary>
    /// Returns the tables that the id in a price or reward column can refer to. Empty if this column can't contain an
    /// item of this type.
    /// </summary>
    /// <param name="typeColumn">
    /// The column with the <see cref="ItemKind"/>. Without it, the id is always an item.
    /// </param>
    static string[] GetAllowedItemTables(string table, string column, object row, string typeColumn)
    {
        string[] notAllowed = [];
        if (row.GetType().GetField(typeColumn) == null)
            return ["masterItem"];

        switch (GetNumber(row, typeColumn))
        {
            case ItemKind.Card:
                return ["masterCard"];
            // Panels aren't ordinary rewards. Players win picture panels by clearing stages and get music record panels
            // as stage gifts.
            case ItemKind.GalleryPart:
                return notAllowed;
            case ItemKind.SoundPart:
                bool isStageGift = table == "masterStage" && StageGiftColumn().IsMatch(column);
                return isStageGift ? ["masterSoundCollectionParts"] : notAllowed;
            default:
                return ["masterItem"];
        }
    }

    /// <summary>Returns the table for the id of an advertised bonus, gacha or event. Null for all other ads.</summary>
    static string[]? GetAdvertisedTable(string value) => value.Split('_')[0] switch
    {
        "lgb" => ["masterLoginBonus"],
        "gch" => ["masterGacha"],
        "evt" => ["masterEvent"],
        _ => null,
    };

    /// <summary>Reports an error in a row unless the condition holds.</summary>
    void Require(bool holds, object row, string error)
    {
        if (holds)
            return;

        (string table, int line) = rowPlaces[row];
        string errorWithId = GetId(row) is { } id ? $"{id}: {error}" : error;
        errors.Add(FormatError(sources, reader.GetFileName(table), line, errorWithId));
    }

    /// <summary>Reports an error that concerns a table as a whole, unless the condition holds.</summary>
    void Require(bool holds, string table, string error)
    {
        if (!holds)
            errors.Add(FormatError(sources, reader.GetFileName(table), 1, error));
    }

    static string FormatError(Dictionary<string, string> sources, string table, int line, string error)
    {
        string location = FormatLocation(table, $"{line}");
        return $"{sources.GetValueOrDefault(location, location)}: error CONTENT: {error}";
    }

    static string FormatLocation(string table, string line) => $"tables/{table}.tsv({line})";

    static string? GetId(object row) => row.GetType().GetField("id")?.GetValue(row)?.ToString();

    static int GetNumber(object row, string column) => row.GetType().GetField(column)?.GetValue(row) as int? ?? 0;

    /// <summary>Returns the number in a part of an id, or 0 if there is none. Part 1 of "chr_0002" is 2.</summary>
    static int ParseIdPart(string id, int part)
    {
        string[] parts = id.Split('_');
        return parts.Length > part && int.TryParse(parts[part], out int number) ? number : 0;
    }

    /// <summary>Matches price and reward columns, such as "item_id", "gift2_id" and "rank_a_first_gift_id".</summary>
    [GeneratedRegex(@"^((?:.*_)?(?:item|gift)\d?)_id$")]
    private static partial Regex ItemIdColumn();

    /// <summary>Matches the columns of masterStage that can contain a music record panel.</summary>
    [GeneratedRegex(@"^(gift\d|dorama_gift|perfect_gift)_id$")]
    private static partial Regex StageGiftColumn();

    [GeneratedRegex(@"\{\d\}")]
    private static partial Regex Placeholder();

    [GeneratedRegex(@"\d_?")]
    private static partial Regex NumberInColumn();
}
