namespace Velmira.Packer;

/// <summary>Stages and collections, and all that has a title on a banner: scenarios, events, gachas and news.</summary>
public sealed partial class GameTables
{
    const string MainStory = "1", EventStory = "3";

    /// <summary>An event has a picture for each phase, with words before or after its name.</summary>
    static readonly (string Name, string Before, string After)[] phases = [("yo", "before", ""), ("st", "", ""), ("en", "", "after")];

    static readonly string[] bannerColumns = ["title", "ground", "idols"];

    /// <summary>The id of a stage tells its episode and its place there; main stages are counted through.</summary>
    void Stages()
    {
        List<Row> stages = tables["masterStage"], main = [.. stages.Where(s => s["category"] == MainStory)];
        tables["masterStage"] = [];
        Each(stages, stage =>
        {
            int episode = Number(stage, 1), section = Number(stage, 2);
            int index = stage["category"] switch
            {
                MainStory => main.Count(s => string.CompareOrdinal(s["id"], stage["id"]) <= 0),
                EventStory => episode * 10 + section,
                _ => section,
            };
            Add("masterStage", stage.With(("episode_id", $"{episode}"), ("section_id", $"{section}"), ("stage_index", $"{index}"), ("rank_c_like_point", stage["clear_like_point"])));
        });
    }

    void Collections()
    {
        const int OfPicture = 9, OfRecord = 16;
        foreach (Row picture in tables["masterGallery"])
            for (int i = 0; i < OfPicture; i++)
                Add("masterGalleryParts", picture.Gives(("id", $"gap{picture["id"]["gal".Length..]}_{i}"), ("gallery_id", picture["id"]), ("index", $"{i}"), ("image_path", "GalleryIcon_01_001_001")));
        foreach (Row record in tables["masterSoundCollection"])
            for (int i = 0; i < OfRecord; i++)
                Add("masterSoundCollectionParts", record.Gives(("id", $"{record["id"]}_{i:00}"), ("sound_collection_id", record["id"]), ("index", $"{i}"), ("image_path", "Sound_icn_01_030_01")));
    }

    /// <summary>A scenario of the main story shares its banner with the stages of the same episode.</summary>
    void Scenarios() => Each(Read("scenarios", "masterScenario", ["episode", .. bannerColumns]), scenario =>
    {
        string episode = scenario["episode"], number = $"{Number(scenario, 1):00}", name = Plain(scenario["title"]);
        string picture = episode == "" ? $"BNR_scn_{number}" : $"BNR_ep{number}";
        Add("masterScenario", scenario.With(("name", name), ("image_path", picture)));
        Title(scenario, picture, scenario["ground"], scenario["idols"], (episode == "" ? "" : $"第{episode}話\\n") + Narrow(scenario["title"]));
        if (episode == "") return;
        Banner(scenario, $"bnr_ep_{number}", picture);
        tables["masterStage"] = tables["masterStage"].ConvertAll(s => s["category"] == MainStory && s["episode_id"] == episode
            ? s.With(("image_path", picture), ("condition_message1", $"第{episode}話　{name}")) : s);
    });

    void Events() => Each(Read("events", "masterEvent", ["before", "after", "home_ground", "special_idols", .. bannerColumns]), played =>
    {
        string number = $"{Number(played, 1):00}", banner = $"BNR_event_{number}", home = $"BNR_home_{number}", title = played["title"], idols = played["idols"];
        Add("masterEvent", played.With(("name", Plain(title)), ("home_banner_id", $"bnr_home_{number}"), ("event_select_banner_id", $"bnr_evt_{number}"), ("event_info_banner_id", $"bnr_evt_{number}")));
        Banner(played, $"bnr_evt_{number}", banner);
        Banner(played, $"bnr_home_{number}", home);
        foreach ((string phase, string before, string after) in phases)
        {
            string Text(string name) => string.Join("\\n", new[] { played.Find(before), name, played.Find(after) }.Where(line => line != ""));
            Title(played, $"{banner}_L_{phase}", played["ground"], idols, Text(Narrow(title)));
            Title(played, $"{banner}_S_{phase}", played["ground"], phase == "st" ? idols.Split(' ')[^1] : "", Text(Wide(title)));
            Title(played, $"{home}_L_{phase}", played["home_ground"], idols, Text(Wide(title)));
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
    void News() => Each(Table.Read(FileOf("news")), told =>
    {
        if (told["ground"] != "")
        {
            string picture = "BNR" + told["banner_id"]["bnr".Length..];
            Banner(told, told["banner_id"], picture);
            Title(told, picture, told["ground"], told["idols"], Narrow(told["title"]));
        }
        Add("server_news", told.Gives(("id", told["id"]), ("banner_id", told["banner_id"]), ("title", Wide(told["title"])), ("display_order", told["display_order"]), ("open_at", told["open_at"])));
    });
}
