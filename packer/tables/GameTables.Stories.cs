using net;

namespace Velmira.Packer;

/// <summary>
/// Tables of stages and collections, and of everything with a title banner: scenarios, events, gachas and news.
/// </summary>
public sealed partial class GameTables
{
    // Values of the category column in stages.tsv. They match StageCategory.
    const string MainStory = "1", EventStory = "3", Tutorial = "4";

    // The phases of an event: before it, while it's open, and after it. Each phase has its own banners.
    public const string PreviewPhase = "yo", OpenPhase = "st", EndPhase = "en";

    /// <summary>For each phase, the columns with the text above and below the title of the banners.</summary>
    static readonly (string Phase, string Above, string Below)[] PhaseTexts = [(PreviewPhase, "before", ""), (OpenPhase, "", ""), (EndPhase, "", "after")];

    /// <summary>Columns of stages.tsv that control which panels players win in a stage.</summary>
    static readonly string[] PanelColumns = ["gallery_rate", "sound_collection_id", "sound_rate"];

    /// <summary>Level of a song's first record. Further records of the same song have higher levels.</summary>
    const string FirstRecordLevel = "1";

    static readonly string[] BannerColumns = ["title", "background", "idols"];

    /// <summary>
    /// Adds the stages. Their ids contain the episode and section. Main stages are numbered consecutively across
    /// episodes.
    /// </summary>
    void AddStages()
    {
        List<Row> stages = ReadTable("stages", "masterStage", PanelColumns);
        List<Row> charms = Table.Read(GetFile("charms"));
        ForEachCollectingErrors(stages, stage =>
        {
            int episode = GetIdNumber(stage, partIndex: 1), section = GetIdNumber(stage, partIndex: 2);
            int index = GetStageIndex(stage, episode, section, stages);

            Add("masterStage", stage.With(
                ("episode_id", $"{episode}"), ("section_id", $"{section}"), ("stage_index", $"{index}"),
                ("rank_c_like_point", stage["clear_like_point"]), ("condition_message2", DescribeCharm(stage, charms))));
            if (stage["category"] != Tutorial) AddPanelChances(stage);
        });

        AddStageStories();
    }

    static int GetStageIndex(Row stage, int episode, int section, List<Row> allStages) => stage["category"] switch
    {
        MainStory => allStages.Count(s => s["category"] == MainStory && string.CompareOrdinal(s["id"], stage["id"]) <= 0),
        EventStory => episode * 10 + section,
        _ => section,
    };

    /// <summary>Describes the charm that the stage favors. Returns "" if there is none.</summary>
    string DescribeCharm(Row stage, List<Row> charms)
    {
        string charm = stage["charm1"];
        return charm == "" ? "" : FormatPhrase("charm of a stage", FindRow(charms, "charm", charm, stage)["name"]);
    }

    void AddPanelChances(Row stage) =>
        Add("server_stage_parts", stage.CreateRow([("stage_id", stage["id"]), .. PanelColumns.Select(column => (column, stage[column]))]));

    /// <summary>Adds the short stories that are shown before some stages. Their pages are in titles.tsv.</summary>
    void AddStageStories()
    {
        IEnumerable<Row> storyPages = Titles.Where(t => t["name"].StartsWith("STY_")).OrderBy(t => t["name"], StringComparer.Ordinal);

        foreach (IGrouping<string, Row> pages in storyPages.GroupBy(GetStageId))
        {
            Row firstPage = pages.First();
            var images = pages.Select((page, i) => ($"image{i + 1}_path", page["name"]));
            Add("masterStagePetiteStory", firstPage.CreateRow([("stage_id", pages.Key), .. images]));
        }

        // STY_01_0002_1 is the first page before the stage stg_01_0002.
        static string GetStageId(Row page) => page["name"][..^"_1".Length].Replace("STY", "stg");
    }

    /// <summary>Adds the gallery's pictures, the music records and the titles of stage dramas.</summary>
    void AddCollections()
    {
        ForEachCollectingErrors(tables["masterDorama"], drama =>
            AddTitle(drama, $"mkg_name_{GetIdNumber(drama, partIndex: 1):0000}", background: "", idols: "", drama["name"], bundle: "Making"));
        AddGalleryPictures();
        AddMusicRecords();
    }

    void AddGalleryPictures()
    {
        const string PanelIcon = "GalleryIcon_01_001_001";
        List<Row> galleries = ReadTable("galleries", "masterGallery", "background", "idols");
        tables["masterGallery"] = galleries;

        ForEachCollectingErrors(galleries, gallery =>
        {
            AddTitle(gallery, gallery["image_path"], gallery["background"], gallery["idols"], text: "", bundle: "GalleryArt");

            string panelIdPrefix = "gap" + gallery["id"]["gal".Length..];
            for (int i = 0; i < IPanels.PanelsPerPicture; i++)
                Add("masterGalleryParts", gallery.CreateRow(
                    ("id", $"{panelIdPrefix}_{i}"), ("gallery_id", gallery["id"]), ("index", $"{i}"), ("image_path", PanelIcon)));
        });
    }

    void AddMusicRecords()
    {
        const string PanelIcon = "Sound_icn_01_030_01";
        HashSet<string> stageSongs = [.. tables["masterStage"].Select(s => s["bgm_path"])];
        List<Row> musicRecords = ReadTable("records", "masterSoundCollection", "background", "idols");
        tables["masterSoundCollection"] = musicRecords;

        ForEachCollectingErrors(musicRecords, musicRecord =>
        {
            string song = musicRecord["bgm_path"], songName = musicRecord["name"].Split("\\n")[0];
            AddTitle(musicRecord, musicRecord["image_path"], musicRecord["background"], musicRecord["idols"], songName, bundle: "SoundJacket");

            // In stages, the rhythm game shows the song's title. All records of a song share this image.
            bool isFirstOfSong = musicRecord["level"] == FirstRecordLevel, isSongOfStage = stageSongs.Contains(song);
            if (isFirstOfSong && isSongOfStage)
                AddTitle(musicRecord, GetSongTitle(song), background: "", idols: "", songName, bundle: "SoundTitle");

            for (int i = 0; i < IPanels.PanelsPerRecord; i++)
                Add("masterSoundCollectionParts", musicRecord.CreateRow(
                    ("id", $"{musicRecord["id"]}_{i:00}"), ("sound_collection_id", musicRecord["id"]), ("index", $"{i}"),
                    ("image_path", PanelIcon)));
        });
    }

    /// <summary>Checks that the song of each stage has a title.</summary>
    void CheckStageSongs() => ForEachCollectingErrors(tables["masterStage"], stage =>
    {
        string song = stage["bgm_path"], image = GetSongTitle(song);
        if (!Titles.Exists(t => t["name"] == image))
            throw stage.Error($"song {song} needs a record of level {FirstRecordLevel} in records.tsv, or {image} in titles.tsv");
    });

    /// <summary>Returns the name of the image with a song's title.</summary>
    static string GetSongTitle(string song) => "SoundTitle_" + song.PadLeft(3, '0');

    /// <summary>
    /// Adds the scenarios. Main story scenarios share their banner with the stages of the same episode.
    /// </summary>
    void AddScenarios() => ForEachCollectingErrors(ReadTable("scenarios", "masterScenario", ["episode", .. BannerColumns]), scenario =>
    {
        string episode = scenario["episode"], number = $"{GetIdNumber(scenario, partIndex: 1):00}", name = ToPlainText(scenario["title"]);
        bool isMainStory = episode != "";
        string imageName = isMainStory ? $"BNR_ep{number}" : $"BNR_scn_{number}";
        string heading = isMainStory ? FormatPhrase("episode", episode) + "\\n" : "";

        Add("masterScenario", scenario.With(("name", name), ("image_path", imageName)));
        AddTitle(scenario, imageName, scenario["background"], scenario["idols"], heading + FormatForNarrowBanner(scenario["title"]));
        if (!isMainStory) return;

        AddBanner(scenario, $"bnr_ep_{number}", imageName);
        UpdateStages(s => s["category"] == MainStory && s["episode_id"] == episode,
            ("image_path", imageName), ("condition_message1", $"{FormatPhrase("episode", episode)}　{name}"));
    });

    void UpdateStages(Predicate<Row> filter, params (string Column, string Cell)[] cells) =>
        tables["masterStage"] = tables["masterStage"].ConvertAll(s => filter(s) ? s.With(cells) : s);

    /// <summary>Adds the scenario chapters. Their ids contain the scenario and the index.</summary>
    void AddChapters() => ForEachCollectingErrors(ReadTable("chapters", "masterScenarioChapter"), chapter =>
    {
        string scenarioId = $"scn_{GetIdNumber(chapter, partIndex: 1):00}", index = $"{GetIdNumber(chapter, partIndex: 2)}";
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
            // Players know the numbers of main stages only.
            return stage["category"] == MainStory
                ? FormatPhrase("chapter after a stage", stage["stage_index"])
                : FormatPhrase("chapter after an event stage", stage["name"]);
        }

        Row card = FindRow(tables["masterCard"], "id", conditionId, chapter);
        Row character = FindRow(tables["masterCharacter"], "id", card["character_id"], card);
        return FormatPhrase("chapter of a card", $"{card["coordinate"]}の{character["name"]}");
    }

    void AddEvents() => ForEachCollectingErrors(ReadTable("events", "masterEvent", ["before", "after", "home_background", "special_idols", .. BannerColumns]), gameEvent =>
    {
        string number = $"{GetIdNumber(gameEvent, partIndex: 1):00}", season = gameEvent.Season == 0 ? "" : $"_{gameEvent.Season + 1}";
        string banner = $"BNR_event_{number}{season}", homeBanner = $"BNR_home_{number}{season}";
        Add("masterEvent", gameEvent.With(
            ("name", ToPlainText(gameEvent["title"])), ("home_banner_id", $"bnr_home_{number}"),
            ("event_select_banner_id", $"bnr_evt_{number}"), ("event_info_banner_id", $"bnr_evt_{number}")));

        AddBanner(gameEvent, $"bnr_evt_{number}", banner);
        AddBanner(gameEvent, $"bnr_home_{number}", homeBanner);
        foreach ((string phase, string above, string below) in PhaseTexts)
            AddEventTitles(gameEvent, banner, homeBanner, phase, gameEvent.Find(above), gameEvent.Find(below));

        AddSpecialIdols(gameEvent);
        UpdateStages(s => s["event_id"] == gameEvent["id"], ("image_path", $"{banner}_S_{OpenPhase}"));
    });

    /// <summary>Gives all cards of an event's special idols a bonus in its stages.</summary>
    void AddSpecialIdols(Row gameEvent)
    {
        foreach (Row stage in tables["masterStage"].Where(s => s["event_id"] == gameEvent["id"]))
            foreach (string idolId in SplitWords(gameEvent["special_idols"]))
            {
                Row idol = FindRow(tables["masterCharacter"], "id", idolId, gameEvent);
                string idolNumber = GetIdolNumber(idol);
                foreach (Row card in cards.Where(c => GetIdolNumber(c) == idolNumber))
                    AddSpecialCards(gameEvent, stage, card);
            }
    }

    /// <summary>Adds the banners for one phase: two for the event screens and one for the home screen.</summary>
    void AddEventTitles(Row gameEvent, string banner, string homeBanner, string phase, string textAbove, string textBelow)
    {
        string largeBanner = $"{banner}_L_{phase}", smallBanner = $"{banner}_S_{phase}", largeHomeBanner = $"{homeBanner}_L_{phase}";
        string background = gameEvent["background"], idols = gameEvent["idols"];
        string smallBannerIdol = phase == OpenPhase ? idols.Split(' ')[^1] : "";
        string wideText = AddLines(FormatForWideBanner(gameEvent["title"])), narrowText = AddLines(FormatForNarrowBanner(gameEvent["title"]));

        // On this banner, the idols leave less space for the text.
        AddTitle(gameEvent, largeBanner, background, idols, narrowText);
        AddTitle(gameEvent, smallBanner, background, smallBannerIdol, wideText);
        AddTitle(gameEvent, largeHomeBanner, gameEvent["home_background"], idols, wideText);

        string AddLines(string title) => string.Join("\\n", new[] { textAbove, title, textBelow }.Where(line => line != ""));
    }

    /// <summary>
    /// Gives a card and its evolutions a bonus in an event stage. The size of the bonus depends on the card's class.
    /// </summary>
    void AddSpecialCards(Row gameEvent, Row stage, Row card)
    {
        string[] ratioColumns = ["event_effect_ratio", "friend_effect_ratio", "luck_effect_ratio", "effect_ratio"];
        Row cardClass = FindRow(classes, "class", card["class"], card);
        if (cardClass["event_effect_ratio"] == "") return;

        var ratios = ratioColumns.Select(column => (column, cardClass[column]));
        for (int step = 1; step <= StepCount; step++)
        {
            string cardId = GetStepId(card, step);
            Add("masterCardSpattack", gameEvent.CreateRow([("card_id", cardId), ("stage_id", stage["id"]), .. ratios]));
        }
    }

    /// <summary>
    /// Adds two gachas for each row: one that draws a single card, and one that draws eleven cards and can guarantee a
    /// rarity.
    /// </summary>
    void AddGachas()
    {
        ForEachCollectingErrors(ReadTable("gachas", "masterGacha", ["cost_of_1", "cost_of_11", .. BannerColumns]), gacha =>
        {
            int number = GetIdNumber(gacha, partIndex: 1);
            string bannerId = $"bnr_gch_{number:0000}", imageName = $"BNR_gacha_{number:00}";
            AddBanner(gacha, bannerId, imageName);
            AddTitle(gacha, $"{imageName}_L_{OpenPhase}", gacha["background"], gacha["idols"], FormatForNarrowBanner(gacha["title"]));

            // Only the draw of eleven cards can guarantee a rarity.
            Row withGuarantee = gacha.With(("name", ToPlainText(gacha["title"])), ("group_id", $"ggr_{number:0000}"), ("image_path", bannerId));
            Row withoutGuarantee = withGuarantee.With(("fixed_rarity", ""), ("fixed_count", ""));
            AddGacha(withoutGuarantee, drawCount: 1, gacha["cost_of_1"]);
            AddGacha(withGuarantee, drawCount: 11, gacha["cost_of_11"]);
        });
        AddClassPools();

        void AddGacha(Row gacha, int drawCount, string cost) =>
            Add("masterGacha", gacha.With(("id", $"{gacha["id"]}_{drawCount:00}"), ("draw_count", $"{drawCount}"), ("cost_count", cost)));
    }

    /// <summary>
    /// Fills the gacha pools that are named after a class. Such a pool contains all cards of the class, except cards
    /// that are in another pool of the same lottery.
    /// </summary>
    void AddClassPools()
    {
        Row[] listedRows = [.. tables["server_gacha_pool"]];
        foreach (Row rate in tables["server_gacha_rate"])
        {
            string lottery = rate["lottery_id"], pool = rate["pool"];
            HashSet<string> listedCards = [.. listedRows.Where(r => r["lottery_id"] == lottery).Select(r => r["card_id"])];

            foreach (Row card in cards.Where(BelongsToPool))
                Add("server_gacha_pool", card.CreateRow(("lottery_id", lottery), ("pool", pool), ("card_id", card["id"]), ("weight", "1")));

            bool BelongsToPool(Row card) => card["class"] == pool && card["no_gacha"] == "" && !listedCards.Contains(card["id"]);
        }
    }

    /// <summary>Adds the news. News items without a background use an existing banner.</summary>
    void AddNews()
    {
        string[] newsColumns = ["id", "banner_id", "title", "display_order", "open_at", "close_at"];
        ForEachCollectingErrors(ReadTable("news", "server_news", [.. newsColumns, .. BannerColumns]), news =>
        {
            bool hasOwnBanner = news["background"] != "";
            if (hasOwnBanner)
            {
                string bannerId = news["banner_id"], imageName = "BNR" + bannerId["bnr".Length..];
                AddBanner(news, bannerId, imageName);
                AddTitle(news, imageName, news["background"], news["idols"], FormatForNarrowBanner(news["title"]));
            }

            Row listEntry = news.With(("title", FormatForWideBanner(news["title"])));
            Add("server_news", listEntry.CreateRow(newsColumns.Select(column => (column, listEntry[column]))));
        });
    }
}
