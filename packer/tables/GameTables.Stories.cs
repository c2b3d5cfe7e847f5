namespace Velmira.Packer;

/// <summary>Stages and collections, and all that has a title on a banner: scenarios, events, gachas and news.</summary>
public sealed partial class GameTables
{
    const string MainStory = "1", EventStory = "3", Tutorial = "4";

    /// <summary>An event has a picture for each phase, with words before or after its name.</summary>
    static readonly (string Name, string Before, string After)[] phases = [("yo", "before", ""), ("st", "", ""), ("en", "", "after")];

    static readonly string[] bannerColumns = ["title", "ground", "idols"];

    /// <summary>The id of a stage tells its episode and its place there; main stages are counted through.</summary>
    void AddStages()
    {
        string[] panelColumns = ["gallery_rate", "sound_collection_id", "sound_rate"];
        List<Row> stages = ReadTable("stages", "masterStage", panelColumns), main = [.. stages.Where(s => s["category"] == MainStory)], charms = Table.Read(GetFile("charms"));
        ForEach(stages, stage =>
        {
            int episode = GetIdNumber(stage, 1), section = GetIdNumber(stage, 2);
            int index = stage["category"] switch
            {
                MainStory => main.Count(s => string.CompareOrdinal(s["id"], stage["id"]) <= 0),
                EventStory => episode * 10 + section,
                _ => section,
            };
            Add("masterStage", stage.With(("episode_id", $"{episode}"), ("section_id", $"{section}"), ("stage_index", $"{index}"), ("rank_c_like_point", stage["clear_like_point"]),
                ("condition_message2", stage["charm1"] == "" ? "" : FormatPhrase("charm of a stage", FindRow(charms, "charm", stage["charm1"], stage)["name"]))));
            if (stage["category"] != Tutorial) Add("server_stage_parts", stage.CreateRow([("stage_id", stage["id"]), .. panelColumns.Select(p => (p, stage[p]))]));
        });

        // A stage whose pages are in titles.tsv tells a small story before it begins.
        foreach (var pages in Titles.Where(t => t["name"].StartsWith("STY_")).OrderBy(t => t["name"], StringComparer.Ordinal).GroupBy(t => t["name"][..^2]))
            Add("masterStagePetiteStory", pages.First().CreateRow([("stage_id", pages.Key.Replace("STY", "stg")), .. pages.Select((p, i) => ($"image{i + 1}_path", p["name"]))]));
    }

    /// <summary>Pictures of nine panels and records of sixteen, with their covers, and the names of the stage dramas.</summary>
    void AddCollections()
    {
        const int OfPicture = 9, OfRecord = 16;
        HashSet<string> played = [.. tables["masterStage"].Select(s => s["bgm_path"])];
        ForEach(tables["masterDorama"], drama => AddTitle(drama, $"mkg_name_{drama["id"][^4..]}", "", "", drama["name"], "Making"));
        ForEach(tables["masterGallery"] = ReadTable("galleries", "masterGallery", "ground", "idols"), gallery =>
        {
            AddTitle(gallery, gallery["image_path"], gallery["ground"], gallery["idols"], "", "GalleryArt");
            for (int i = 0; i < OfPicture; i++)
                Add("masterGalleryParts", gallery.CreateRow(("id", $"gap{gallery["id"]["gal".Length..]}_{i}"), ("gallery_id", gallery["id"]), ("index", $"{i}"), ("image_path", "GalleryIcon_01_001_001")));
        });
        ForEach(tables["masterSoundCollection"] = ReadTable("records", "masterSoundCollection", "ground", "idols"), record =>
        {
            string song = record["name"].Split("\\n")[0];
            AddTitle(record, record["image_path"], record["ground"], record["idols"], song, "SoundJacket");
            if (record["level"] == "1" && played.Contains(record["bgm_path"])) AddTitle(record, $"SoundTitle_{int.Parse(record["bgm_path"]):000}", "", "", song, "SoundTitle");
            for (int i = 0; i < OfRecord; i++)
                Add("masterSoundCollectionParts", record.CreateRow(("id", $"{record["id"]}_{i:00}"), ("sound_collection_id", record["id"]), ("index", $"{i}"), ("image_path", "Sound_icn_01_030_01")));
        });
        ForEach(tables["masterStage"], stage =>
        {
            if (!tables["masterSoundCollection"].Exists(r => r["level"] == "1" && r["bgm_path"] == stage["bgm_path"]))
                throw stage.Error($"no record of level 1 tells the name of song {stage["bgm_path"]}");
        });
    }

    /// <summary>A scenario of the main story shares its banner with the stages of the same episode.</summary>
    void AddScenarios() => ForEach(ReadTable("scenarios", "masterScenario", ["episode", .. bannerColumns]), scenario =>
    {
        string episode = scenario["episode"], number = $"{GetIdNumber(scenario, 1):00}", name = ToPlainText(scenario["title"]);
        string imageName = episode == "" ? $"BNR_scn_{number}" : $"BNR_ep{number}";
        Add("masterScenario", scenario.With(("name", name), ("image_path", imageName)));
        AddTitle(scenario, imageName, scenario["ground"], scenario["idols"], (episode == "" ? "" : FormatPhrase("episode", episode) + "\\n") + ForNarrowBanner(scenario["title"]));
        if (episode == "") return;
        AddBanner(scenario, $"bnr_ep_{number}", imageName);
        tables["masterStage"] = tables["masterStage"].ConvertAll(s => s["category"] == MainStory && s["episode_id"] == episode
            ? s.With(("image_path", imageName), ("condition_message1", $"{FormatPhrase("episode", episode)}　{name}")) : s);
    });

    /// <summary>The id of a chapter tells its scenario and its place there.</summary>
    void AddChapters() => ForEach(ReadTable("chapters", "masterScenarioChapter"), chapter => Add("masterScenarioChapter", chapter.With(
        ("scenario_id", $"scn_{GetIdNumber(chapter, 1):00}"), ("chapter_index", $"{GetIdNumber(chapter, 2)}"), ("description", DescribeCondition(chapter, chapter["condition1_value"])))));

    /// <summary>What a chapter asks for, in words: a stage, a card, or nothing but the first steps.</summary>
    string DescribeCondition(Row chapter, string conditionId)
    {
        if (conditionId == "") return phrases["first chapter"];
        if (conditionId.StartsWith("stg_")) return FormatPhrase("chapter after a stage", FindRow(tables["masterStage"], "id", conditionId, chapter)["stage_index"]);
        Row card = FindRow(tables["masterCard"], "id", conditionId, chapter);
        return FormatPhrase("chapter of a card", $"{card["coordinate"]}の{FindRow(tables["masterCharacter"], "id", card["character_id"], card)["name"]}");
    }

    void AddEvents() => ForEach(ReadTable("events", "masterEvent", ["before", "after", "home_ground", "special_idols", .. bannerColumns]), gameEvent =>
    {
        string number = $"{GetIdNumber(gameEvent, 1):00}", banner = $"BNR_event_{number}", home = $"BNR_home_{number}", title = gameEvent["title"], idols = gameEvent["idols"];
        Add("masterEvent", gameEvent.With(("name", ToPlainText(title)), ("home_banner_id", $"bnr_home_{number}"), ("event_select_banner_id", $"bnr_evt_{number}"), ("event_info_banner_id", $"bnr_evt_{number}")));
        AddBanner(gameEvent, $"bnr_evt_{number}", banner);
        AddBanner(gameEvent, $"bnr_home_{number}", home);
        foreach ((string phase, string before, string after) in phases)
        {
            string Lines(string name) => string.Join("\\n", new[] { gameEvent.Find(before), name, gameEvent.Find(after) }.Where(line => line != ""));
            AddTitle(gameEvent, $"{banner}_L_{phase}", gameEvent["ground"], idols, Lines(ForNarrowBanner(title)));
            AddTitle(gameEvent, $"{banner}_S_{phase}", gameEvent["ground"], phase == "st" ? idols.Split(' ')[^1] : "", Lines(ForWideBanner(title)));
            AddTitle(gameEvent, $"{home}_L_{phase}", gameEvent["home_ground"], idols, Lines(ForWideBanner(title)));
        }
        foreach (Row stage in tables["masterStage"].Where(s => s["event_id"] == gameEvent["id"]))
            foreach (string idol in SplitWords(gameEvent["special_idols"]))
                foreach (Row card in cards.Where(c => c["id"][^4..] == FindRow(tables["masterCharacter"], "id", idol, gameEvent)["id"][^4..]))
                    AddSpecialCards(gameEvent, stage, card);
        tables["masterStage"] = tables["masterStage"].ConvertAll(s => s["event_id"] == gameEvent["id"] ? s.With(("image_path", $"{banner}_S_st")) : s);
    });

    /// <summary>In the stages of an event the cards of some idols are worth more, the better ones most.</summary>
    void AddSpecialCards(Row gameEvent, Row stage, Row card)
    {
        string[] ratioColumns = ["event_effect_ratio", "friend_effect_ratio", "luck_effect_ratio", "effect_ratio"];
        Row kind = FindRow(classes, "class", card["class"], card);
        if (kind[ratioColumns[0]] == "") return;
        for (int step = 1; step <= StepCount; step++)
            Add("masterCardSpattack", gameEvent.CreateRow([("card_id", GetStepId(card, step)), ("stage_id", stage["id"]), .. ratioColumns.Select(r => (r, kind[r]))]));
    }

    /// <summary>Each line is a draw of one and one of eleven cards, the last of which may be promised to be better.</summary>
    void AddGachas()
    {
        ForEach(ReadTable("gachas", "masterGacha", ["cost_of_1", "cost_of_11", .. bannerColumns]), gacha =>
        {
            string number = gacha["id"][^4..], imageName = $"BNR_gacha_{GetIdNumber(gacha, 1):00}";
            AddBanner(gacha, $"bnr_gch_{number}", imageName);
            AddTitle(gacha, $"{imageName}_L_st", gacha["ground"], gacha["idols"], ForNarrowBanner(gacha["title"]));
            Row both = gacha.With(("name", ToPlainText(gacha["title"])), ("group_id", $"ggr_{number}"), ("image_path", $"bnr_gch_{number}"));
            Add("masterGacha", both.With(("id", $"{gacha["id"]}_01"), ("draw_count", "1"), ("cost_count", gacha["cost_of_1"]), ("fixed_rarity", ""), ("fixed_count", "")));
            Add("masterGacha", both.With(("id", $"{gacha["id"]}_11"), ("draw_count", "11"), ("cost_count", gacha["cost_of_11"])));
        });

        // A pool with the name of a class holds all its cards but those that have a pool of their own in this lottery.
        Row[] ownPools = [.. tables["server_gacha_pool"]];
        foreach (Row rate in tables["server_gacha_rate"])
            foreach (Row card in cards.Where(c => c["class"] == rate["pool"] && c["no_gacha"] == "" && !ownPools.Any(r => r["lottery_id"] == rate["lottery_id"] && r["card_id"] == c["id"])))
                Add("server_gacha_pool", card.CreateRow(("lottery_id", rate["lottery_id"]), ("pool", rate["pool"]), ("card_id", card["id"]), ("weight", "1")));
    }

    /// <summary>News without a ground have the banner of something else.</summary>
    void AddNews()
    {
        string[] newsColumns = ["id", "banner_id", "title", "display_order", "open_at"];
        ForEach(ReadTable("news", "server_news", [.. newsColumns, .. bannerColumns]), news =>
        {
            if (news["ground"] != "")
            {
                string imageName = "BNR" + news["banner_id"]["bnr".Length..];
                AddBanner(news, news["banner_id"], imageName);
                AddTitle(news, imageName, news["ground"], news["idols"], ForNarrowBanner(news["title"]));
            }
            Add("server_news", news.CreateRow(newsColumns.Select(c => (c, c == "title" ? ForWideBanner(news[c]) : news[c]))));
        });
    }
}
