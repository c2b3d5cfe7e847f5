using System.Collections;
using System.Reflection;
using System.Text.RegularExpressions;
using net;

namespace Velmira.Server;

/// <summary>
/// Reads the tables as the game and the server will, and tells what would go wrong: ids that point nowhere, and values
/// that stop a screen, lock a player in or promise what cannot be given.
/// </summary>
public sealed partial class TableCheck
{
    readonly List<string> faults = [];
    readonly Dictionary<string, HashSet<string>> ids = [];
    readonly MasterData tables;
    readonly ResponseMasterGetList master;

    TableCheck(string contentFolder)
    {
        tables = new MasterData(Path.Combine(contentFolder, "Tables"), DateTime.Today);
        master = tables.List;
    }

    /// <param name="contentFolder">The built content.</param>
    /// <returns>One line for each fault; none when the content can be played.</returns>
    public static IReadOnlyList<string> Faults(string contentFolder)
    {
        TableCheck check;
        try
        {
            check = new TableCheck(contentFolder);
        }
        catch (FormatException unreadable)
        {
            return [unreadable.Message];
        }
        check.Rows();
        if (check.faults.Count == 0)
        {
            check.Growth();
            check.Cards();
            check.Skills();
            check.StagesAndScenarios();
            check.Events();
            check.Shops();
            check.LoginBonuses();
            check.Missions();
            check.People();
            check.Texts();
            check.Settings();
            check.faults.AddRange(PageCheck.Faults(contentFolder, check.tables));
            check.faults.AddRange(ScriptCheck.Faults(contentFolder, check.tables));
        }
        return check.faults;
    }

    /// <summary>What holds for every table: rows are in use, ids are single, and what they name exists.</summary>
    void Rows()
    {
        FieldInfo[] lists = [.. typeof(ResponseMasterGetList).GetFields().Where(MasterData.IsTable)];
        foreach (FieldInfo list in lists)
        {
            FieldInfo? id = list.FieldType.GetGenericArguments()[0].GetField("id");
            ids[list.Name] = [];
            foreach (object row in (IList)list.GetValue(master)!)
                if (id?.GetValue(row) is string name)
                    Demand(ids[list.Name].Add(name), $"{list.Name}: the id \"{name}\" occurs twice");
        }
        foreach (FieldInfo list in lists)
        {
            int line = 1;
            foreach (object row in (IList)list.GetValue(master)!)
                Row(list.Name, ++line, row);
        }
    }

    void Row(string table, int line, object row)
    {
        string name = $"{table} {row.GetType().GetField("id")?.GetValue(row) ?? $"line {line}"}";
        Demand(Number(row, "data_type") == 1, $"{name}: data_type is not 1");
        foreach (FieldInfo column in row.GetType().GetFields())
        {
            if (column.FieldType != typeof(string) || column.GetValue(row) is not string { Length: > 0 } value)
                continue;
            if (column.Name.EndsWith("_at"))
                Demand(JapanTime.Seconds(value) > 0, $"{name}: {column.Name} \"{value}\" is no time");
            else if (Targets(table, column.Name, row) is { } targets)
                Demand(targets.Any(target => ids[target].Contains(value)),
                    $"{name}: {column.Name} \"{value}\" is in no {string.Join(" or ", targets)}");
        }
    }

    /// <summary>The tables, one of which must hold what a column names; null for a column that names no row.</summary>
    static string[]? Targets(string table, string column, object row)
    {
        if (column == "id")
            return null;
        switch (table, column)
        {
            case ("masterGacha", "image_path"): return ["masterBanner"];
            case ("masterScenarioChapter", _) when column.StartsWith("condition"): return ["masterStage", "masterCard"];
            case ("masterEvolution", _): return ["masterCard"];
            case ("masterTeamName", _) when column.StartsWith("member"): return Number(row, "id_type") == 1 ? ["masterCard"] : ["masterCharacter"];
        }
        if (ItemColumn().Match(column) is { Success: true } item)
            return row.GetType().GetField(item.Groups[1].Value + "_type") == null ? ["masterItem"] : Number(row, item.Groups[1].Value + "_type") switch
            {
                ItemKind.Card => ["masterCard"],
                ItemKind.GalleryPart => ["masterGalleryParts"],
                ItemKind.SoundPart => ["masterSoundCollectionParts"],
                _ => ["masterItem"],
            };
        if (column.EndsWith("banner_id"))
            return ["masterBanner"];
        return NumberedColumn().Replace(column, "_").TrimEnd('_') switch
        {
            "character_id" or "friend_character_id" or "leader_character_id" or "strong_character_id"
                or "panel_character_id" or "card_character_id" => ["masterCharacter"],
            "card_id" or "evolution_card_id" => ["masterCard"],
            "skill_id" => ["masterSkill"],
            "dorama_id" => ["masterDorama"],
            "event_id" => ["masterEvent"],
            "stage_id" => ["masterStage"],
            "scenario_id" => ["masterScenario"],
            "title_id" => ["masterTitle"],
            "vote_id" => ["masterVote"],
            "gallery_id" => ["masterGallery"],
            "sound_collection_id" => ["masterSoundCollection"],
            "login_bonus_id" => ["masterLoginBonus"],
            "event_collection_reward_id" => ["masterEventCollectionReward"],
            "event_gather_ranking_id" => ["masterEventGatherRanking"],
            "item_condition_id" => ["masterPresentCondition"],
            _ => null,
        };
    }

    void Growth()
    {
        Demand(master.masterUserRank.Select(row => row.rank).SequenceEqual(Enumerable.Range(1, master.masterUserRank.Count)),
            "masterUserRank: the ranks have a gap");
        Demand(master.masterUserRank.TrueForAll(row => row.stamina > 0 && row.cost > 0 && (row.rank == 1 || row.exp > 0)),
            "masterUserRank: stamina, cost and exp must be above 0");
        Demand(master.masterRarity.Select(row => row.rarity).Order().SequenceEqual(Enumerable.Range(1, 27)), "masterRarity: not the rarities 1 to 27");
        foreach (MasterRarity rarity in master.masterRarity)
        {
            Demand(rarity is { max_level: > 1, max_luck_point: > 0, base_exp: > 0 }, $"{rarity.id}: a level, luck or experience below the least");
            for (int level = 2; level <= rarity.max_level; level++)
                Demand(tables.NeedExp(rarity, level) > 0, $"{rarity.id}: level {level} needs no experience");
        }
        for (int i = 0; i < master.masterFriendly.Count; i++)
            Demand(master.masterFriendly[i].min_point < master.masterFriendly[i].max_point
                && (i == 0 || master.masterFriendly[i].min_point == master.masterFriendly[i - 1].max_point + 1), "masterFriendly: a gap or an empty level");
        Demand(master.masterFriendly.Count > 0, "masterFriendly has no row");
    }

    void Cards()
    {
        foreach (MasterCard card in master.masterCard)
        {
            Demand(card.id.Split('_').Length >= 3 && CardMath.GetCharaId(card.id) == CardMath.GetCharaNumber(card.character_id),
                $"{card.id}: its third part is not the number of {card.character_id}");
            Demand(card is { charm: >= 1 and <= 7, rarity: >= 1 and <= 27 }, $"{card.id}: charm or rarity");
            Demand(card is { left_scaling: > 0, center_scaling: > 0, right_scaling: > 0, unique_scaling: > 0 }, $"{card.id}: a scaling of 0 hides the idol");
            Demand(!Player.IsIdol(card) || card.skill_id != "" && card.dorama_id != "", $"{card.id}: an idol without skill or drama");
        }
        foreach (MasterEvolution evolution in master.masterEvolution)
            Demand(evolution.card_id != evolution.item1_id && evolution.card_id != evolution.item2_id && evolution.card_id != evolution.item3_id
                && evolution.card_id != evolution.item4_id && evolution.card_id != evolution.item5_id,
                $"{evolution.card_id} would be used up by its own evolution");

        string[] first = tables.List.masterGameConfig.Find(row => row.name == "init_card")?.value.Split(',') ?? [];
        for (int set = 1; set <= 3; set++)
        {
            string[] cards = tables.Start($"tutorial_card_set_{set}").Split(',');
            Demand(first.Length == 3 && cards[0] == first[set - 1], $"tutorial_card_set_{set} does not begin with the idol of init_card");
            Demand(cards.Length == 3 && cards.Select(id => tables.Card(id)).All(card => card != null && Player.IsIdol(card))
                && cards.DistinctBy(CardMath.GetCharaId).Count() == 3, $"tutorial_card_set_{set}: not three different idols");
        }
    }

    void Skills()
    {
        foreach (MasterSkill skill in master.masterSkill)
            Demand(skill.type_id is >= 1 and <= 16 && NumberIn(skill.id, 2) > 0, $"{skill.id}: type_id 1 to 16, a number as third part");
        foreach (MasterDorama dorama in master.masterDorama)
            Demand(dorama.type_id >= 17 && NumberIn(dorama.id, 1) > 0, $"{dorama.id}: type_id from 17, a number as second part");
        foreach (MasterCharacter character in master.masterCharacter)
            Demand(Regex.IsMatch(character.id, @"^chr_\d{4}$") && character.charm is >= 1 and <= 7, $"{character.id}: id or charm");
    }

    void StagesAndScenarios()
    {
        for (int i = 1; i <= Stages.LastTutorialStep; i++)
            Demand(tables.Stage($"stg_50_{i:0000}")?.category == 4, $"no tutorial stage {i}");
        foreach (MasterStage stage in master.masterStage)
        {
            string[] panels = [stage.panel1_character_id, stage.panel2_character_id, stage.panel3_character_id, stage.panel4_character_id,
                stage.panel5_character_id, stage.panel6_character_id, stage.panel7_character_id];
            int[] scores = [stage.clear_like_point, stage.rank_c_like_point, stage.rank_b_like_point, stage.rank_a_like_point, stage.rank_s_like_point];
            Demand(panels.Where(id => id != "").Distinct().Count() >= 4, $"{stage.id}: fewer than four faces");
            Demand(scores.SequenceEqual(scores.Order()) && scores.Skip(1).Distinct().Count() == 4, $"{stage.id}: the scores do not rise");
            Demand(int.TryParse(stage.bgm_path, out _), $"{stage.id}: bgm_path is no number");
            Demand(stage is { episode_id: > 0, section_id: > 0, stage_index: > 0 }, $"{stage.id} would not be listed");
            Demand(new[] { stage.card1_rarity_cap, stage.card2_rarity_cap, stage.card3_rarity_cap }.All(cap => cap is >= 0 and <= 27),
                $"{stage.id}: a cap beyond the rarities");
            Demand(stage is { gift1_id: not "", gift2_id: not "", gift3_id: not "", dorama_gift_id: not "", perfect_gift_id: not "" },
                $"{stage.id}: three gifts, one for the drama and one for the perfect rhythm part are needed");
            Demand(StageGifts.ForRanks(stage).SkipWhile(gift => gift.itemId == "").All(gift => gift.itemId != ""),
                $"{stage.id}: a rank without gift above one that has a gift");
            Demand(stage.category != 3 || stage.event_id != "", $"{stage.id}: an event stage without event");
        }
        var main = master.masterStage.Where(stage => stage.category == 1).OrderBy(stage => stage.episode_id).ThenBy(stage => stage.section_id);
        Demand(main.Any() && main.Select(stage => stage.stage_index).SequenceEqual(Enumerable.Range(1, main.Count())),
            "masterStage: the stage_index of the main stages does not count them by episode_id and section_id");
        foreach (MasterScenarioChapter chapter in master.masterScenarioChapter)
            Demand(chapter.text_path != "" && chapter.scenario_id != "", $"{chapter.id}: no text or scenario");
    }

    void Events()
    {
        foreach (MasterEvent played in master.masterEvent)
        {
            long[] times = [.. new[] { played.announce_at, played.open_at, played.close_at, played.end_at }.Select(JapanTime.Seconds)];
            Demand(times.SequenceEqual(times.Order()), $"{played.id}: its times do not follow each other");
            Demand(master.masterStage.Exists(stage => stage.event_id == played.id), $"{played.id} has no stage, so nobody would see it");
            Demand(played.active_flag != EventKind.Ornaments || master.masterEventCollectionReward.Exists(board => board.event_id == played.id
                && master.masterEventCollectionRewardParts.Exists(part => part.event_collection_reward_id == board.id)), $"{played.id} has no board");
            Demand(played.active_flag != EventKind.Gathering || master.masterEventGatherRanking.Exists(row => row.event_id == played.id),
                $"{played.id} has no row in masterEventGatherRanking");
        }
    }

    void Shops()
    {
        foreach (var group in master.masterGacha.GroupBy(row => row.group_id))
            Demand(group.Select(row => row.draw_count).Order().SequenceEqual([1, 11]), $"gacha {group.Key}: not one draw of 1 and one of 11 cards");
        foreach (MasterGacha gacha in master.masterGacha)
        {
            Demand(gacha.cost_item_type == ItemKind.EventItem || gacha.cost_item_id is "itm_jewel" or "pay_jewel_only" or "itm_agepo",
                $"{gacha.id} would not be listed for its price {gacha.cost_item_id}");
            Demand(tables.GachaRates[gacha.lottery_id].Sum(pool => pool.rate) == 10_000,
                $"{gacha.id}: the rates of lottery {gacha.lottery_id} are not 10000 in all");
            foreach (GachaRate pool in tables.GachaRates[gacha.lottery_id])
                Demand(tables.GachaPools[(pool.lottery_id, pool.pool)].Any(), $"{gacha.id}: pool {pool.pool} is empty");
            Demand(gacha.fixed_count == 0 || Gacha.Pools(tables, gacha, true).Count > 0, $"{gacha.id}: no pool holds what it promises");
        }
        foreach (GachaPoolCard card in tables.GachaPools.SelectMany(pool => pool))
            Demand(tables.Card(card.card_id) != null && card.weight > 0, $"server_gacha_pool: {card.card_id}");
        foreach (MasterItemShop offer in master.masterItemShop)
            Demand(offer is { item_count: > 0, cost_item_count: > 0, cost_item_id: "itm_jewel" or "itm_pay_jewel" or "itm_agepo" },
                $"{offer.id}: price or count");
        foreach (string id in RequiredItems)
            Demand(tables.Item(id) != null, $"masterItem: no {id}");
        Demand(master.masterTitle.Exists(title => title.id == Titles.Default), $"masterTitle: no {Titles.Default}");
    }

    void LoginBonuses()
    {
        foreach (MasterLoginBonus bonus in master.masterLoginBonus)
        {
            int type = NumberIn(bonus.id, 1);
            var days = master.masterLoginBonusReward.Where(row => row.login_bonus_id == bonus.id).ToList();
            Demand(type > 0, $"{bonus.id}: the second part tells the kind, from 1");
            Demand(days.Select(row => row.count).Order().SequenceEqual(Enumerable.Range(1, bonus.bonus_count)) && bonus.bonus_count is >= 1 and <= 7,
                $"{bonus.id}: one reward for each of 1 to 7 days");
            Demand(days.TrueForAll(row => row.item_type is ItemKind.Item or ItemKind.Card or ItemKind.EventItem),
                $"{bonus.id}: a reward that the dialog cannot name");
            Demand(bonus.open_at != "" && bonus.close_at != "", $"{bonus.id} never opens without a window");
        }
        foreach (var kind in master.masterLoginBonus.GroupBy(bonus => NumberIn(bonus.id, 1)).Where(kind => kind.Key >= 3))
            Demand(kind.Count() <= 3, $"login bonuses of kind {kind.Key}: more than three");
    }

    void Missions()
    {
        foreach (MasterMission mission in master.masterMission)
        {
            Demand(Enum.IsDefined((MissionCondition)mission.condition_type) && mission.condition_value > 0, $"{mission.id}: nothing counts its condition");
            Demand(mission.item_type is ItemKind.Item or ItemKind.SkillItem or ItemKind.Card or ItemKind.EventItem && mission.item_count > 0,
                $"{mission.id}: a reward that the present box cannot show");
        }
        bool daily = tables.Config("daily_mission_panel", 0) == 1;
        foreach (int kind in daily ? new[] { 0, 1 } : [0])
            Demand(master.masterMission.Exists(row => row.mission_type == kind && row.condition_type != (int)MissionCondition.AllReceived),
                $"no mission of kind {kind}");
    }

    void People()
    {
        Demand(master.masterTeamName.Exists(row => row.id_type == 0), "masterTeamName: no default name (id_type 0)");
        foreach (string id in master.masterCard.Where(Player.IsIdol).Select(card => card.character_id).Distinct())
            for (int kind = 1; kind <= 9; kind++)
                Demand(master.masterCharacterSerif.Exists(row => row.character_id == id && row.serif_type == kind), $"{id} has no line of kind {kind}");
        foreach (OtherPlayer other in tables.OtherPlayers)
            Demand(tables.Card(other.leader_card_id) is { } card && Player.IsIdol(card) && PlayerName.Accept(other.name) == other.name
                && Regex.IsMatch(other.user_code, "^[1-9][0-9]*$") && other.user_id is > 0 and < World.FirstUserId, $"server_player {other.user_id}");
        Demand(tables.OtherPlayers.Count >= 3, "server_player: every stage needs three supporters");
        foreach (OtherPlayer other in tables.OtherPlayers)
            Demand(tables.OtherTeams.GetValueOrDefault(other.user_id) is { } team && tables.Card(team.second_card_id) != null
                && tables.Card(team.third_card_id) != null, $"server_player_team: no team for {other.user_id}");
    }

    void Texts()
    {
        foreach (MasterMessage text in master.masterMessage)
        {
            Demand(text.message.Trim() != "", $"{text.id} is empty");
            string[] places = [.. Placeholder().Matches(text.message).Select(place => place.Value).Distinct().Order()];
            Demand(places.SequenceEqual(Enumerable.Range(0, places.Length).Select(number => $"{{{number}}}"))
                && !Placeholder().Replace(text.message, "").Any(sign => sign is '{' or '}'), $"{text.id}: places are {{0}}, {{1}} and so on");
        }
        int hints = master.masterMessage.Count(row => row.id.StartsWith("msg_hd_"));
        for (int i = 1; i <= hints; i++)
            Demand(ids["masterMessage"].Contains($"msg_hd_{i:0000}") && ids["masterMessage"].Contains($"msg_ht_{i:0000}"), $"hint {i} is missing");
    }

    void Settings()
    {
        foreach (string name in RequiredSettings)
            Demand(master.masterGameConfig.Exists(row => row.name == name), $"masterGameConfig: no {name}");
        Demand(tables.Config("stamina_recover_second", 0) > 0, "stamina_recover_second must be above 0");
        Demand(tables.Config("assetbundle_cach_size", 0) is > 0 and < 2048, "assetbundle_cach_size must lie between 1 and 2047");
    }

    static readonly string[] RequiredItems =
    [
        "itm_jewel", "itm_freejewel", "itm_pay_jewel", "itm_payjewel", "pay_jewel_only", "itm_agepo",
        "pit_0001", "pit_0002", "pit_0003", "pit_0004", "floor_ticket",
    ];

    static readonly string[] RequiredSettings = ["ad_android_game_id", "ad_test_flag", "effect_ratio_cap", "init_card", "title_bgm_timing"];

    void Demand(bool holds, string fault)
    {
        if (!holds)
            faults.Add(fault);
    }

    static int Number(object row, string column) => row.GetType().GetField(column)?.GetValue(row) as int? ?? 0;

    static int NumberIn(string id, int part) =>
        id.Split('_') is var parts && parts.Length > part && int.TryParse(parts[part], out int number) ? number : 0;

    /// <summary>"item_id", "cost_item_id", "gift2_id", "rank_a_first_gift_id": what a price or a reward is.</summary>
    [GeneratedRegex(@"^((?:.*_)?(?:item|gift)\d?)_id$")]
    private static partial Regex ItemColumn();

    [GeneratedRegex(@"\{\d\}")]
    private static partial Regex Placeholder();

    [GeneratedRegex(@"\d_?")]
    private static partial Regex NumberedColumn();
}
