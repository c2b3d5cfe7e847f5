using net;
using vosk;

namespace Velmira.Server;

/// <summary>The tower: its residents, the likes they receive, and the tower shop.</summary>
static class Tower
{
    const int BellsPerLike = 5;

    /// <summary>Average number of likes needed to get a golden bell.</summary>
    const int LikesPerGoldenBell = 12;

    /// <summary>
    /// Character id of the goat, who moves in when the player has received the reward for completing the beginner missions.
    /// </summary>
    const string GoatId = "chr_1002";

    public static ResponseTowerStatus GetStatus(Player player, RequestTowerStatus request) => new()
    {
        towerFloor = player.Profile.towerFloor,
        characterStatus = [.. GetIdols(player).Select(idol => CreateCharacterInfo(player, idol))],
        guestCharacterStatus = [.. GetGuests(player).Select(guest => CreateCharacterInfo(player, guest))],
        shopItems = [.. player.Master.List.masterTowerShopItem
            .Where(row => row.IsInUse && row.floor_min <= player.Profile.towerFloor && player.Profile.towerFloor <= row.floor_max)
            .Select(row => CreateShopItemInfo(row.id, GetPurchases(player, row.id)))],
    };

    public static ResponseTowerLike Like(Player player, RequestTowerLike request)
    {
        if (!GetIdols(player).Concat(GetGuests(player)).Contains(request.characterId))
            throw new RequestException(SystemErrorCode.TOWER_CHARACTER_NOT_EXIST);

        // Liking a resident twice isn't an error: the game may show outdated data.
        if (player.State.Tower.LikedToday.Add(request.characterId))
        {
            MasterTowerConfig tower = player.Master.List.masterTowerConfig[0];
            player.AddUpToLimit(tower.item2_id, BellsPerLike);
            if (player.World.Random.Next(LikesPerGoldenBell) == 0)
                player.AddUpToLimit(tower.item1_id, 1);
        }

        return new ResponseTowerLike { items = player.GetChangedItems(), towerCharacterInfo = CreateCharacterInfo(player, request.characterId) };
    }

    public static ResponseTowerBuyShopItem BuyItem(Player player, RequestTowerBuyShopItem request)
    {
        MasterTowerShopItem shopItem = player.Master.List.masterTowerShopItem.Find(row => row.id == request.towerShopItemId && row.IsInUse)
            ?? throw new RequestException(SystemErrorCode.TOWER_SHOP_ITEM_NOT_EXIST);
        int count = request.count;
        if (count is < 1 or > Shop.MaxItemsPerPurchase)
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);

        // This is a copy. It's stored only if the purchase succeeds.
        TowerPurchases bought = GetPurchases(player, shopItem.id);
        bought.Day = player.World.Today;
        bought.Daily += count;
        bought.Weekly += count;
        bought.Monthly += count;
        bought.Total += count;

        if (IsOverLimit(shopItem, bought))
            throw new RequestException(SystemErrorCode.TOWER_SHOP_ITEM_LIMIT_COUNT);
        player.Pay(shopItem.cost_item_id, shopItem.cost_item_count * count, SystemErrorCode.TOWER_SHOP_ITEM_COST_NOT_ENOUGHED);

        if (shopItem.category == TowerShopCategory.Milk)
        {
            int staminaPercent = player.Master.FindItem(shopItem.item_id)?.eff_value ?? 0;
            Stamina.Add(player, player.Rank.stamina * staminaPercent / 100 * count);
        }
        else
        {
            player.GiveReward(shopItem.item_type, shopItem.item_id, shopItem.item_count * count, shopItem.name, "すずの店の品です。");
        }

        player.State.Tower.Purchases[shopItem.id] = bought;
        return new ResponseTowerBuyShopItem
        {
            profile = player.Profile, resource = player.Resource, items = player.GetChangedItems(), cards = player.NewCards,
            towerShopItemInfo = CreateShopItemInfo(shopItem.id, bought), presentCount = player.State.Presents.Count,
        };
    }

    public static ResponseTowerExpandFloor AddFloor(Player player, RequestTowerExpandFloor request)
    {
        int floor = player.Profile.towerFloor;
        MasterTower? row = player.Master.List.masterTower.Find(row => row.floor == floor);
        bool isComplete = floor >= player.Master.List.masterTowerConfig[0].max_floor;
        if (row == null || isComplete)
            throw new RequestException(SystemErrorCode.TOWER_SHOP_ITEM_NOT_EXIST);

        player.Pay(row.cost_item_id, row.cost_count, SystemErrorCode.TOWER_SHOP_ITEM_COST_NOT_ENOUGHED);
        player.Profile.towerFloor++;
        return new ResponseTowerExpandFloor { towerFloor = player.Profile.towerFloor, items = player.GetChangedItems() };
    }

    /// <summary>Returns the idols for which the player has at least one card.</summary>
    static IEnumerable<string> GetIdols(Player player) => player.State.Cards.Select(card => player.Master.FindCard(card.cardId))
        .OfType<MasterCard>().Where(card => card.IsIdol).Select(card => card.character_id).Distinct();

    static IEnumerable<string> GetGuests(Player player)
    {
        // Check only the final mission, so that the goat stays when an update adds missions.
        var finalMissions = player.Master.Missions.Where(mission =>
            mission.mission_type == MissionType.Beginner && mission.condition_type == (int)MissionCondition.AllReceived);
        return finalMissions.Any(mission => player.State.ClaimedMissions.Contains(mission.id)) ? [GoatId] : [];
    }

    static TowerCharacterInfo CreateCharacterInfo(Player player, string characterId) => new()
    {
        characterId = characterId,
        state = player.State.Tower.LikedToday.Contains(characterId) ? TowerResidentState.Liked : TowerResidentState.CanBeLiked,
        totalLuckPoint = player.State.Cards.Where(card => player.Master.FindCard(card.cardId)?.character_id == characterId).Sum(card => card.luckPoint),
    };

    static TowerShopItemInfo CreateShopItemInfo(string shopItemId, TowerPurchases bought) => new()
    {
        towerShopItemId = shopItemId, dailyCount = bought.Daily, weeklyCount = bought.Weekly, monthlyCount = bought.Monthly, totalCount = bought.Total,
    };

    static bool IsOverLimit(MasterTowerShopItem shopItem, TowerPurchases bought)
    {
        return IsOver(shopItem.daily_limit_count, bought.Daily) || IsOver(shopItem.weekly_limit_count, bought.Weekly)
            || IsOver(shopItem.monthly_limit_count, bought.Monthly) || IsOver(shopItem.limit_count, bought.Total);

        // 0 means no limit.
        static bool IsOver(int limit, int count) => limit > 0 && count > limit;
    }

    /// <summary>
    /// Returns how many times the player has bought an item: today, this week, this month and in total.
    /// </summary>
    static TowerPurchases GetPurchases(Player player, string shopItemId)
    {
        TowerPurchases bought = player.State.Tower.Purchases.GetValueOrDefault(shopItemId) ?? new TowerPurchases();
        int day = bought.Day, today = player.World.Today;
        bool isSameWeek = JapanTime.GetWeekNumber(day) == JapanTime.GetWeekNumber(today);
        bool isSameMonth = JapanTime.GetMonthIndex(day) == JapanTime.GetMonthIndex(today);
        return new TowerPurchases
        {
            Day = day, Daily = day == today ? bought.Daily : 0, Weekly = isSameWeek ? bought.Weekly : 0,
            Monthly = isSameMonth ? bought.Monthly : 0, Total = bought.Total,
        };
    }
}
