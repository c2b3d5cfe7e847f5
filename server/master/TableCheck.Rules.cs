using System.Text.RegularExpressions;
using net;

namespace Velmira.Server;

/// <summary>The rules for individual tables. They are only checked if all ids are valid.</summary>
public sealed partial class TableCheck
{
    /// <summary>Upper limit for max_level. No player could ever train a card beyond it.</summary>
    const int MaxLevel = 999;

    const int RarityCount = 27, CharmCount = 7, StarterSetCount = 3;

    /// <summary>Number of occasions for an idol's lines. See <see cref="MasterCharacterSerif"/>.</summary>
    const int VoiceLineTypeCount = 9;

    static readonly string[] RequiredItems =
    [
        ItemIds.Stones, ItemIds.FreeStones, ItemIds.PaidStones, ItemIds.PaidStonesInGacha, ItemIds.PaidStonesInShop, ItemIds.Coins,
        ItemIds.TensionUp, ItemIds.Charge, ItemIds.ChargeAll, ItemIds.AddTime, ItemIds.FloorTicket,
    ];

    static readonly string[] RequiredSettings = ["ad_android_game_id", "ad_test_flag", GameSetting.SpecialBonusCap.Name, "init_card", "title_bgm_timing"];

    void CheckRules()
    {
        CheckUserRanks();
        CheckRarities();
        CheckFriendshipRanges();
        CheckCards();
        CheckStartItems();
        CheckStarterSets();
        CheckSkills();
        CheckCharacters();
        CheckStagesAndScenarios();
        CheckCollections();
        CheckEvents();
        CheckGachas();
        CheckShops();
        CheckRequiredRows();
        CheckBingo();
        CheckLoginBonuses();
        CheckMissions();
        CheckTeamNames();
        CheckIdols();
        CheckBots();
        CheckMessages();
        CheckSettings();
    }

    void CheckUserRanks()
    {
        int[] ranks = [.. master.masterUserRank.Select(row => row.rank)];
        bool hasNoGap = ranks.SequenceEqual(Enumerable.Range(1, ranks.Length));
        Require(ranks.Length > 0 && hasNoGap, "masterUserRank", "the ranks must be 1, 2, 3 and so on, without a gap");

        foreach (MasterUserRank rank in master.masterUserRank)
        {
            // Players start at rank 1, so it needs no experience.
            bool hasValidExp = rank.rank == 1 || rank.exp > 0;
            Require(hasValidExp && rank is { stamina: > 0, cost: > 0 }, rank, "stamina, cost and exp must be above 0");
        }
    }

    void CheckRarities()
    {
        IEnumerable<int> rarities = master.masterRarity.Select(row => row.rarity).Order();
        Require(rarities.SequenceEqual(Enumerable.Range(1, RarityCount)), "masterRarity", $"the table must contain the rarities 1 to {RarityCount}");

        foreach (MasterRarity rarity in master.masterRarity)
        {
            bool isValid = rarity is { max_level: > 1 and <= MaxLevel, max_luck_point: > 0, base_exp: > 0 };
            Require(isValid, rarity, $"max_level must be from 2 to {MaxLevel}, and max_luck_point and base_exp above 0");
            if (!isValid)
                continue;

            for (int level = 2; level <= rarity.max_level; level++)
                Require(tables.GetRequiredExp(rarity, level) > 0, rarity, $"level {level} needs experience above 0");
        }
    }

    void CheckFriendshipRanges()
    {
        MasterFriendly? previous = null;
        foreach (MasterFriendly range in master.masterFriendly)
        {
            bool followsPrevious = previous == null || range.min_point == previous.max_point + 1;
            Require(followsPrevious && range.min_point < range.max_point, range, "min_point must follow the previous max_point, and be below max_point");
            previous = range;
        }

        Require(master.masterFriendly.Count > 0, "masterFriendly", "the table is empty");
    }

    void CheckCards()
    {
        foreach (MasterCard card in master.masterCard)
        {
            bool containsCharacter = card.id.Split('_').Length >= 3 && CardMath.GetCharaId(card.id) == CardMath.GetCharaNumber(card.character_id);
            Require(containsCharacter, card, $"the third part of the id must be the number of {card.character_id}");

            bool isInRange = card is { charm: >= 1 and <= CharmCount, rarity: >= 1 and <= RarityCount };
            Require(isInRange, card, $"charm must be from 1 to {CharmCount}, and rarity from 1 to {RarityCount}");

            bool isVisible = card is { left_scaling: > 0, center_scaling: > 0, right_scaling: > 0, unique_scaling: > 0 };
            Require(isVisible, card, "the scaling must be above 0, or the idol is invisible");

            if (card.IsIdol)
                Require(card is { skill_id: not "", dorama_id: not "" }, card, "an idol's card needs a skill_id and a dorama_id");

            string evolvedId = master.masterEvolution.Find(row => row.card_id == card.id)?.evolution_card_id ?? "";
            Require(card.evolution_card_id == evolvedId, card, "evolution_card_id differs from masterEvolution");
        }

        foreach (MasterEvolution evolution in master.masterEvolution)
            Require(!evolution.MaterialIds().Contains(evolution.card_id), evolution, $"{evolution.card_id} can't be a material for its own evolution");

        foreach (MasterPresentCondition trained in master.masterPresentCondition)
            Require(trained is { card_level: > 0, card_luck_point: > 0 }, trained, "card_level and card_luck_point must be above 0");
    }

    /// <summary>Checks the items and cards that every new player gets.</summary>
    void CheckStartItems()
    {
        foreach (StartValue startValue in start.Where(row => row.name is "items" or "cards"))
        {
            string table = startValue.name == "items" ? "masterItem" : "masterCard";
            foreach (string pair in startValue.value.Split(',', StringSplitOptions.RemoveEmptyEntries))
                Require(IsIdWithCount(pair, ids[table]), startValue, $"invalid entry \"{pair}\" in {startValue.name}. Use ID:COUNT");
        }
    }

    /// <summary>Checks the starter sets, which contain three idols each. New players choose one set.</summary>
    void CheckStarterSets()
    {
        // The player chooses one of these idols and gets a set, which must start with the chosen idol.
        string[] shownCards = master.masterGameConfig.Find(row => row.name == "init_card")?.value.Split(',') ?? [];
        for (int set = 1; set <= StarterSetCount; set++)
        {
            string[] cards = tables.GetStartValue($"tutorial_card_set_{set}").Split(',');
            bool startsWithShownCard = shownCards.Length == StarterSetCount && cards[0] == shownCards[set - 1];
            Require(startsWithShownCard, "server_start", $"tutorial_card_set_{set} must start with card {set} of init_card");

            bool areIdols = cards.All(id => tables.FindCard(id) is { IsIdol: true });
            bool areThreeCharacters = cards.Length == TeamRules.MemberCount && cards.DistinctBy(CardMath.GetCharaId).Count() == TeamRules.MemberCount;
            Require(areIdols && areThreeCharacters, "server_start", $"tutorial_card_set_{set} must contain three different idols");
        }
    }

    static bool IsIdWithCount(string text, HashSet<string> validIds) =>
        text.Split(':') is [var id, var count] && validIds.Contains(id) && int.TryParse(count, out int number) && number > 0;

    void CheckSkills()
    {
        foreach (MasterSkill skill in master.masterSkill)
            Require(skill.type_id is >= 1 and <= SkillTypeId.LastIdolSkill && ParseIdPart(skill.id, 2) > 0, skill,
                $"type_id must be from 1 to {SkillTypeId.LastIdolSkill}, and the third part of the id a number");

        foreach (MasterDorama dorama in master.masterDorama)
            Require(dorama.type_id > SkillTypeId.LastIdolSkill && ParseIdPart(dorama.id, 1) > 0, dorama,
                $"type_id must be {SkillTypeId.LastIdolSkill + 1} or higher, and the second part of the id a number");
    }

    void CheckCharacters()
    {
        foreach (MasterCharacter character in master.masterCharacter)
            Require(Regex.IsMatch(character.id, @"^chr_\d{4}$") && character.charm is >= 1 and <= CharmCount, character,
                $"the id must be like chr_0001, and charm from 1 to {CharmCount}");
    }

    void CheckStagesAndScenarios()
    {
        for (int i = 1; i <= Tutorial.StepCount; i++)
            Require(tables.FindStage($"stg_50_{i:0000}")?.category == StageCategory.Tutorial, "masterStage", $"tutorial stage stg_50_{i:0000} not found");

        foreach (MasterStage stage in master.masterStage)
        {
            CheckStageIdols(stage);
            CheckStageScores(stage);
            CheckStageSettings(stage);
            CheckStageGifts(stage);

            Require(stage.category != StageCategory.Event || stage.event_id != "", stage, "an event stage needs an event_id");
            CheckPeriod(stage, stage.open_at, stage.close_at);
        }

        CheckMainStageOrder();
        foreach (MasterScenarioChapter chapter in master.masterScenarioChapter)
            Require(chapter.text_path != "" && chapter.scenario_id != "", chapter, "text_path and scenario_id are required");
    }

    void CheckStageIdols(MasterStage stage)
    {
        string[] idols =
        [
            stage.panel1_character_id, stage.panel2_character_id, stage.panel3_character_id, stage.panel4_character_id,
            stage.panel5_character_id, stage.panel6_character_id, stage.panel7_character_id,
        ];
        int differentIdols = idols.Where(id => id != "").Distinct().Count();
        Require(differentIdols >= 4, stage, "a stage needs at least four different idols in panel1_character_id to panel7_character_id");
    }

    /// <summary>Checks the points for each rank. Only rank C may need as many as clearing the stage.</summary>
    void CheckStageScores(MasterStage stage)
    {
        int[] rankScores = stage.RankScores();
        bool areRanksDistinct = rankScores.Distinct().Count() == rankScores.Length;
        bool areInOrder = stage.clear_like_point <= rankScores[0] && rankScores.SequenceEqual(rankScores.Order());
        Require(areRanksDistinct && areInOrder, stage, "the points for clearing the stage and for each rank must increase");
    }

    void CheckStageSettings(MasterStage stage)
    {
        Require(int.TryParse(stage.bgm_path, out _), stage, "bgm_path must be a number");
        Require(stage.puzzle_bgm_path is "" or "0" or "1" or "2", stage, $"puzzle_bgm_path must be 0, 1 or 2, not \"{stage.puzzle_bgm_path}\"");
        Require(stage is { episode_id: > 0, section_id: > 0, stage_index: > 0 }, stage, "episode_id, section_id and stage_index must be above 0");

        int[] rarityCaps = [stage.card1_rarity_cap, stage.card2_rarity_cap, stage.card3_rarity_cap];
        Require(rarityCaps.All(cap => cap is >= 0 and <= RarityCount), stage, $"the rarity caps must be from 0 to {RarityCount}");
    }

    void CheckStageGifts(MasterStage stage)
    {
        bool hasRequiredGifts = stage is { gift1_id: not "", gift2_id: not "", gift3_id: not "", dorama_gift_id: not "", perfect_gift_id: not "" };
        Require(hasRequiredGifts, stage, "gift1_id, gift2_id, gift3_id, dorama_gift_id and perfect_gift_id are required");

        IEnumerable<RewardInfo> giftsFromFirstRewardedRank = StageGifts.GetRankGifts(stage).SkipWhile(gift => gift.itemId == "");
        Require(giftsFromFirstRewardedRank.All(gift => gift.itemId != ""), stage, "if a rank has a gift, all higher ranks need one, too");
    }

    void CheckMainStageOrder()
    {
        var mainStages = master.masterStage.Where(stage => stage.category == StageCategory.Main)
            .OrderBy(stage => stage.episode_id).ThenBy(stage => stage.section_id);
        Require(mainStages.Any(), "masterStage", "there must be at least one main stage");
        foreach ((int index, MasterStage stage) in mainStages.Index())
            Require(stage.stage_index == index + 1, stage, $"stage_index must be {index + 1}, the position among the main stages");
    }

    void CheckCollections()
    {
        foreach (MasterGallery picture in master.masterGallery)
        {
            Require(picture.open_index is >= 1 and <= IPanels.PanelsPerPicture, picture, $"open_index must be from 1 to {IPanels.PanelsPerPicture}");
            var panels = master.masterGalleryParts.Where(part => part.gallery_id == picture.id).Select(part => part.index);
            Require(panels.Order().SequenceEqual(Enumerable.Range(0, IPanels.PanelsPerPicture)), picture,
                $"masterGalleryParts must contain the panels 0 to {IPanels.PanelsPerPicture - 1}");
        }

        foreach (MasterSoundCollection record in master.masterSoundCollection)
        {
            var panels = master.masterSoundCollectionParts.Where(part => part.sound_collection_id == record.id).Select(part => part.index);
            Require(panels.Order().SequenceEqual(Enumerable.Range(0, IPanels.PanelsPerRecord)), record,
                $"masterSoundCollectionParts must contain the panels 0 to {IPanels.PanelsPerRecord - 1}");
        }
    }

    void CheckEvents()
    {
        foreach (MasterEvent gameEvent in master.masterEvent)
        {
            string[] dates = [gameEvent.announce_at, gameEvent.open_at, gameEvent.close_at, gameEvent.end_at];
            long[] times = [.. dates.Select(JapanTime.ParseUnixTime)];
            // The order of a fixed and a relative date depends on when the server was first started.
            bool areInOrder = times.SequenceEqual(times.Order()) || tables.HasFixedAndRelativeDates(gameEvent.id);
            Require(areInOrder, gameEvent, "announce_at, open_at, close_at and end_at must be in this order");
            Require(master.masterStage.Exists(stage => stage.event_id == gameEvent.id), gameEvent, "an event needs at least one stage");

            if (gameEvent.active_flag == EventKind.Ornaments)
                Require(HasOrnamentBoard(gameEvent), gameEvent, "an ornament event needs rows in masterEventCollectionReward and masterEventCollectionRewardParts");
            if (gameEvent.active_flag == EventKind.Gathering)
                Require(master.masterEventGatherRanking.Exists(row => row.event_id == gameEvent.id), gameEvent, "this kind of event needs a row in masterEventGatherRanking");
        }

        foreach (MasterEventReward goal in master.masterEventReward)
        {
            Require(goal.item_id != "" || goal.title_id != "", goal, "item_id or title_id is required");

            bool setsTitle = master.masterEvent.Exists(gameEvent => gameEvent.id == goal.event_id && gameEvent.active_flag == EventKind.Ranking);
            Require(goal.title_id != "" || !setsTitle, goal, "title_id is required, because the player's title changes with each goal of this event");
        }

        foreach (MasterEventGatherPointReward goal in master.masterEventGatherPointReward)
            Require(goal.item_id != "", goal, "item_id is required");
        foreach (MasterEventScoreAttackPointReward goal in master.masterEventScoreAttackPointReward)
            Require(goal.item_id != "", goal, "item_id is required");
    }

    bool HasOrnamentBoard(MasterEvent gameEvent)
    {
        var boards = master.masterEventCollectionReward.Where(board => board.event_id == gameEvent.id);
        return boards.Any(board => master.masterEventCollectionRewardParts.Exists(part => part.event_collection_reward_id == board.id));
    }

    void CheckGachas()
    {
        foreach (GachaPoolCard card in gachaPools)
            Require(card.card_id != "" && card.weight > 0, card, "card_id and a weight above 0 are required");
        foreach (GachaRate pool in gachaRates)
            Require(pool.rate > 0 && tables.GachaPools[(pool.lottery_id, pool.pool)].Any(), pool, $"the pool {pool.pool} needs cards and a rate above 0");
        if (errors.Count > 0)
            return;

        foreach (var group in master.masterGacha.GroupBy(row => row.group_id))
        {
            IEnumerable<int> drawCounts = group.Select(row => row.draw_count).Order();
            Require(drawCounts.SequenceEqual([1, 11]), group.First(), "a gacha needs one row for 1 card and one for 11 cards");
        }

        foreach (MasterGacha gacha in master.masterGacha)
        {
            bool isTicket = gacha.cost_item_type == ItemKind.EventItem;
            bool isCurrency = gacha.cost_item_id is ItemIds.Stones or ItemIds.PaidStonesInGacha or ItemIds.Coins;
            Require(isTicket || isCurrency, gacha, $"cost_item_id can't be {gacha.cost_item_id}");

            int totalRate = tables.GachaRates[gacha.lottery_id].Sum(pool => pool.rate);
            Require(totalRate == 10_000, gacha, $"the rates of lottery {gacha.lottery_id} must add up to 10000");

            bool canGuaranteeRarity = gacha.fixed_count == 0 || Gacha.GetPools(tables, gacha, isGuaranteed: true).Count > 0;
            Require(canGuaranteeRarity, gacha, "no pool contains cards with the guaranteed rarity");
            CheckPeriod(gacha, gacha.open_at, gacha.close_at);
        }
    }

    void CheckShops()
    {
        foreach (MasterItemShop offer in master.masterItemShop)
        {
            bool hasValidPrice = offer is { cost_item_count: > 0, cost_item_id: ItemIds.Stones or ItemIds.PaidStonesInShop or ItemIds.Coins };
            Require(offer.item_count > 0 && hasValidPrice, offer, "item_count and cost_item_count must be above 0, and cost_item_id must be itm_jewel, itm_pay_jewel or itm_agepo");
            Require(offer.item_id.StartsWith("pit_"), offer, $"item_id must be an item for stages (pit_), not {offer.item_id}");
        }

        foreach (MasterPurchaseSetItem set in master.masterPurchaseSetItem)
        {
            Require(master.masterPurchase.Exists(pack => pack.pay_num == set.pay_num), set, $"pay_num {set.pay_num} not found in masterPurchase");
            CheckPeriod(set, set.open_at, set.close_at);
        }

        foreach (MasterPurchaseBonus bonus in master.masterPurchaseBonus)
            Require(bonus.open_at != "" && bonus.close_at != "", bonus, "open_at and close_at are required");
    }

    void CheckRequiredRows()
    {
        foreach (string id in RequiredItems)
            Require(tables.FindItem(id) != null, "masterItem", $"{id} is required");
        Require(master.masterTitle.Exists(title => title.id == TitleId.Default), "masterTitle", $"{TitleId.Default} is required");
        Require(master.masterTowerConfig is [{ item1_id: not "", item2_id: not "" }, ..], "masterTowerConfig", "a row with item1_id and item2_id is required");
    }

    void CheckBingo()
    {
        Require(master.masterBingo.Count > 0, "masterBingo", "the table is empty");
        foreach (MasterBingo card in master.masterBingo)
            CheckPeriod(card, card.open_at, card.close_at);
    }

    /// <summary>Checks that a row has both dates or neither. <see cref="Period"/> ignores a single date.</summary>
    void CheckPeriod(object row, string openAt, string closeAt) =>
        Require((openAt == "") == (closeAt == ""), row, "set both open_at and close_at, or neither");

    void CheckLoginBonuses()
    {
        foreach (MasterLoginBonus bonus in master.masterLoginBonus)
        {
            Require(ParseIdPart(bonus.id, 1) > 0, bonus, "the second part of the id must be a number above 0");

            List<MasterLoginBonusReward> rewards = master.masterLoginBonusReward.FindAll(row => row.login_bonus_id == bonus.id);
            IEnumerable<int> rewardedDays = rewards.Select(row => row.count).Order();
            bool hasValidCount = bonus.bonus_count is >= 1 and <= LoginBonusRules.MaxRewards;
            Require(hasValidCount && rewardedDays.SequenceEqual(Enumerable.Range(1, bonus.bonus_count)), bonus,
                $"bonus_count must be from 1 to {LoginBonusRules.MaxRewards}, with one reward for each day");

            foreach (MasterLoginBonusReward reward in rewards)
                Require(reward.item_type is ItemKind.Item or ItemKind.Card or ItemKind.EventItem, reward, "the reward must be an item, a card or a ticket");
            Require(bonus.open_at != "" && bonus.close_at != "", bonus, "open_at and close_at are required");
        }

        var bonusesByType = master.masterLoginBonus.GroupBy(bonus => ParseIdPart(bonus.id, 1));
        foreach (var birthdayBonuses in bonusesByType.Where(bonuses => bonuses.Key >= LoginBonusType.MinBirthday))
            Require(birthdayBonuses.Count() <= LoginBonusRules.MaxBirthdayBonuses, birthdayBonuses.Last(),
                $"there can't be more than {LoginBonusRules.MaxBirthdayBonuses} birthday bonuses of type {birthdayBonuses.Key}");
    }

    void CheckMissions()
    {
        foreach (MasterMission mission in master.masterMission)
        {
            bool hasValidType = mission.mission_type is MissionType.Beginner or MissionType.Daily or MissionType.Record;
            Require(hasValidType, mission, "mission_type must be 0 (beginners), 1 (daily) or 2 (records)");

            bool hasValidCondition = Enum.IsDefined((MissionCondition)mission.condition_type) && mission.condition_value > 0;
            Require(hasValidCondition, mission, "condition_type must be a value of MissionCondition, and condition_value above 0");

            int maxValue = (MissionCondition)mission.condition_type switch
            {
                MissionCondition.MainStageCleared => master.masterStage.Count(stage => stage.category == StageCategory.Main),
                MissionCondition.UserRank => master.masterUserRank.Count,
                MissionCondition.ChaptersRead => master.masterScenarioChapter.Count,
                _ => int.MaxValue,
            };
            Require(mission.condition_value <= maxValue, mission, $"condition_value can't be above {maxValue}");

            bool hasValidReward = mission.item_type is ItemKind.Item or ItemKind.SkillItem or ItemKind.Card or ItemKind.EventItem;
            Require(hasValidReward && mission.item_count > 0, mission, "the reward must be an item, a card or a ticket, with an item_count above 0");
        }

        bool showsDailyMissions = tables.GetSetting("daily_mission_panel", 0) == 1;
        int[] requiredTypes = showsDailyMissions ? [MissionType.Beginner, MissionType.Daily] : [MissionType.Beginner];
        foreach (int type in requiredTypes)
        {
            // A mission for receiving all other rewards isn't enough, because there would be no others.
            bool hasMission = master.masterMission.Exists(row => row.mission_type == type && row.condition_type != (int)MissionCondition.AllReceived);
            Require(hasMission, "masterMission", $"a mission with mission_type {type} is required");
        }
    }

    void CheckTeamNames() =>
        Require(master.masterTeamName.Exists(row => row.id_type == TeamNameType.Default), "masterTeamName", "a default name (id_type 0) is required");

    /// <summary>
    /// Checks that each idol has a line for every occasion, a hint for the bingo card, and a friend ticket in the tower.
    /// </summary>
    void CheckIdols()
    {
        foreach (string id in master.masterCard.Where(card => card.IsIdol).Select(card => card.character_id).Distinct())
        {
            for (int type = 1; type <= VoiceLineTypeCount; type++)
            {
                bool hasLine = master.masterCharacterSerif.Exists(row => row.character_id == id && row.serif_type == type);
                Require(hasLine, "masterCharacterSerif", $"{id} needs a line with serif_type {type}");
            }

            Require(master.masterTowerSerif.Exists(row => row.character_id == id), "masterTowerSerif", $"{id} needs a line");

            string bingoHint = $"msg_bh_{CardMath.GetCharaNumber(id):0000}";
            Require(ids["masterMessage"].Contains(bingoHint), "masterMessage", $"{id} needs the message {bingoHint}");

            bool hasTicket = master.masterTowerShopItem.Exists(offer => tables.FindCard(offer.item_id)?.friend_character_id == id);
            Require(hasTicket, "masterTowerShopItem", $"{id} needs a friend ticket");
        }
    }

    void CheckBots()
    {
        foreach (Bot bot in bots)
        {
            Require(tables.FindCard(bot.leader_card_id) is { IsIdol: true }, bot, "leader_card_id must be an idol's card");
            Require(PlayerName.Validate(bot.name) == bot.name, bot, "players can't have this name");

            bool isCodeNumber = Regex.IsMatch(bot.user_code, "^[1-9][0-9]*$");
            bool isBotId = bot.user_id is > 0 and < World.FirstUserId;
            Require(isCodeNumber && isBotId, bot, $"user_code must be a number, and user_id from 1 to {World.FirstUserId - 1}");

            // The first card is the leader, which is in the bot's own row.
            bool hasTeam = teams.Exists(team => team.user_id == bot.user_id && team is { second_card_id: not "", third_card_id: not "" });
            Require(hasTeam, bot, "a team with three cards is required");
        }

        Require(bots.Count >= 3, "server_player", "at least three players are required");
    }

    void CheckMessages()
    {
        foreach (MasterMessage text in master.masterMessage)
        {
            Require(text.message.Trim() != "", text, "the message is empty");

            string[] placeholders = [.. Placeholder().Matches(text.message).Select(match => match.Value).Distinct().Order()];
            bool areNumbered = placeholders.SequenceEqual(Enumerable.Range(0, placeholders.Length).Select(number => $"{{{number}}}"));
            bool hasOtherBraces = Placeholder().Replace(text.message, "").AsSpan().ContainsAny('{', '}');
            Require(areNumbered && !hasOtherBraces, text, "the placeholders must be {0}, {1} and so on");
        }

        // Each hint has a title (ht) and a text (hd).
        HashSet<string> messageIds = ids["masterMessage"];
        int hintCount = master.masterMessage.Count(row => row.id.StartsWith("msg_hd_"));
        for (int i = 1; i <= hintCount; i++)
        {
            bool isComplete = messageIds.Contains($"msg_hd_{i:0000}") && messageIds.Contains($"msg_ht_{i:0000}");
            Require(isComplete, "masterMessage", $"hint {i} is missing");
        }
    }

    void CheckSettings()
    {
        foreach (string name in RequiredSettings)
            Require(master.masterGameConfig.Exists(row => row.name == name), "masterGameConfig", $"{name} is required");
        Require(tables.GetSetting(GameSetting.StaminaInterval.Name, 0) > 0, "masterGameConfig", $"{GameSetting.StaminaInterval.Name} must be above 0");
        Require(tables.GetSetting("assetbundle_cach_size", 0) is > 0 and < 2048, "masterGameConfig", "assetbundle_cach_size must be from 1 to 2047");
    }
}
