using System.Collections;
using System.Globalization;
using System.Reflection;
using net;

namespace Velmira.Server;

/// <summary>The tables that make the game's content, and the look-ups that its rules need.</summary>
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
    readonly HashSet<string> dated, mixed;

    public MasterData(string folder, DateTime firstDay, int season = 0)
    {
        Season = season;
        var tables = new TableFolder(folder, firstDay);
        foreach (FieldInfo list in typeof(ResponseMasterGetList).GetFields().Where(IsTable))
            list.SetValue(List, tables.Read(list.Name, list.FieldType.GetGenericArguments()[0]));
        Version = tables.Version();
        (dated, mixed) = (tables.Dated, tables.Mixed);
        foreach (MasterLoginBonus birthday in List.masterLoginBonus.Where(LoginBonuses.IsBirthday))
            MoveOn(birthday, firstDay);

        GachaRates = tables.Read<GachaRate>("server_gacha_rate").ToLookup(row => row.lottery_id);
        GachaPools = tables.Read<GachaPoolCard>("server_gacha_pool").ToLookup(row => (row.lottery_id, row.pool));
        OtherPlayers = tables.Read<OtherPlayer>("server_player");
        OtherTeams = ById(tables.Read<OtherTeam>("server_player_team"), row => row.user_id);
        // News is told once: what welcomed a player would else come again with every season.
        News = new TableFolder(folder, firstDay.AddDays(-Math.Max(0, season) * Calendar.Days)).Read<News>("server_news");
        StageParts = ById(tables.Read<StageParts>("server_stage_parts"), row => row.stage_id);
        start = ById(tables.Read<StartValue>("server_start"), row => row.name).ToDictionary(row => row.Key, row => row.Value.value);

        cards = ById(List.masterCard.Where(row => row.data_type == 1), row => row.id);
        items = ById(List.masterItem.Where(row => row.data_type == 1), row => row.id);
        stages = ById(List.masterStage.Where(row => row.data_type == 1), row => row.id);
        characters = ById(List.masterCharacter, row => row.id);
        missions = ById(List.masterMission.Where(row => row.data_type == 1), row => row.id);
        rarities = ById(List.masterRarity, row => row.rarity);
        userRanks = ById(List.masterUserRank, row => row.rank);
        levels = ById(List.masterCardLevel, row => (row.growth_type, row.level)).ToDictionary(row => row.Key, row => row.Value.exp);
        config = ById(List.masterGameConfig, row => row.name).ToDictionary(row => row.Key, row => row.Value.value);
    }

    public ResponseMasterGetList List { get; } = new();

    /// <summary>How often the calendar of events has begun anew.</summary>
    public int Season { get; }

    /// <summary>Another number whenever a table has changed.</summary>
    public int Version { get; }

    public ILookup<int, GachaRate> GachaRates { get; }

    public ILookup<(int Lottery, string Pool), GachaPoolCard> GachaPools { get; }

    public List<OtherPlayer> OtherPlayers { get; }

    /// <summary>The teams of the other players.</summary>
    public Dictionary<int, OtherTeam> OtherTeams { get; }

    public List<News> News { get; }

    public Dictionary<string, StageParts> StageParts { get; }

    public MasterCard? Card(string? id) => id == null ? null : cards.GetValueOrDefault(id);

    public MasterItem? Item(string? id) => id == null ? null : items.GetValueOrDefault(id);

    public MasterStage? Stage(string? id) => id == null ? null : stages.GetValueOrDefault(id);

    public MasterMission? Mission(string? id) => id == null ? null : missions.GetValueOrDefault(id);

    /// <summary>The missions in use.</summary>
    public IEnumerable<MasterMission> Missions => missions.Values;

    /// <summary>The stages in use, in the order of the table.</summary>
    public IEnumerable<MasterStage> Stages => stages.Values;

    public MasterRarity Rarity(MasterCard card) => rarities[card.rarity];

    public MasterUserRank? UserRank(int rank) => userRanks.GetValueOrDefault(rank);

    public string LuckGroup(MasterCard card) => characters.GetValueOrDefault(card.character_id)?.luck_group_id ?? "";

    /// <summary>Experience that a card of this rarity needs from the level before to this one.</summary>
    public int NeedExp(MasterRarity rarity, int level) =>
        levels.TryGetValue((rarity.growth_type, level), out int exp) ? exp : CardMath.GetNeedExp(level, rarity.base_exp);

    /// <summary>Whether an event, a vote, a gacha or an offer has dates of its own, and goes on when the calendar begins anew.</summary>
    public bool IsDated(string id) => dated.Contains(id);

    /// <summary>Whether it has dates and times counted from the first day: which comes first depends on when the player began.</summary>
    public bool MixesTimes(string id) => mixed.Contains(id);

    /// <summary>A game setting; the fallback where it is missing or no number.</summary>
    public int Config(string name, int fallback) =>
        int.TryParse(config.GetValueOrDefault(name), NumberStyles.AllowLeadingSign, null, out int value) ? value : fallback;

    /// <inheritdoc cref="Config(string, int)"/>
    public float Config(string name, float fallback) =>
        float.TryParse(config.GetValueOrDefault(name), out float value) ? value : fallback;

    /// <summary>One of the values a new player begins with; empty when there is none.</summary>
    public string Start(string name) => start.GetValueOrDefault(name, "");

    public static bool IsTable(FieldInfo field) => typeof(IList).IsAssignableFrom(field.FieldType);

    /// <summary>Birthdays come back: the row tells of the next one.</summary>
    static void MoveOn(MasterLoginBonus birthday, DateTime today)
    {
        DateTime open = JapanTime.Date(birthday.open_at), close = JapanTime.Date(birthday.close_at);
        int years = today.Year - close.Year;
        if (close.AddYears(years) < today)
            years++;
        (birthday.open_at, birthday.close_at) = (JapanTime.Text(open.AddYears(years)), JapanTime.Text(close.AddYears(years)));
    }

    /// <summary>Of rows with the same id the first counts.</summary>
    static Dictionary<TKey, T> ById<T, TKey>(IEnumerable<T> rows, Func<T, TKey> id) where TKey : notnull
    {
        var found = new Dictionary<TKey, T>();
        foreach (T row in rows)
            found.TryAdd(id(row), row);
        return found;
    }
}
