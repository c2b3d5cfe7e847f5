using System.Text.RegularExpressions;

namespace Velmira.Packer;

/// <summary>Idols, other players and their cards. Each line of cards.tsv is a costume: a card that grows in three steps.</summary>
public sealed partial class GameTables
{
    const int Steps = 3;

    /// <summary>Up to SR the last step has a better frame; the cards above have the best from the beginning.</summary>
    const int LastOfSR = 9;

    void Cards()
    {
        List<Row> rarities = Read("rarities", "masterRarity", "like_point_min", "like_point_max", "ribbons");
        List<Row> characters = Read("characters", "masterCharacter", "description", "friends", "birthday_card_id", "unique_scaling",
            "left_position_x", "left_position_y", "left_scaling", "center_position_y", "center_scaling", "right_position_x", "right_position_y", "right_scaling");
        (tables["masterRarity"], tables["masterCharacter"]) = (rarities, characters);
        Each(cards, card =>
        {
            if (!CardId().IsMatch(card["id"])) throw card.Fault($"the id \"{card["id"]}\" is none like crd_11_0001: the kind of costume, 1 for the first step, the idol");
            string idol = card["id"][^4..], picture = $"{idol}_{card["costume"]}";
            Row character = Find(characters, "id", $"chr_{idol}", card), kind = Find(classes, "class", card["class"], card);
            Row all = card.Over(kind).Over(character).With([("character_id", character["id"]), ("group_id", $"grp_{card["id"][4]}_{idol}"),
                ("fullimage_path", $"CHA_full_{picture}"), ("voice_id", $"VO_{idol}_10"), .. Friends(character, characters, kind)]);
            for (int step = 1; step <= Steps; step++)
            {
                Row rarity = Find(rarities, "name", card["class"] + new string('+', step - 1), card);
                string id = Step(card, step), next = step < Steps ? Step(card, step + 1) : "";
                bool isBest = step == Steps && Number(rarity, ^1) <= LastOfSR;
                Add("masterCard", all.With(("id", id), ("rarity", rarity["rarity"]), ("name", $"[{all["coordinate"]}]{character["name"]}{new string('＋', step - 1)}"),
                    ("display_order", $"{step}"), ("evolution_card_id", next), ("like_point_min", rarity["like_point_min"]), ("like_point_max", rarity["like_point_max"]),
                    ("cardimage_path", $"CHA_card_{picture}{(isBest ? "2" : "")}"), ("iconimage_path", $"CHA_icon_{picture}{(step > 1 ? step - 1 : "")}")));
                if (next != "")
                    Add("masterEvolution", card.Gives([("card_id", id), ("evolution_card_id", next),
                        .. Enumerable.Range(1, int.Parse(rarity["ribbons"])).Select(i => ($"item{i}_id", $"crd_7{character["charm"]}_1002"))]));
            }
        });
    }

    /// <summary>What is used up in lessons and for a new form. A ticket belongs to an idol, the rest to the shopkeeper.</summary>
    void Materials() => Each(Read("materials", "masterCard"), material =>
    {
        Row character = Find(tables["masterCharacter"], "id", $"chr_{material["id"][^4..]}", material);
        Add("masterCard", material.Over(character).With(("character_id", character["id"]), ("group_id", "grp" + material["id"]["crd".Length..]), ("display_order", "1")));
    });

    static string Step(Row card, int step) => $"{card["id"][..5]}{step}{card["id"][6..]}";

    /// <summary>Pieces of some idols bring a card more ♥, most those of her own unit.</summary>
    static IEnumerable<(string, string)> Friends(Row character, List<Row> characters, Row kind)
    {
        foreach ((int i, string id) in Words(character["friends"]).Index())
        {
            string how = Find(characters, "id", id, character)["brand"] == character["brand"] ? "unit" : "friend";
            yield return ($"strong{i + 1}_character_id", id);
            yield return ($"strong{i + 1}_value_min", kind[how + "_value_min"]);
            yield return ($"strong{i + 1}_value_max", kind[how + "_value_max"]);
        }
    }

    /// <summary>
    /// Idols who belong together: their name as a team, and the bonus for their pieces one after another. The members of the
    /// theatre's own units stand in characters.tsv; two of them with somebody else have a name too.
    /// </summary>
    void Units() => Each(Read("units", "masterCombo", "members"), unit =>
    {
        string number = $"{Number(unit, ^1):0000}", name = unit["name"];
        string[] own = [.. tables["masterCharacter"].Where(c => c["brand"] == name).Select(c => c["id"])], members = own.Length > 0 ? own : Words(unit["members"]);
        if (members.Length < 2) throw unit.Fault("has no members");
        Add("masterCombo", unit.Gives([("id", $"cmb_{number}"), ("name", name), ("point", unit["point"]), .. members.Select((m, i) => ($"character{i + 1}_id", m))]));
        if (members.Length == 3) AddName(2, name);
        if (own.Length > 0) AddName(3, members.Length == 2 ? name : Phrase("unit with a helper", name));

        void AddName(int kind, string called) =>
            Add("masterTeamName", unit.Gives([("id", $"tnm_{kind}_{number}"), ("id_type", $"{kind}"), ("name", called), .. members.Select((m, i) => ($"member{i + 1}_id", m))]));
    });

    /// <summary>On her birthday an idol gives two presents, every year; the calendar moves them on from this one.</summary>
    void Birthdays()
    {
        const string Year = "2027";
        Each(tables["masterCharacter"].Where(c => c["birthday_card_id"] != ""), idol =>
        {
            int number = Number(idol, ^1);
            if (!DateTime.TryParseExact($"2028/{idol["birthday"]}", "yyyy/M月d日", null, 0, out DateTime born)) throw idol.Fault($"birthday \"{idol["birthday"]}\" is no day like 5月11日");
            string day = $"{Year}-{born.Month:00}-{(born is { Month: 2, Day: 29 } ? 28 : born.Day):00}";
            foreach ((int i, (string item, string count)) in new[] { (idol["birthday_card_id"], "1"), ("itm_jewel", "5") }.Index())
            {
                // Kinds 1 and 2 are the daily bonuses.
                string id = $"lgb_{number + 2}_{i + 1:0000}";
                Add("masterLoginBonus", idol.Gives(("id", id), ("title", Phrase("birthday", idol["name"])), ("bonus_count", "1"), ("message", Phrase("birthday present", idol["name"])),
                    ("image_path", $"LGB_birthday_{number:00}"), ("sound_path", "VO_EX_006"), ("open_at", $"{day} 00:00:00"), ("close_at", $"{day} 23:59:59")));
                Add("masterLoginBonusReward", idol.Gives(("login_bonus_id", id), ("count", "1"), ("item_id", item), ("item_count", count)));
            }
        });
    }

    /// <summary>The other players and their teams.</summary>
    void Players()
    {
        string[] own = ["user_id", "user_code", "name", "comment", "rank", "leader_card_id", "sends_request"],
            team = ["user_id", "leader_level", "second_card_id", "second_level", "third_card_id", "third_level"];
        Each(Read("players", "server_player", [.. own, .. team]), player =>
        {
            Add("server_player", player.Gives(own.Select(c => (c, player[c]))));
            Add("server_player_team", player.Gives(team.Select(c => (c, player[c]))));
        });
    }

    static string[] Words(string cell) => cell.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    [GeneratedRegex(@"^crd_[\da-z]1_\d{4}$")]
    private static partial Regex CardId();
}
