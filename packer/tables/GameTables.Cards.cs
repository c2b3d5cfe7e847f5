using System.Globalization;
using System.Text.RegularExpressions;
using net;

namespace Velmira.Packer;

/// <summary>
/// Tables of idols, cards and bots. Each row of cards.tsv is a costume with three cards, called steps: the initial card
/// and its two evolutions.
/// </summary>
public sealed partial class GameTables
{
    const int StepCount = 3;

    /// <summary>Suffix of card images with a rainbow frame, which is the best one.</summary>
    public const string BestFrameSuffix = "2";

    void AddCards()
    {
        List<Row> rarities = ReadTable("rarities", "masterRarity", "like_point_min", "like_point_max", "ribbons");

        // These columns of an idol are copied to all of her cards.
        string[] cardColumns = ["description", "unique_scaling", "left_position_x", "left_position_y", "left_scaling",
            "center_position_x", "center_position_y", "center_scaling", "right_position_x", "right_position_y", "right_scaling"];
        List<Row> characters = ReadTable("characters", "masterCharacter", ["friends", "birthday_card_id", .. cardColumns]);
        tables["masterRarity"] = rarities;
        tables["masterCharacter"] = characters;

        ForEachCollectingErrors(cards, card =>
        {
            if (!CardIdPattern().IsMatch(card["id"])) throw card.Error($"invalid id \"{card["id"]}\". Use an id like crd_11_0001: crd_, a digit or letter for the costume, 1, and the idol's number");

            string idol = GetIdolNumber(card), costume = GetCostume(card);
            char groupCode = card["id"]["crd_".Length];
            Row character = FindRow(characters, "id", $"chr_{idol}", card);
            Row cardClass = FindRow(classes, "class", card["class"], card);

            Row common = card.WithDefaults(cardClass).WithDefaults(character).With([
                ("character_id", character["id"]), ("group_id", $"grp_{groupCode}_{idol}"),
                ("fullimage_path", $"CHA_full_{costume}"), ("voice_id", $"VO_{idol}_10"),
                .. GetFriendColumns(character, characters, cardClass),
            ]);

            for (int step = 1; step <= StepCount; step++) AddCardStep(card, common, character, costume, step);
        });
    }

    /// <param name="card">The row from cards.tsv.</param>
    /// <param name="common">The columns that are the same for all steps.</param>
    void AddCardStep(Row card, Row common, Row character, string costume, int step)
    {
        const int MaxRarityOfSR = 9;
        string rarityName = card["class"] + new string('+', step - 1);
        Row rarity = FindRow(tables["masterRarity"], "name", rarityName, card);

        bool isLastStep = step == StepCount;
        string id = GetStepId(card, step);
        string nextId = isLastStep ? "" : GetStepId(card, step + 1);

        // Cards above class SR already have the best frame in all steps.
        bool getsBestFrame = isLastStep && int.Parse(rarity["rarity"]) <= MaxRarityOfSR;
        string frameSuffix = getsBestFrame ? BestFrameSuffix : "";
        string iconSuffix = step > 1 ? $"{step - 1}" : "";

        Add("masterCard", common.With(
            ("id", id), ("evolution_card_id", nextId), ("rarity", rarity["rarity"]), ("display_order", $"{step}"),
            ("name", $"[{common["coordinate"]}]{character["name"]}{new string('＋', step - 1)}"),
            ("like_point_min", rarity["like_point_min"]), ("like_point_max", rarity["like_point_max"]),
            ("cardimage_path", $"CHA_card_{costume}{frameSuffix}"), ("iconimage_path", $"CHA_icon_{costume}{iconSuffix}")));
        if (isLastStep) return;

        // Each charm has its own ribbon, such as crd_71_1002.
        string ribbonId = $"crd_7{character["charm"]}_1002";
        var ribbons = Enumerable.Range(1, int.Parse(rarity["ribbons"])).Select(i => ($"item{i}_id", ribbonId));
        Add("masterEvolution", card.CreateRow([("card_id", id), ("evolution_card_id", nextId), .. ribbons]));
    }

    /// <summary>
    /// Adds the cards that lessons and evolutions consume. Friend tickets belong to an idol, all other materials to the
    /// shopkeeper.
    /// </summary>
    void AddMaterials() => ForEachCollectingErrors(ReadTable("materials", "masterCard"), material =>
    {
        Row character = FindRow(tables["masterCharacter"], "id", $"chr_{GetIdolNumber(material)}", material);
        string groupId = "grp" + material["id"]["crd".Length..];
        Add("masterCard", material.WithDefaults(character).With(("character_id", character["id"]), ("group_id", groupId), ("display_order", "1")));
    });

    /// <summary>Returns the idol's number, which is at the end of the ids of idols, cards and materials.</summary>
    static string GetIdolNumber(Row row) => row["id"][^4..];

    /// <summary>Returns the name of the costume that a card shows, such as 0001_a.</summary>
    static string GetCostume(Row card) => $"{GetIdolNumber(card)}_{card["costume"]}";

    /// <summary>Returns the id of a card's step. Step 2 of crd_11_0001 is crd_12_0001.</summary>
    static string GetStepId(Row card, int step) => $"{card["id"][..5]}{step}{card["id"][6..]}";

    /// <summary>
    /// Returns the columns for idols whose pieces give this card a bonus. Idols from the same unit give a larger bonus.
    /// </summary>
    static IEnumerable<(string, string)> GetFriendColumns(Row character, List<Row> characters, Row cardClass)
    {
        foreach ((int i, string id) in SplitWords(character["friends"]).Index())
        {
            bool isInSameUnit = FindRow(characters, "id", id, character)["brand"] == character["brand"];
            string relation = isInSameUnit ? "unit" : "friend";

            yield return ($"strong{i + 1}_character_id", id);
            yield return ($"strong{i + 1}_value_min", cardClass[relation + "_value_min"]);
            yield return ($"strong{i + 1}_value_max", cardClass[relation + "_value_max"]);
        }
    }

    /// <summary>
    /// Adds the idol units. Players get a bonus for tapping all members of a unit one after another during a fever. A
    /// team with all three members gets the unit's name. For the theater's units, whose members are listed in
    /// characters.tsv, a team needs only two members.
    /// </summary>
    void AddUnits() => ForEachCollectingErrors(ReadTable("units", "masterCombo", "members"), unit =>
    {
        string number = $"{GetIdNumber(unit, partIndex: ^1):0000}", name = unit["name"];
        List<Row> theaterIdols = tables["masterCharacter"].FindAll(c => c["brand"] == name);
        if (theaterIdols.Count > TeamRules.MemberCount) throw theaterIdols[^1].Error($"{name} already has {TeamRules.MemberCount} idols, which is a whole team");

        bool isTheaterUnit = theaterIdols.Count > 0;
        string[] members = isTheaterUnit ? [.. theaterIdols.Select(c => c["id"])] : SplitWords(unit["members"]);
        if (members.Length < 2) throw unit.Error("a unit needs at least two members");

        Add("masterCombo", unit.CreateRow([("id", $"cmb_{number}"), ("name", name), ("point", unit["point"]), .. members.Select((m, i) => ($"character{i + 1}_id", m))]));
        if (members.Length == 3) AddTeamName(TeamNameType.ThreeIdols, name);
        if (isTheaterUnit)
        {
            // In a team with two members of a larger unit, the third idol is a helper.
            string nameForTwo = members.Length == 2 ? name : FormatPhrase("unit with a helper", name);
            AddTeamName(TeamNameType.TwoIdols, nameForTwo);
        }

        void AddTeamName(int idType, string teamName) =>
            Add("masterTeamName", unit.CreateRow([
                ("id", $"tnm_{idType}_{number}"), ("id_type", $"{idType}"), ("name", teamName), .. members.Select((m, i) => ($"member{i + 1}_id", m)),
            ]));
    });

    /// <summary>
    /// Adds two login bonuses for each idol's birthday, because a bonus gives only one present a day. The server moves
    /// them to the current year. Their background shows the idol in the costume of the card that she gives.
    /// </summary>
    void AddBirthdays()
    {
        ForEachCollectingErrors(tables["masterCharacter"].Where(c => c["birthday_card_id"] != ""), idol =>
        {
            int idolNumber = GetIdNumber(idol, partIndex: ^1), bonusType = LoginBonusType.MinBirthday + idolNumber - 1;
            string imageName = $"LGB_birthday_{idolNumber:00}";
            Row card = FindRow(cards, "id", idol["birthday_card_id"], idol);

            AddTitle(idol, imageName, background: "login_birthday", GetCostume(card), text: "", bundle: "LoginBonusBg");
            AddBirthdayBonus(idol, imageName, $"lgb_{bonusType}_0001", card["id"], itemCount: "1");
            AddBirthdayBonus(idol, imageName, $"lgb_{bonusType}_0002", ItemIds.Stones, itemCount: "5");
        });
    }

    void AddBirthdayBonus(Row idol, string imageName, string bonusId, string itemId, string itemCount)
    {
        string date = ParseBirthday(idol).ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);
        Add("masterLoginBonus", idol.CreateRow(
            ("id", bonusId), ("title", FormatPhrase("birthday", idol["name"])), ("bonus_count", "1"),
            ("message", FormatPhrase("birthday present", idol["name"])), ("image_path", imageName), ("sound_path", "VO_EX_006"),
            ("open_at", $"{date} 00:00:00"), ("close_at", $"{date} 23:59:59")));
        Add("masterLoginBonusReward", idol.CreateRow(("login_bonus_id", bonusId), ("count", "1"), ("item_id", itemId), ("item_count", itemCount)));
    }

    /// <summary>Returns the birthday in a fixed non-leap year. The server moves it to the current year.</summary>
    static DateTime ParseBirthday(Row idol)
    {
        // Parse the date in a leap year, because February 29 would be invalid in other years.
        if (DateTime.TryParseExact($"2028/{idol["birthday"]}", "yyyy/M月d日", CultureInfo.InvariantCulture, DateTimeStyles.None, out DateTime birthday))
            return birthday.AddYears(-1);
        throw idol.Error($"invalid birthday \"{idol["birthday"]}\". Use a date like 5月11日");
    }

    /// <summary>Adds the bots and their teams.</summary>
    void AddBots()
    {
        string[] playerColumns = ["user_id", "user_code", "name", "comment", "rank", "leader_card_id", "sends_request"],
            teamColumns = ["user_id", "leader_level", "second_card_id", "second_level", "third_card_id", "third_level"];
        ForEachCollectingErrors(ReadTable("players", "server_player", [.. playerColumns, .. teamColumns]), player =>
        {
            Add("server_player", player.CreateRow(playerColumns.Select(c => (c, player[c]))));
            Add("server_player_team", player.CreateRow(teamColumns.Select(c => (c, player[c]))));
        });
    }

    static string[] SplitWords(string cell) => cell.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    [GeneratedRegex(@"^crd_[\da-z]1_\d{4}$")]
    private static partial Regex CardIdPattern();
}
