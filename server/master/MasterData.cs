using System.Collections;
using System.Globalization;
using System.Reflection;
using net;

namespace Velmira.Server;

/// <summary>The master data of a season, with lookups by id.</summary>
sealed class MasterData
{
    readonly Dictionary<string, MasterCard> cards;
    readonly Dictionary<string, MasterItem> items;
    readonly Dictionary<string, MasterStage> stages;
    readonly Dictionary<string, MasterCharacter> characters;
    readonly Dictionary<string, MasterMission> missions;
    readonly Dictionary<int, MasterRarity> rarities;
    readonly Dictionary<int, MasterUserRank> userRanks;
    readonly Dictionary<(int Growth, int Level), int> levels;
    readonly Dictionary<string, string> config, start;
    readonly HashSet<string> fixedDateIds, mixedDateIds;

    public MasterData(string folder, DateTime seasonStart, int season = 0)
    {
        Season = season;
        var tables = new TableReader(folder, seasonStart, season);
        List = ReadClientTables(tables);
        // Compute the version before reading the server's tables, because the game doesn't download those.
        Version = tables.ComputeVersion();

        fixedDateIds = tables.FixedDateIds;
        mixedDateIds = tables.IdsWithMixedDates;

        foreach (MasterLoginBonus birthday in List.masterLoginBonus.Where(LoginBonuses.IsBirthdayBonus))
            MoveToNextBirthday(birthday, seasonStart);

        GachaRates = tables.Read<GachaRate>("server_gacha_rate").ToLookup(row => row.lottery_id);
        GachaPools = tables.Read<GachaPoolCard>("server_gacha_pool").ToLookup(row => (row.lottery_id, row.pool));
        Bots = tables.Read<Bot>("server_player");
        BotTeams = IndexById(tables.Read<BotTeam>("server_player_team"), row => row.user_id);

        // Load the news with dates relative to the first season. Otherwise the welcome news would appear again in every
        // season.
        int pastSeasons = Math.Max(0, season);
        DateTime firstSeasonStart = seasonStart.AddDays(-pastSeasons * Calendar.DaysPerSeason);
        var newsReader = new TableReader(folder, firstSeasonStart, season);
        News = newsReader.Read<News>("server_news");
        mixedDateIds.UnionWith(newsReader.IdsWithMixedDates);

        StageParts = IndexById(tables.Read<StagePanelRates>("server_stage_parts"), row => row.stage_id);
        start = IndexById(tables.Read<StartValue>("server_start"), row => row.name).ToDictionary(row => row.Key, row => row.Value.value);

        cards = IndexById(List.masterCard.Where(row => row.IsInUse), row => row.id);
        items = IndexById(List.masterItem.Where(row => row.IsInUse), row => row.id);
        stages = IndexById(List.masterStage.Where(row => row.IsInUse), row => row.id);
        characters = IndexById(List.masterCharacter, row => row.id);
        missions = IndexById(List.masterMission.Where(row => row.IsInUse), row => row.id);
        rarities = IndexById(List.masterRarity, row => row.rarity);
        userRanks = IndexById(List.masterUserRank, row => row.rank);
        levels = IndexById(List.masterCardLevel, row => (row.growth_type, row.level)).ToDictionary(row => row.Key, row => row.Value.exp);
        config = IndexById(List.masterGameConfig, row => row.name).ToDictionary(row => row.Key, row => row.Value.value);
    }

    /// <summary>The tables that the game downloads.</summary>
    public ResponseMasterGetList List { get; }

    /// <summary>Number of the season, starting at 0. See <see cref="Calendar"/>.</summary>
    public int Season { get; }

    /// <summary>A hash of the tables in <see cref="List"/>.</summary>
    public int Version { get; }

    public ILookup<int, GachaRate> GachaRates { get; }

    public ILookup<(int Lottery, string Pool), GachaPoolCard> GachaPools { get; }

    public List<Bot> Bots { get; }

    /// <summary>The bots' teams, by user id.</summary>
    public Dictionary<int, BotTeam> BotTeams { get; }

    public List<News> News { get; }

    public Dictionary<string, StagePanelRates> StageParts { get; }

    public MasterCard? FindCard(string? id) => id == null ? null : cards.GetValueOrDefault(id);

    public MasterItem? FindItem(string? id) => id == null ? null : items.GetValueOrDefault(id);

    public MasterStage? FindStage(string? id) => id == null ? null : stages.GetValueOrDefault(id);

    public MasterMission? FindMission(string? id) => id == null ? null : missions.GetValueOrDefault(id);

    /// <summary>All active missions.</summary>
    public IEnumerable<MasterMission> Missions => missions.Values;

    /// <summary>All active stages, in table order.</summary>
    public IEnumerable<MasterStage> Stages => stages.Values;

    public MasterRarity GetRarity(MasterCard card) => rarities[card.rarity];

    public MasterUserRank? FindUserRank(int rank) => userRanks.GetValueOrDefault(rank);

    public string GetLuckGroup(MasterCard card) => characters.GetValueOrDefault(card.character_id)?.luck_group_id ?? "";

    /// <summary>
    /// Returns the experience that a card of this rarity needs to reach a level from the previous one.
    /// </summary>
    public int GetRequiredExp(MasterRarity rarity, int level) =>
        levels.TryGetValue((rarity.growth_type, level), out int exp) ? exp : CardMath.GetNeedExp(level, rarity.base_exp);

    /// <summary>Whether an event, vote, gacha or offer has only fixed dates. If so, it never repeats.</summary>
    public bool HasFixedDates(string id) => fixedDateIds.Contains(id);

    /// <summary>
    /// Whether a row has both fixed and relative dates. Depending on when the server was first started, the row may
    /// then close before it opens.
    /// </summary>
    public bool HasFixedAndRelativeDates(string id) => mixedDateIds.Contains(id);

    /// <summary>Returns a game setting, or the fallback if it's missing or not a number.</summary>
    public int GetSetting(string name, int fallback) =>
        int.TryParse(config.GetValueOrDefault(name), NumberStyles.AllowLeadingSign, null, out int value) ? value : fallback;

    public int GetSetting(GameSetting setting) => GetSetting(setting.Name, setting.Default);

    public float GetFloatSetting(GameSetting setting) =>
        float.TryParse(config.GetValueOrDefault(setting.Name), out float value) ? value : setting.Default;

    /// <summary>Returns one of the values that new players start with, or "" if there is none.</summary>
    public string GetStartValue(string name) => start.GetValueOrDefault(name, "");

    public static bool IsTable(FieldInfo field) => typeof(IList).IsAssignableFrom(field.FieldType);

    static ResponseMasterGetList ReadClientTables(TableReader tables)
    {
        var master = new ResponseMasterGetList();
        foreach (FieldInfo list in typeof(ResponseMasterGetList).GetFields().Where(IsTable))
            list.SetValue(master, tables.Read(list.Name, list.FieldType.GetGenericArguments()[0]));
        return master;
    }

    /// <summary>Moves a birthday's login bonus to the next birthday.</summary>
    static void MoveToNextBirthday(MasterLoginBonus birthday, DateTime today)
    {
        DateTime open = JapanTime.ParseDate(birthday.open_at), close = JapanTime.ParseDate(birthday.close_at);
        int years = today.Year - close.Year;
        if (close.AddYears(years) < today)
            years++;

        birthday.open_at = JapanTime.FormatDate(open.AddYears(years));
        birthday.close_at = JapanTime.FormatDate(close.AddYears(years));
    }

    /// <summary>If several rows have the same id, the first one is used.</summary>
    static Dictionary<TKey, T> IndexById<T, TKey>(IEnumerable<T> rows, Func<T, TKey> id) where TKey : notnull
    {
        var found = new Dictionary<TKey, T>();
        foreach (T row in rows)
            found.TryAdd(id(row), row);
        return found;
    }
}
