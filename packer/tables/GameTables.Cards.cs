using System.Text.RegularExpressions;

namespace Velmira.Packer;

/// <summary>Each line of cards.tsv is a costume: a card that grows in three steps.</summary>
public sealed partial class GameTables
{
    const int Steps = 3;

    /// <summary>Up to SR the last step has a better frame; the cards above have the best from the beginning.</summary>
    const int LastOfSR = 9;

    void Cards()
    {
        List<Row> rarities = Read("rarities", "masterRarity", "like_point_min", "like_point_max", "ribbons");
        List<Row> characters = Read("characters", "masterCharacter", "description", "friends", "unique_scaling", "left_position_x", "left_position_y", "left_scaling",
            "center_position_y", "center_scaling", "right_position_x", "right_position_y", "right_scaling");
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
                Add("masterCard", all.With(("id", id), ("rarity", rarity["rarity"]), ("name", $"[{kind["coordinate"]}]{character["name"]}{new string('＋', step - 1)}"),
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

    static string[] Words(string cell) => cell.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    [GeneratedRegex(@"^crd_\d1_\d{4}$")]
    private static partial Regex CardId();
}
