using net;

namespace Velmira.Packer;

/// <summary>
/// Tables of stages and collections, and of everything with a title banner: scenarios, events, gachas and news.
/// </summary>
public sealed partial class GameTables
{
    // Values of the category column in stages.tsv. They match StageCategory.
    const string MainStory = "1", EventStory = "3", Tutorial = "4";

    /// <summary>
    /// Phases of an event. Each phase has its own banners. Before and After are the columns with the text to show above
    /// and below the title.
    /// </summary>
    static readonly (string Name, string Before, string After)[] phases = [("yo", "before", ""), ("st", "", ""), ("en", "", "after")];

    static readonly string[] bannerColumns = ["title", "ground", "idols"];

    /// <summary>
    /// Adds the stages. Their ids contain the episode and section. Main stages are numbered across all episodes.
    /// </summary>
    void AddStages()
    {
        string[] panelColumns = ["gallery_rate", "sound_collection_id", "sound_rate"];
        List<Row> stages = ReadTable("stages", "masterStage", panelColumns);
        List<Row> charms = Table.Read(GetFile("charms"));
        List<Row> mainStages = stages.FindAll(s => s["category"] == MainStory);
        ForEach(stages, stage =>
        {
            int episode = GetIdNumber(stage, 1), section = GetIdNumber(stage, 2);
            int index = stage["category"] switch
            {
                MainStory => mainStages.Count(s => string.CompareOrdinal(s["id"], stage["id"]) <= 0),
                EventStory => episode * 10 + section,
                _ => section,
            };
            string charm = stage["charm1"];
            string charmMessage = charm == "" ? "" : FormatPhrase("charm of a stage", FindRow(charms, "charm", charm, stage)["name"]);
            Add("masterStage", stage.With(
                ("episode_id", $"{episode}"), ("section_id", $"{section}"), ("stage_index", $"{index}"),
                ("rank_c_like_point", stage["clear_like_point"]), ("condition_message2", charmMessage)));
            if (stage["category"] == Tutorial) return;
            Add("server_stage_parts", stage.CreateRow([("stage_id", stage["id"]), .. panelColumns.Select(p => (p, stage[p]))]));
        });
        AddStageStories();
    }

    /// <summary>Adds the short stories that are shown before some stages. Their pages are in titles.tsv.</summary>
    void AddStageStories()
    {
        IEnumerable<Row> storyPages = Titles.Where(t => t["name"].StartsWith("STY_")).OrderBy(t => t["name"], StringComparer.Ordinal);
        foreach (IGrouping<string, Row> pages in storyPages.GroupBy(t => t["name"][..^2]))
        {
            string stageId = pages.Key.Replace("STY", "stg");
            Add("masterStagePetiteStory", pages.First().CreateRow([("stage_id", stageId), .. pages.Select((p, i) => ($"image{i + 1}_path", p["name"]))]));
        }
    }

    /// <summary>
    /// Adds gallery pictures and records with their panels and covers, and the titles of stage dramas.
    /// </summary>
    void AddCollections()
    {
        ForEach(tables["masterDorama"], drama => AddTitle(drama, $"mkg_name_{drama["id"][^4..]}", "", "", drama["name"], "Making"));
        AddGalleryPictures();
        AddRecords();
        ForEach(tables["masterStage"], stage =>
        {
            if (!tables["masterSoundCollection"].Exists(r => r["level"] == "1" && r["bgm_path"] == stage["bgm_path"]))
                throw stage.Error($"song {stage["bgm_path"]} needs a record of level 1 in records.tsv");
        });
    }

    void AddGalleryPictures()
    {
        List<Row> galleries = ReadTable("galleries", "masterGallery", "ground", "idols");
        tables["masterGallery"] = galleries;
        ForEach(galleries, gallery =>
        {
            AddTitle(gallery, gallery["image_path"], gallery["ground"], gallery["idols"], "", "GalleryArt");
            for (int i = 0; i < IPanels.PanelsPerPicture; i++)
                Add("masterGalleryParts", gallery.CreateRow(
                    ("id", $"gap{gallery["id"]["gal".Length..]}_{i}"), ("gallery_id", gallery["id"]), ("index", $"{i}"),
                    ("image_path", "GalleryIcon_01_001_001")));
        });
    }

    void AddRecords()
    {
        HashSet<string> stageSongs = [.. tables["masterStage"].Select(s => s["bgm_path"])];
        List<Row> records = ReadTable("records", "masterSoundCollection", "ground", "idols");
        tables["masterSoundCollection"] = records;
        ForEach(records, record =>
        {
            string song = record["name"].Split("\\n")[0];
            AddTitle(record, record["image_path"], record["ground"], record["idols"], song, "SoundJacket");
            if (record["level"] == "1" && stageSongs.Contains(record["bgm_path"]))
                AddTitle(record, $"SoundTitle_{int.Parse(record["bgm_path"]):000}", "", "", song, "SoundTitle");
            for (int i = 0; i < IPanels.PanelsPerRecord; i++)
                Add("masterSoundCollectionParts", record.CreateRow(
                    ("id", $"{record["id"]}_{i:00}"), ("sound_collection_id", record["id"]), ("index", $"{i}"),
                    ("image_path", "Sound_icn_01_030_01")));
        });
    }

    /// <summary>
    /// Adds the scenarios. Main story scenarios share their banner with the stages of the same episode.
    /// </summary>
    void AddScenarios() => ForEach(ReadTable("scenarios", "masterScenario", ["episode", .. bannerColumns]), scenario =>
    {
        string episode = scenario["episode"], number = $"{GetIdNumber(scenario, 1):00}", name = ToPlainText(scenario["title"]);
        bool isMainStory = episode != "";
        string imageName = isMainStory ? $"BNR_ep{number}" : $"BNR_scn_{number}";
        string heading = isMainStory ? FormatPhrase("episode", episode) + "\\n" : "";
        Add("masterScenario", scenario.With(("name", name), ("image_path", imageName)));
        AddTitle(scenario, imageName, scenario["ground"], scenario["idols"], heading + ForNarrowBanner(scenario["title"]));
        if (!isMainStory) return;
        AddBanner(scenario, $"bnr_ep_{number}", imageName);
        ChangeStages(s => s["category"] == MainStory && s["episode_id"] == episode,
            ("image_path", imageName), ("condition_message1", $"{FormatPhrase("episode", episode)}　{name}"));
    });

    void ChangeStages(Predicate<Row> filter, params (string Column, string Cell)[] cells) =>
        tables["masterStage"] = tables["masterStage"].ConvertAll(s => filter(s) ? s.With(cells) : s);

    /// <summary>Adds the scenario chapters. Their ids contain the scenario and the index.</summary>
    void AddChapters() => ForEach(ReadTable("chapters", "masterScenarioChapter"), chapter =>
    {
        string scenarioId = $"scn_{GetIdNumber(chapter, 1):00}", index = $"{GetIdNumber(chapter, 2)}";
        string condition = DescribeCondition(chapter, chapter["condition1_value"]);
        Add("masterScenarioChapter", chapter.With(("scenario_id", scenarioId), ("chapter_index", index), ("description", condition)));
    });

    /// <summary>Describes what unlocks a chapter: a stage, a card, or only the tutorial.</summary>
    string DescribeCondition(Row chapter, string conditionId)
    {
        if (conditionId == "") return phrases["first chapter"];
        if (conditionId.StartsWith("stg_"))
        {
            Row stage = FindRow(tables["masterStage"], "id", conditionId, chapter);
            return FormatPhrase("chapter after a stage", stage["stage_index"]);
        }
        Row card = FindRow(tables["masterCard"], "id", conditionId, chapter);
        Row character = FindRow(tables["masterCharacter"], "id", card["character_id"], card);
        return FormatPhrase("chapter of a card", $"{card["coordinate"]}の{character["name"]}");
    }

    void AddEvents() => ForEach(ReadTable("events", "masterEvent", ["before", "after", "home_ground", "special_idols", .. bannerColumns]), gameEvent =>
    {
        string number = $"{GetIdNumber(gameEvent, 1):00}", banner = $"BNR_event_{number}", homeBanner = $"BNR_home_{number}";
        Add("masterEvent", gameEvent.With(
            ("name", ToPlainText(gameEvent["title"])), ("home_banner_id", $"bnr_home_{number}"),
            ("event_select_banner_id", $"bnr_evt_{number}"), ("event_info_banner_id", $"bnr_evt_{number}")));
        AddBanner(gameEvent, $"bnr_evt_{number}", banner);
        AddBanner(gameEvent, $"bnr_home_{number}", homeBanner);
        foreach ((string phase, string before, string after) in phases)
            AddEventTitles(gameEvent, banner, homeBanner, phase, gameEvent.Find(before), gameEvent.Find(after));

        AddSpecialIdols(gameEvent);
        ChangeStages(s => s["event_id"] == gameEvent["id"], ("image_path", $"{banner}_S_st"));
    });

    /// <summary>Gives all cards of an event's special idols a bonus in its stages.</summary>
    void AddSpecialIdols(Row gameEvent)
    {
        foreach (Row stage in tables["masterStage"].Where(s => s["event_id"] == gameEvent["id"]))
            foreach (string idolId in SplitWords(gameEvent["special_idols"]))
            {
                Row idol = FindRow(tables["masterCharacter"], "id", idolId, gameEvent);
                foreach (Row card in cards.Where(c => c["id"][^4..] == idol["id"][^4..])) AddSpecialCards(gameEvent, stage, card);
            }
    }

    /// <summary>Adds the banners for one phase: two for the event screens and one for the home screen.</summary>
    void AddEventTitles(Row gameEvent, string banner, string homeBanner, string phase, string before, string after)
    {
        string idols = gameEvent["idols"], lastIdol = idols.Split(' ')[^1], background = gameEvent["ground"];
        string wideText = JoinLines(ForWideBanner(gameEvent["title"])), narrowText = JoinLines(ForNarrowBanner(gameEvent["title"]));
        AddTitle(gameEvent, $"{banner}_L_{phase}", background, idols, narrowText);
        AddTitle(gameEvent, $"{banner}_S_{phase}", background, phase == "st" ? lastIdol : "", wideText);
        AddTitle(gameEvent, $"{homeBanner}_L_{phase}", gameEvent["home_ground"], idols, wideText);

        string JoinLines(string title) => string.Join("\\n", new[] { before, title, after }.Where(line => line != ""));
    }

    /// <summary>Gives all steps of a card a bonus in an event stage. Its size depends on the card's class.</summary>
    void AddSpecialCards(Row gameEvent, Row stage, Row card)
    {
        string[] ratioColumns = ["event_effect_ratio", "friend_effect_ratio", "luck_effect_ratio", "effect_ratio"];
        Row cardClass = FindRow(classes, "class", card["class"], card);
        if (cardClass["event_effect_ratio"] == "") return;
        for (int step = 1; step <= StepCount; step++)
            Add("masterCardSpattack", gameEvent.CreateRow([("card_id", GetStepId(card, step)), ("stage_id", stage["id"]), .. ratioColumns.Select(r => (r, cardClass[r]))]));
    }

    /// <summary>
    /// Adds two gachas for each row: one that draws a single card, and one that draws eleven cards and can guarantee a
    /// rarity.
    /// </summary>
    void AddGachas()
    {
        ForEach(ReadTable("gachas", "masterGacha", ["cost_of_1", "cost_of_11", .. bannerColumns]), gacha =>
        {
            string number = gacha["id"][^4..], imageName = $"BNR_gacha_{GetIdNumber(gacha, 1):00}";
            AddBanner(gacha, $"bnr_gch_{number}", imageName);
            AddTitle(gacha, $"{imageName}_L_st", gacha["ground"], gacha["idols"], ForNarrowBanner(gacha["title"]));
            Row common = gacha.With(("name", ToPlainText(gacha["title"])), ("group_id", $"ggr_{number}"), ("image_path", $"bnr_gch_{number}"));
            Add("masterGacha", common.With(
                ("id", $"{gacha["id"]}_01"), ("draw_count", "1"), ("cost_count", gacha["cost_of_1"]), ("fixed_rarity", ""), ("fixed_count", "")));
            Add("masterGacha", common.With(("id", $"{gacha["id"]}_11"), ("draw_count", "11"), ("cost_count", gacha["cost_of_11"])));
        });
        AddClassPools();
    }

    /// <summary>
    /// Fills the gacha pools that are named after a class. Such a pool contains all cards of the class, except cards
    /// that are in another pool of the same lottery.
    /// </summary>
    void AddClassPools()
    {
        Row[] otherPools = [.. tables["server_gacha_pool"]];
        foreach (Row rate in tables["server_gacha_rate"])
        {
            string lottery = rate["lottery_id"], pool = rate["pool"];
            HashSet<string> cardsInOtherPools = [.. otherPools.Where(r => r["lottery_id"] == lottery).Select(r => r["card_id"])];
            foreach (Row card in cards.Where(c => c["class"] == pool && c["no_gacha"] == "" && !cardsInOtherPools.Contains(c["id"])))
                Add("server_gacha_pool", card.CreateRow(("lottery_id", lottery), ("pool", pool), ("card_id", card["id"]), ("weight", "1")));
        }
    }

    /// <summary>Adds the news. News items without a background use an existing banner.</summary>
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
