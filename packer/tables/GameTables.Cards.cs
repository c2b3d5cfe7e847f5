using System.Text.RegularExpressions;

namespace Velmira.Packer;

/// <summary>Idols, other players and their cards. Each line of cards.tsv is a costume: a card that grows in three steps.</summary>
public sealed partial class GameTables
{
    const int StepCount = 3;

    /// <summary>Up to SR the last step has a better frame; the cards above have the best from the beginning.</summary>
    const int MaxRarityOfSR = 9;

    void AddCards()
    {
        List<Row> rarities = ReadTable("rarities", "masterRarity", "like_point_min", "like_point_max", "ribbons");
        List<Row> characters = ReadTable("characters", "masterCharacter", "description", "friends", "birthday_card_id", "unique_scaling",
            "left_position_x", "left_position_y", "left_scaling", "center_position_y", "center_scaling", "right_position_x", "right_position_y", "right_scaling");
        (tables["masterRarity"], tables["masterCharacter"]) = (rarities, characters);
        ForEach(cards, card =>
        {
            if (!CardIdPattern().IsMatch(card["id"])) throw card.Error($"the id \"{card["id"]}\" is none like crd_11_0001: the kind of costume, 1 for the first step, the idol");
            string idol = card["id"][^4..], picture = $"{idol}_{card["costume"]}";
            Row character = FindRow(characters, "id", $"chr_{idol}", card), kind = FindRow(classes, "class", card["class"], card);
            Row all = card.WithDefaults(kind).WithDefaults(character).With([("character_id", character["id"]), ("group_id", $"grp_{card["id"][4]}_{idol}"),
                ("fullimage_path", $"CHA_full_{picture}"), ("voice_id", $"VO_{idol}_10"), .. GetFriendColumns(character, characters, kind)]);
            for (int step = 1; step <= StepCount; step++)
            {
                Row rarity = FindRow(rarities, "name", card["class"] + new string('+', step - 1), card);
                string id = GetStepId(card, step), next = step < StepCount ? GetStepId(card, step + 1) : "";
                bool isBest = step == StepCount && GetIdNumber(rarity, ^1) <= MaxRarityOfSR;
                Add("masterCard", all.With(("id", id), ("rarity", rarity["rarity"]), ("name", $"[{all["coordinate"]}]{character["name"]}{new string('＋', step - 1)}"),
                    ("display_order", $"{step}"), ("evolution_card_id", next), ("like_point_min", rarity["like_point_min"]), ("like_point_max", rarity["like_point_max"]),
                    ("cardimage_path", $"CHA_card_{picture}{(isBest ? "2" : "")}"), ("iconimage_path", $"CHA_icon_{picture}{(step > 1 ? step - 1 : "")}")));
                if (next != "")
                    Add("masterEvolution", card.CreateRow([("card_id", id), ("evolution_card_id", next),
                        .. Enumerable.Range(1, int.Parse(rarity["ribbons"])).Select(i => ($"item{i}_id", $"crd_7{character["charm"]}_1002"))]));
            }
        });
    }

    /// <summary>What is used up in lessons and for a new form. A ticket belongs to an idol, the rest to the shopkeeper.</summary>
    void AddMaterials() => ForEach(ReadTable("materials", "masterCard"), material =>
    {
        Row character = FindRow(tables["masterCharacter"], "id", $"chr_{material["id"][^4..]}", material);
        Add("masterCard", material.WithDefaults(character).With(("character_id", character["id"]), ("group_id", "grp" + material["id"]["crd".Length..]), ("display_order", "1")));
    });

    static string GetStepId(Row card, int step) => $"{card["id"][..5]}{step}{card["id"][6..]}";

    /// <summary>Pieces of some idols bring a card more ♥, most those of her own unit.</summary>
    static IEnumerable<(string, string)> GetFriendColumns(Row character, List<Row> characters, Row kind)
    {
        foreach ((int i, string id) in SplitWords(character["friends"]).Index())
        {
            string how = FindRow(characters, "id", id, character)["brand"] == character["brand"] ? "unit" : "friend";
            yield return ($"strong{i + 1}_character_id", id);
            yield return ($"strong{i + 1}_value_min", kind[how + "_value_min"]);
            yield return ($"strong{i + 1}_value_max", kind[how + "_value_max"]);
        }
    }

    /// <summary>
    /// Idols who belong together: their name as a team, and the bonus for their pieces one after another. The members of the
    /// theatre's own units stand in characters.tsv; two of them with somebody else have a name too.
    /// </summary>
    void AddUnits() => ForEach(ReadTable("units", "masterCombo", "members"), unit =>
    {
        string number = $"{GetIdNumber(unit, ^1):0000}", name = unit["name"];
        string[] unitMembers = [.. tables["masterCharacter"].Where(c => c["brand"] == name).Select(c => c["id"])], members = unitMembers.Length > 0 ? unitMembers : SplitWords(unit["members"]);
        if (members.Length < 2) throw unit.Error("has no members");
        Add("masterCombo", unit.CreateRow([("id", $"cmb_{number}"), ("name", name), ("point", unit["point"]), .. members.Select((m, i) => ($"character{i + 1}_id", m))]));
        if (members.Length == 3) AddTeamName(2, name);
        if (unitMembers.Length > 0) AddTeamName(3, members.Length == 2 ? name : FormatPhrase("unit with a helper", name));

        void AddTeamName(int kind, string teamName) =>
            Add("masterTeamName", unit.CreateRow([("id", $"tnm_{kind}_{number}"), ("id_type", $"{kind}"), ("name", teamName), .. members.Select((m, i) => ($"member{i + 1}_id", m))]));
    });

    /// <summary>On her birthday an idol gives two presents, every year; the calendar moves them on from this one.</summary>
    void AddBirthdays()
    {
        const string Year = "2027";
        ForEach(tables["masterCharacter"].Where(c => c["birthday_card_id"] != ""), idol =>
        {
            int number = GetIdNumber(idol, ^1);
            if (!DateTime.TryParseExact($"2028/{idol["birthday"]}", "yyyy/M月d日", null, 0, out DateTime born)) throw idol.Error($"birthday \"{idol["birthday"]}\" is no day like 5月11日");
            string day = $"{Year}-{born.Month:00}-{(born is { Month: 2, Day: 29 } ? 28 : born.Day):00}";
            foreach ((int i, (string item, string count)) in new[] { (idol["birthday_card_id"], "1"), ("itm_jewel", "5") }.Index())
            {
                // Kinds 1 and 2 are the daily bonuses.
                string id = $"lgb_{number + 2}_{i + 1:0000}";
                Add("masterLoginBonus", idol.CreateRow(("id", id), ("title", FormatPhrase("birthday", idol["name"])), ("bonus_count", "1"), ("message", FormatPhrase("birthday present", idol["name"])),
                    ("image_path", $"LGB_birthday_{number:00}"), ("sound_path", "VO_EX_006"), ("open_at", $"{day} 00:00:00"), ("close_at", $"{day} 23:59:59")));
                Add("masterLoginBonusReward", idol.CreateRow(("login_bonus_id", id), ("count", "1"), ("item_id", item), ("item_count", count)));
            }
        });
    }

    /// <summary>The other players and their teams.</summary>
    void AddPlayers()
    {
        string[] playerColumns = ["user_id", "user_code", "name", "comment", "rank", "leader_card_id", "sends_request"],
            teamColumns = ["user_id", "leader_level", "second_card_id", "second_level", "third_card_id", "third_level"];
        ForEach(ReadTable("players", "server_player", [.. playerColumns, .. teamColumns]), player =>
        {
            Add("server_player", player.CreateRow(playerColumns.Select(c => (c, player[c]))));
            Add("server_player_team", player.CreateRow(teamColumns.Select(c => (c, player[c]))));
        });
    }

    static string[] SplitWords(string cell) => cell.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    [GeneratedRegex(@"^crd_[\da-z]1_\d{4}$")]
    private static partial Regex CardIdPattern();
}
