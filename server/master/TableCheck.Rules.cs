using System.Text.RegularExpressions;
using net;

namespace Velmira.Server;

/// <summary>The rules for each table. Checked after all ids have turned out to be valid.</summary>
public sealed partial class TableCheck
{
    /// <summary>No player could ever train a card beyond this level.</summary>
    const int MaxLevel = 999;

    static readonly string[] RequiredItems =
    [
        "itm_jewel", "itm_freejewel", "itm_pay_jewel", "itm_payjewel", "pay_jewel_only", "itm_agepo",
        "pit_0001", "pit_0002", "pit_0003", "pit_0004", "floor_ticket",
    ];

    static readonly string[] RequiredSettings = ["ad_android_game_id", "ad_test_flag", "effect_ratio_cap", "init_card", "title_bgm_timing"];

    void Rules()
    {
        Levels();
        Cards();
        NewPlayers();
        Skills();
        StagesAndScenarios();
        Collections();
        Events();
        Gachas();
        Shops();
        LoginBonuses();
        Missions();
        People();
        Messages();
        Settings();
    }

    void Levels()
    {
        Require(master.masterUserRank.Count > 0 && master.masterUserRank.Select(row => row.rank).SequenceEqual(Enumerable.Range(1, master.masterUserRank.Count)),
            "masterUserRank", "no rank, or a gap between them");
        foreach (MasterUserRank rank in master.masterUserRank)
            Require(rank.stamina > 0 && rank.cost > 0 && (rank.rank == 1 || rank.exp > 0), rank, "stamina, cost and exp must be above 0");
        Require(master.masterRarity.Select(row => row.rarity).Order().SequenceEqual(Enumerable.Range(1, 27)), "masterRarity", "not the rarities 1 to 27");
        foreach (MasterRarity rarity in master.masterRarity)
        {
            bool counts = rarity is { max_level: > 1 and <= MaxLevel, max_luck_point: > 0, base_exp: > 0 };
            Require(counts, rarity, $"levels from 2 to {MaxLevel}, luck and experience above 0");
            for (int level = 2; counts && level <= rarity.max_level; level++)
                Require(tables.NeedExp(rarity, level) > 0, rarity, $"level {level} needs no experience");
        }
        for (int i = 0; i < master.masterFriendly.Count; i++)
            Require(master.masterFriendly[i].min_point < master.masterFriendly[i].max_point
                && (i == 0 || master.masterFriendly[i].min_point == master.masterFriendly[i - 1].max_point + 1), master.masterFriendly[i], "a gap or an empty level");
        Require(master.masterFriendly.Count > 0, "masterFriendly", "has no row");
    }

    void Cards()
    {
        foreach (MasterCard card in master.masterCard)
        {
            Require(card.id.Split('_').Length >= 3 && CardMath.GetCharaId(card.id) == CardMath.GetCharaNumber(card.character_id), card,
                $"the third part of the id is not the number of {card.character_id}");
            Require(card is { charm: >= 1 and <= 7, rarity: >= 1 and <= 27 }, card, "charm or rarity");
            Require(card is { left_scaling: > 0, center_scaling: > 0, right_scaling: > 0, unique_scaling: > 0 }, card, "a scaling of 0 hides the idol");
            Require(!Player.IsIdol(card) || card.skill_id != "" && card.dorama_id != "", card, "an idol without skill or drama");
            Require(card.evolution_card_id == (master.masterEvolution.Find(row => row.card_id == card.id)?.evolution_card_id ?? ""), card,
                "masterEvolution tells of another next form");
        }
        foreach (MasterEvolution evolution in master.masterEvolution)
            Require(evolution.card_id != evolution.item1_id && evolution.card_id != evolution.item2_id && evolution.card_id != evolution.item3_id
                && evolution.card_id != evolution.item4_id && evolution.card_id != evolution.item5_id, evolution,
                $"{evolution.card_id} would be used up by its own evolution");
        foreach (MasterPresentCondition trained in master.masterPresentCondition)
            Require(trained is { card_level: > 0, card_luck_point: > 0 }, trained, "level and luck must be above 0");
    }

    /// <summary>Checks what new players start with, including the three starter sets.</summary>
    void NewPlayers()
    {
        foreach (StartValue given in start.Where(row => row.name is "items" or "cards"))
            foreach (string pair in given.value.Split(',', StringSplitOptions.RemoveEmptyEntries))
                Require(pair.Split(':') is [var id, var count] && ids[given.name == "items" ? "masterItem" : "masterCard"].Contains(id) && int.TryParse(count, out int many) && many > 0,
                    given, $"\"{pair}\" in {given.name} is none of them with its number");
        string[] first = master.masterGameConfig.Find(row => row.name == "init_card")?.value.Split(',') ?? [];
        for (int set = 1; set <= 3; set++)
        {
            string[] cards = tables.Start($"tutorial_card_set_{set}").Split(',');
            Require(first.Length == 3 && cards[0] == first[set - 1], "server_start", $"tutorial_card_set_{set} does not begin with the idol of init_card");
            Require(cards.Length == 3 && cards.Select(id => tables.Card(id)).All(card => card != null && Player.IsIdol(card))
                && cards.DistinctBy(CardMath.GetCharaId).Count() == 3, "server_start", $"tutorial_card_set_{set}: not three different idols");
        }
    }

    void Skills()
    {
        foreach (MasterSkill skill in master.masterSkill)
            Require(skill.type_id is >= 1 and <= 16 && ParseIdPart(skill.id, 2) > 0, skill, "type_id 1 to 16, a number as third part of the id");
        foreach (MasterDorama dorama in master.masterDorama)
            Require(dorama.type_id >= 17 && ParseIdPart(dorama.id, 1) > 0, dorama, "type_id from 17, a number as second part of the id");
        foreach (MasterCharacter character in master.masterCharacter)
            Require(Regex.IsMatch(character.id, @"^chr_\d{4}$") && character.charm is >= 1 and <= 7, character, "id or charm");
    }

    void StagesAndScenarios()
    {
        for (int i = 1; i <= Stages.LastTutorialStep; i++)
            Require(tables.Stage($"stg_50_{i:0000}")?.category == StageCategory.Tutorial, "masterStage", $"no tutorial stage {i}");
        foreach (MasterStage stage in master.masterStage)
        {
            string[] panels = [stage.panel1_character_id, stage.panel2_character_id, stage.panel3_character_id, stage.panel4_character_id,
                stage.panel5_character_id, stage.panel6_character_id, stage.panel7_character_id];
            int[] scores = [stage.clear_like_point, stage.rank_c_like_point, stage.rank_b_like_point, stage.rank_a_like_point, stage.rank_s_like_point];
            Require(panels.Where(id => id != "").Distinct().Count() >= 4, stage, "fewer than four faces");
            Require(scores.SequenceEqual(scores.Order()) && scores.Skip(1).Distinct().Count() == 4, stage, "the scores do not rise");
            Require(int.TryParse(stage.bgm_path, out _), stage, "bgm_path is no number");
            Require(stage.puzzle_bgm_path is "" or "0" or "1" or "2", stage, $"puzzle_bgm_path \"{stage.puzzle_bgm_path}\" is none of the board's music 0 to 2");
            Require(stage is { episode_id: > 0, section_id: > 0, stage_index: > 0 }, stage, "would not be listed");
            Require(new[] { stage.card1_rarity_cap, stage.card2_rarity_cap, stage.card3_rarity_cap }.All(cap => cap is >= 0 and <= 27), stage,
                "a cap beyond the rarities");
            Require(stage is { gift1_id: not "", gift2_id: not "", gift3_id: not "", dorama_gift_id: not "", perfect_gift_id: not "" }, stage,
                "three gifts, one for the drama and one for the perfect rhythm part are needed");
            Require(StageGifts.ForRanks(stage).SkipWhile(gift => gift.itemId == "").All(gift => gift.itemId != ""), stage,
                "a rank without gift above one that has a gift");
            Require(stage.category != StageCategory.Event || stage.event_id != "", stage, "an event stage without event");
        }
        var main = master.masterStage.Where(stage => stage.category == StageCategory.Main).OrderBy(stage => stage.episode_id).ThenBy(stage => stage.section_id);
        Require(main.Any(), "masterStage", "no main stage");
        foreach ((int index, MasterStage stage) in main.Index())
            Require(stage.stage_index == index + 1, stage, $"stage_index must be {index + 1}: it counts the main stages by episode_id and section_id");
        foreach (MasterScenarioChapter chapter in master.masterScenarioChapter)
            Require(chapter.text_path != "" && chapter.scenario_id != "", chapter, "no text or scenario");
    }

    void Collections()
    {
        foreach (MasterGallery picture in master.masterGallery)
        {
            Require(picture.open_index is >= 1 and <= IPanels.OfPicture, picture, $"open_index must be 1 to {IPanels.OfPicture}");
            Require(master.masterGalleryParts.Where(part => part.gallery_id == picture.id).Select(part => part.index).Order().SequenceEqual(Enumerable.Range(0, IPanels.OfPicture)),
                picture, $"masterGalleryParts must have its panels 0 to {IPanels.OfPicture - 1}");
        }
        foreach (MasterSoundCollection record in master.masterSoundCollection)
            Require(master.masterSoundCollectionParts.Where(part => part.sound_collection_id == record.id).Select(part => part.index).Order().SequenceEqual(Enumerable.Range(0, IPanels.OfRecord)),
                record, $"masterSoundCollectionParts must have its panels 0 to {IPanels.OfRecord - 1}");
    }

    void Events()
    {
        foreach (MasterEvent played in master.masterEvent)
        {
            long[] times = [.. new[] { played.announce_at, played.open_at, played.close_at, played.end_at }.Select(JapanTime.Seconds)];
            Require(times.SequenceEqual(times.Order()) || tables.HasMixedDates(played.id), played, "its times do not follow each other");
            Require(master.masterStage.Exists(stage => stage.event_id == played.id), played, "has no stage, so nobody would see it");
            Require(played.active_flag != EventKind.Ornaments || master.masterEventCollectionReward.Exists(board => board.event_id == played.id
                && master.masterEventCollectionRewardParts.Exists(part => part.event_collection_reward_id == board.id)), played, "has no board");
            Require(played.active_flag != EventKind.Gathering || master.masterEventGatherRanking.Exists(row => row.event_id == played.id), played,
                "has no row in masterEventGatherRanking");
        }
        foreach (MasterEventReward goal in master.masterEventReward)
            Require(goal.item_id != "" || goal.title_id != "", goal, "gives neither an item nor a title");
        foreach (MasterEventGatherPointReward goal in master.masterEventGatherPointReward)
            Require(goal.item_id != "", goal, "gives nothing");
        foreach (MasterEventScoreAttackPointReward goal in master.masterEventScoreAttackPointReward)
            Require(goal.item_id != "", goal, "gives nothing");
    }

    void Gachas()
    {
        foreach (GachaPoolCard card in gachaPools)
            Require(card.card_id != "" && card.weight > 0, card, "no card or no weight");
        foreach (GachaRate pool in gachaRates)
            Require(pool.rate > 0 && tables.GachaPools[(pool.lottery_id, pool.pool)].Any(), pool, $"pool {pool.pool} has no cards or no rate");
        if (faults.Count > 0)
            return;
        foreach (var group in master.masterGacha.GroupBy(row => row.group_id))
            Require(group.Select(row => row.draw_count).Order().SequenceEqual([1, 11]), group.First(), "not one draw of 1 and one of 11 cards");
        foreach (MasterGacha gacha in master.masterGacha)
        {
            Require(gacha.cost_item_type == ItemKind.EventItem || gacha.cost_item_id is "itm_jewel" or "pay_jewel_only" or "itm_agepo", gacha,
                $"would not be listed for its price {gacha.cost_item_id}");
            Require(tables.GachaRates[gacha.lottery_id].Sum(pool => pool.rate) == 10_000, gacha, $"the rates of lottery {gacha.lottery_id} are not 10000 in all");
            Require(gacha.fixed_count == 0 || Gacha.GetPools(tables, gacha, true).Count > 0, gacha, "no pool holds what it promises");
        }
    }

    void Shops()
    {
        foreach (MasterItemShop offer in master.masterItemShop)
        {
            Require(offer is { item_count: > 0, cost_item_count: > 0, cost_item_id: "itm_jewel" or "itm_pay_jewel" or "itm_agepo" }, offer, "price or count");
            Require(offer.item_id.StartsWith("pit_"), offer, $"{offer.item_id}: before a stage only things for the stage are sold (pit_)");
        }
        foreach (MasterPurchaseSetItem set in master.masterPurchaseSetItem)
            Require(master.masterPurchase.Exists(pack => pack.pay_num == set.pay_num), set, $"would not be sold: masterPurchase has no price for pay_num {set.pay_num}");
        foreach (string id in RequiredItems)
            Require(tables.Item(id) != null, "masterItem", $"no {id}");
        Require(master.masterTitle.Exists(title => title.id == Titles.Default), "masterTitle", $"no {Titles.Default}");
        Require(master.masterTowerConfig is [{ item1_id: not "", item2_id: not "" }, ..], "masterTowerConfig", "no row, or no item1_id or item2_id: the points that the tower pays with");
        Require(master.masterBingo.Count > 0, "masterBingo", "has no row");
    }

    void LoginBonuses()
    {
        foreach (MasterLoginBonus bonus in master.masterLoginBonus)
        {
            var days = master.masterLoginBonusReward.Where(row => row.login_bonus_id == bonus.id).ToList();
            Require(ParseIdPart(bonus.id, 1) > 0, bonus, "the second part of the id tells the kind, from 1");
            Require(bonus.bonus_count is >= 1 and <= 7 && days.Select(row => row.count).Order().SequenceEqual(Enumerable.Range(1, bonus.bonus_count)), bonus,
                "one reward for each of 1 to 7 days");
            foreach (MasterLoginBonusReward day in days)
                Require(day.item_type is ItemKind.Item or ItemKind.Card or ItemKind.EventItem, day, "a reward that the dialog cannot name");
            Require(bonus.open_at != "" && bonus.close_at != "", bonus, "never opens without a window");
        }
        foreach (var kind in master.masterLoginBonus.GroupBy(bonus => ParseIdPart(bonus.id, 1)).Where(kind => kind.Key >= 3))
            Require(kind.Count() <= 3, kind.Last(), $"more than three login bonuses of kind {kind.Key}");
    }

    void Missions()
    {
        foreach (MasterMission mission in master.masterMission)
        {
            Require(mission.mission_type is >= 0 and <= 2, mission, "mission_type is 0 for beginners, 1 daily, 2 records: nobody would see it");
            Require(Enum.IsDefined((MissionCondition)mission.condition_type) && mission.condition_value > 0, mission, "nothing counts its condition");
            int most = (MissionCondition)mission.condition_type switch
            {
                MissionCondition.MainStageCleared => master.masterStage.Count(stage => stage.category == StageCategory.Main),
                MissionCondition.UserRank => master.masterUserRank.Count,
                MissionCondition.ChaptersRead => master.masterScenarioChapter.Count,
                _ => int.MaxValue,
            };
            Require(mission.condition_value <= most, mission, $"condition_value is above {most}, so nobody gets there");
            Require(mission.item_type is ItemKind.Item or ItemKind.SkillItem or ItemKind.Card or ItemKind.EventItem && mission.item_count > 0, mission,
                "a reward that the present box cannot show");
        }
        bool daily = tables.Config("daily_mission_panel", 0) == 1;
        foreach (int kind in daily ? new[] { 0, 1 } : [0])
            Require(master.masterMission.Exists(row => row.mission_type == kind && row.condition_type != (int)MissionCondition.AllReceived), "masterMission",
                $"no mission of kind {kind}");
    }

    void People()
    {
        Require(master.masterTeamName.Exists(row => row.id_type == 0), "masterTeamName", "no default name (id_type 0)");
        foreach (string id in master.masterCard.Where(Player.IsIdol).Select(card => card.character_id).Distinct())
            for (int kind = 1; kind <= 9; kind++)
                Require(master.masterCharacterSerif.Exists(row => row.character_id == id && row.serif_type == kind), "masterCharacterSerif", $"{id} has no line of kind {kind}");
        foreach (Bot other in players)
        {
            Require(tables.Card(other.leader_card_id) is { } card && Player.IsIdol(card), other, "the leader is no idol");
            Require(PlayerName.Accept(other.name) == other.name, other, "no player could have this name");
            Require(Regex.IsMatch(other.user_code, "^[1-9][0-9]*$") && other.user_id is > 0 and < World.FirstUserId, other, $"user_code, or user_id from {World.FirstUserId}");
            Require(teams.Exists(team => team.user_id == other.user_id && team is { second_card_id: not "", third_card_id: not "" }), other, "server_player_team has no team");
        }
        Require(players.Count >= 3, "server_player", "every stage needs three supporters");
    }

    void Messages()
    {
        foreach (MasterMessage text in master.masterMessage)
        {
            Require(text.message.Trim() != "", text, "is empty");
            string[] places = [.. Placeholder().Matches(text.message).Select(place => place.Value).Distinct().Order()];
            Require(places.SequenceEqual(Enumerable.Range(0, places.Length).Select(number => $"{{{number}}}"))
                && !Placeholder().Replace(text.message, "").Any(sign => sign is '{' or '}'), text, "places are {0}, {1} and so on");
        }
        int hints = master.masterMessage.Count(row => row.id.StartsWith("msg_hd_"));
        for (int i = 1; i <= hints; i++)
            Require(ids["masterMessage"].Contains($"msg_hd_{i:0000}") && ids["masterMessage"].Contains($"msg_ht_{i:0000}"), "masterMessage", $"hint {i} is missing");
    }

    void Settings()
    {
        foreach (string name in RequiredSettings)
            Require(master.masterGameConfig.Exists(row => row.name == name), "masterGameConfig", $"no {name}");
        Require(tables.Config("stamina_recover_second", 0) > 0, "masterGameConfig", "stamina_recover_second must be above 0");
        Require(tables.Config("assetbundle_cach_size", 0) is > 0 and < 2048, "masterGameConfig", "assetbundle_cach_size must lie between 1 and 2047");
    }
}
