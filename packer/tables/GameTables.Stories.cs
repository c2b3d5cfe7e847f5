namespace Velmira.Packer;

/// <summary>Stages and collections, and all that has a title on a banner: scenarios, events, gachas and news.</summary>
public sealed partial class GameTables
{
    const string MainStory = "1", EventStory = "3", Tutorial = "4";

    /// <summary>An event has a picture for each phase, with words before or after its name.</summary>
    static readonly (string Name, string Before, string After)[] phases = [("yo", "before", ""), ("st", "", ""), ("en", "", "after")];

    static readonly string[] bannerColumns = ["title", "ground", "idols"];

    /// <summary>The id of a stage tells its episode and its place there; main stages are counted through.</summary>
    void Stages()
    {
        string[] parts = ["gallery_rate", "sound_collection_id", "sound_rate"];
        List<Row> stages = Read("stages", "masterStage", parts), main = [.. stages.Where(s => s["category"] == MainStory)], charms = Table.Read(FileOf("charms"));
        Each(stages, stage =>
        {
            int episode = Number(stage, 1), section = Number(stage, 2);
            int index = stage["category"] switch
            {
                MainStory => main.Count(s => string.CompareOrdinal(s["id"], stage["id"]) <= 0),
                EventStory => episode * 10 + section,
                _ => section,
            };
            Add("masterStage", stage.With(("episode_id", $"{episode}"), ("section_id", $"{section}"), ("stage_index", $"{index}"), ("rank_c_like_point", stage["clear_like_point"]),
                ("condition_message2", stage["charm1"] == "" ? "" : Phrase("charm of a stage", Find(charms, "charm", stage["charm1"], stage)["name"]))));
            if (stage["category"] != Tutorial) Add("server_stage_parts", stage.Gives([("stage_id", stage["id"]), .. parts.Select(p => (p, stage[p]))]));
        });

        // A stage whose pages are in titles.tsv tells a small story before it begins.
        foreach (var pages in Titles.Where(t => t["name"].StartsWith("STY_")).OrderBy(t => t["name"], StringComparer.Ordinal).GroupBy(t => t["name"][..^2]))
            Add("masterStagePetiteStory", pages.First().Gives([("stage_id", pages.Key.Replace("STY", "stg")), .. pages.Select((p, i) => ($"image{i + 1}_path", p["name"]))]));
    }

    /// <summary>Pictures of nine panels and records of sixteen, with their covers, and the names of the stage dramas.</summary>
    void Collections()
    {
        const int OfPicture = 9, OfRecord = 16;
        HashSet<string> played = [.. tables["masterStage"].Select(s => s["bgm_path"])];
        Each(tables["masterDorama"], drama => Title(drama, $"mkg_name_{drama["id"][^4..]}", "", "", drama["name"], "Making"));
        Each(tables["masterGallery"] = Read("galleries", "masterGallery", "ground", "idols"), picture =>
        {
            Title(picture, picture["image_path"], picture["ground"], picture["idols"], "", "GalleryArt");
            for (int i = 0; i < OfPicture; i++)
                Add("masterGalleryParts", picture.Gives(("id", $"gap{picture["id"]["gal".Length..]}_{i}"), ("gallery_id", picture["id"]), ("index", $"{i}"), ("image_path", "GalleryIcon_01_001_001")));
        });
        Each(tables["masterSoundCollection"] = Read("records", "masterSoundCollection", "ground", "idols"), record =>
        {
            string song = record["name"].Split("\\n")[0];
            Title(record, record["image_path"], record["ground"], record["idols"], song, "SoundJacket");
            if (record["level"] == "1" && played.Contains(record["bgm_path"])) Title(record, $"SoundTitle_{int.Parse(record["bgm_path"]):000}", "", "", song, "SoundTitle");
            for (int i = 0; i < OfRecord; i++)
                Add("masterSoundCollectionParts", record.Gives(("id", $"{record["id"]}_{i:00}"), ("sound_collection_id", record["id"]), ("index", $"{i}"), ("image_path", "Sound_icn_01_030_01")));
        });
        Each(tables["masterStage"], stage =>
        {
            if (!tables["masterSoundCollection"].Exists(r => r["level"] == "1" && r["bgm_path"] == stage["bgm_path"]))
                throw stage.Fault($"no record of level 1 tells the name of song {stage["bgm_path"]}");
        });
    }

    /// <summary>A scenario of the main story shares its banner with the stages of the same episode.</summary>
    void Scenarios() => Each(Read("scenarios", "masterScenario", ["episode", .. bannerColumns]), scenario =>
    {
        string episode = scenario["episode"], number = $"{Number(scenario, 1):00}", name = Plain(scenario["title"]);
        string picture = episode == "" ? $"BNR_scn_{number}" : $"BNR_ep{number}";
        Add("masterScenario", scenario.With(("name", name), ("image_path", picture)));
        Title(scenario, picture, scenario["ground"], scenario["idols"], (episode == "" ? "" : Phrase("episode", episode) + "\\n") + Narrow(scenario["title"]));
        if (episode == "") return;
        Banner(scenario, $"bnr_ep_{number}", picture);
        tables["masterStage"] = tables["masterStage"].ConvertAll(s => s["category"] == MainStory && s["episode_id"] == episode
            ? s.With(("image_path", picture), ("condition_message1", $"{Phrase("episode", episode)}　{name}")) : s);
    });

    /// <summary>The id of a chapter tells its scenario and its place there.</summary>
    void Chapters() => Each(Read("chapters", "masterScenarioChapter"), chapter => Add("masterScenarioChapter", chapter.With(
        ("scenario_id", $"scn_{Number(chapter, 1):00}"), ("chapter_index", $"{Number(chapter, 2)}"), ("description", Condition(chapter, chapter["condition1_value"])))));

    /// <summary>What a chapter asks for, in words: a stage, a card, or nothing but the first steps.</summary>
    string Condition(Row chapter, string wanted)
    {
        if (wanted == "") return phrases["first chapter"];
        if (wanted.StartsWith("stg_")) return Phrase("chapter after a stage", Find(tables["masterStage"], "id", wanted, chapter)["stage_index"]);
        Row card = Find(tables["masterCard"], "id", wanted, chapter);
        return Phrase("chapter of a card", $"{card["coordinate"]}の{Find(tables["masterCharacter"], "id", card["character_id"], card)["name"]}");
    }

    void Events() => Each(Read("events", "masterEvent", ["before", "after", "home_ground", "special_idols", .. bannerColumns]), played =>
    {
        string number = $"{Number(played, 1):00}", banner = $"BNR_event_{number}", home = $"BNR_home_{number}", title = played["title"], idols = played["idols"];
        Add("masterEvent", played.With(("name", Plain(title)), ("home_banner_id", $"bnr_home_{number}"), ("event_select_banner_id", $"bnr_evt_{number}"), ("event_info_banner_id", $"bnr_evt_{number}")));
        Banner(played, $"bnr_evt_{number}", banner);
        Banner(played, $"bnr_home_{number}", home);
        foreach ((string phase, string before, string after) in phases)
        {
            string Lines(string name) => string.Join("\\n", new[] { played.Find(before), name, played.Find(after) }.Where(line => line != ""));
            Title(played, $"{banner}_L_{phase}", played["ground"], idols, Lines(Narrow(title)));
            Title(played, $"{banner}_S_{phase}", played["ground"], phase == "st" ? idols.Split(' ')[^1] : "", Lines(Wide(title)));
            Title(played, $"{home}_L_{phase}", played["home_ground"], idols, Lines(Wide(title)));
        }
        foreach (Row stage in tables["masterStage"].Where(s => s["event_id"] == played["id"]))
            foreach (string idol in Words(played["special_idols"]))
                foreach (Row card in cards.Where(c => c["id"][^4..] == Find(tables["masterCharacter"], "id", idol, played)["id"][^4..]))
                    Special(played, stage, card);
        tables["masterStage"] = tables["masterStage"].ConvertAll(s => s["event_id"] == played["id"] ? s.With(("image_path", $"{banner}_S_st")) : s);
    });

    /// <summary>In the stages of an event the cards of some idols are worth more, the better ones most.</summary>
    void Special(Row played, Row stage, Row card)
    {
        string[] ratios = ["event_effect_ratio", "friend_effect_ratio", "luck_effect_ratio", "effect_ratio"];
        Row kind = Find(classes, "class", card["class"], card);
        if (kind[ratios[0]] == "") return;
        for (int step = 1; step <= Steps; step++)
            Add("masterCardSpattack", played.Gives([("card_id", Step(card, step)), ("stage_id", stage["id"]), .. ratios.Select(r => (r, kind[r]))]));
    }

    /// <summary>Each line is a draw of one and one of eleven cards, the last of which may be promised to be better.</summary>
    void Gachas()
    {
        Each(Read("gachas", "masterGacha", ["cost_of_1", "cost_of_11", .. bannerColumns]), gacha =>
        {
            string number = gacha["id"][^4..], picture = $"BNR_gacha_{Number(gacha, 1):00}";
            Banner(gacha, $"bnr_gch_{number}", picture);
            Title(gacha, $"{picture}_L_st", gacha["ground"], gacha["idols"], Narrow(gacha["title"]));
            Row both = gacha.With(("name", Plain(gacha["title"])), ("group_id", $"ggr_{number}"), ("image_path", $"bnr_gch_{number}"));
            Add("masterGacha", both.With(("id", $"{gacha["id"]}_01"), ("draw_count", "1"), ("cost_count", gacha["cost_of_1"]), ("fixed_rarity", ""), ("fixed_count", "")));
            Add("masterGacha", both.With(("id", $"{gacha["id"]}_11"), ("draw_count", "11"), ("cost_count", gacha["cost_of_11"])));
        });

        // A pool with the name of a class holds all its cards but those that have a pool of their own in this lottery.
        Row[] own = [.. tables["server_gacha_pool"]];
        foreach (Row rate in tables["server_gacha_rate"])
            foreach (Row card in cards.Where(c => c["class"] == rate["pool"] && c["no_gacha"] == "" && !own.Any(r => r["lottery_id"] == rate["lottery_id"] && r["card_id"] == c["id"])))
                Add("server_gacha_pool", card.Gives(("lottery_id", rate["lottery_id"]), ("pool", rate["pool"]), ("card_id", card["id"]), ("weight", "1")));
    }

    /// <summary>News without a ground have the banner of something else.</summary>
    void News()
    {
        string[] own = ["id", "banner_id", "title", "display_order", "open_at"];
        Each(Read("news", "server_news", [.. own, .. bannerColumns]), told =>
        {
            if (told["ground"] != "")
            {
                string picture = "BNR" + told["banner_id"]["bnr".Length..];
                Banner(told, told["banner_id"], picture);
                Title(told, picture, told["ground"], told["idols"], Narrow(told["title"]));
            }
            Add("server_news", told.Gives(own.Select(c => (c, c == "title" ? Wide(told[c]) : told[c]))));
        });
    }
}
