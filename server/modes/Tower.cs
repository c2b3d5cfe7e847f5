using net;
using vosk;

namespace Velmira.Server;

/// <summary>The tower: who lives there, what their hearts bring, and the goat's shop.</summary>
static class Tower
{
    const int BellsForHeart = 5;

    /// <summary>One heart in so many brings a golden bell too.</summary>
    const int GoldenHeart = 12;

    /// <summary>States of somebody who can be given a heart today, and who got one.</summary>
    const int Waiting = 1, Happy = 2;

    /// <summary>Comes to stay when all beginner missions are done.</summary>
    const string Goat = "chr_1002";

    public static ResponseTowerStatus Status(Player player, RequestTowerStatus request) => new()
    {
        towerFloor = player.Profile.towerFloor,
        characterStatus = [.. Idols(player).Select(idol => Info(player, idol))],
        guestCharacterStatus = [.. Guests(player).Select(guest => Info(player, guest))],
        shopItems = [.. player.Master.List.masterTowerShopItem
            .Where(row => row.data_type == 1 && row.floor_min <= player.Profile.towerFloor && player.Profile.towerFloor <= row.floor_max)
            .Select(row => Info(row.id, Bought(player, row.id)))],
    };

    public static ResponseTowerLike Like(Player player, RequestTowerLike request)
    {
        if (!Idols(player).Concat(Guests(player)).Contains(request.characterId))
            throw new Refusal(SystemErrorCode.TOWER_CHARACTER_NOT_EXIST);
        // A heart that comes too late, after midnight or from another window, is no failure: nothing more is given.
        if (player.State.Tower.Liked.Add(request.characterId))
        {
            MasterTowerConfig tower = player.Master.List.masterTowerConfig[0];
            player.AddUpToLimit(tower.item2_id, BellsForHeart);
            if (player.World.Chance.Next(GoldenHeart) == 0)
                player.AddUpToLimit(tower.item1_id, 1);
        }
        return new ResponseTowerLike { items = player.GetChangedItems(), towerCharacterInfo = Info(player, request.characterId) };
    }

    public static ResponseTowerBuyShopItem Buy(Player player, RequestTowerBuyShopItem request)
    {
        MasterTowerShopItem offer = player.Master.List.masterTowerShopItem.Find(row => row.id == request.towerShopItemId && row.data_type == 1)
            ?? throw new Refusal(SystemErrorCode.TOWER_SHOP_ITEM_NOT_EXIST);
        int count = request.count;
        if (count is < 1 or > Shop.MostAtOnce)
            throw new Refusal(SystemErrorCode.REQUEST_PARAMETER);
        TowerPurchases bought = Bought(player, offer.id);
        (bought.Day, bought.Daily, bought.Weekly) = (player.World.Today, bought.Daily + count, bought.Weekly + count);
        (bought.Monthly, bought.Total) = (bought.Monthly + count, bought.Total + count);
        if (IsPassed(offer.daily_limit_count, bought.Daily) || IsPassed(offer.weekly_limit_count, bought.Weekly)
            || IsPassed(offer.monthly_limit_count, bought.Monthly) || IsPassed(offer.limit_count, bought.Total))
            throw new Refusal(SystemErrorCode.TOWER_SHOP_ITEM_LIMIT_COUNT);
        player.Pay(offer.cost_item_id, offer.cost_item_count * count, SystemErrorCode.TOWER_SHOP_ITEM_COST_NOT_ENOUGHED);

        const int Milk = 1;
        if (offer.category == Milk)
            Stamina.Add(player, player.Rank.stamina * (player.Master.Item(offer.item_id)?.eff_value ?? 0) / 100 * count);
        else
            player.Reward(offer.item_type, offer.item_id, offer.item_count * count, offer.name, "すずの店の品です。");
        player.State.Tower.Bought[offer.id] = bought;
        return new ResponseTowerBuyShopItem
        {
            profile = player.Profile, resource = player.Resource, items = player.GetChangedItems(), cards = player.NewCards,
            towerShopItemInfo = Info(offer.id, bought), presentCount = player.State.Presents.Count,
        };
    }

    public static ResponseTowerExpandFloor Expand(Player player, RequestTowerExpandFloor request)
    {
        int floor = player.Profile.towerFloor;
        if (floor >= player.Master.List.masterTowerConfig[0].max_floor || player.Master.List.masterTower.Find(row => row.floor == floor) is not { } row)
            throw new Refusal(SystemErrorCode.TOWER_SHOP_ITEM_NOT_EXIST);
        player.Pay(row.cost_item_id, row.cost_count, SystemErrorCode.TOWER_SHOP_ITEM_COST_NOT_ENOUGHED);
        player.Profile.towerFloor++;
        return new ResponseTowerExpandFloor { towerFloor = player.Profile.towerFloor, items = player.GetChangedItems() };
    }

    /// <summary>Everybody of whom the player has a card.</summary>
    static IEnumerable<string> Idols(Player player) => player.State.Cards.Select(card => player.Master.Card(card.cardId))
        .OfType<MasterCard>().Where(Player.IsIdol).Select(card => card.character_id).Distinct();

    static IEnumerable<string> Guests(Player player)
    {
        const int Beginner = 0;
        return player.Master.Missions.All(mission => mission.mission_type != Beginner || player.State.MissionsReceived.Contains(mission.id)) ? [Goat] : [];
    }

    static TowerCharacterInfo Info(Player player, string character) => new()
    {
        characterId = character, state = player.State.Tower.Liked.Contains(character) ? Happy : Waiting,
        totalLuckPoint = player.State.Cards.Where(card => player.Master.Card(card.cardId)?.character_id == character).Sum(card => card.luckPoint),
    };

    static TowerShopItemInfo Info(string offer, TowerPurchases bought) => new()
    {
        towerShopItemId = offer, dailyCount = bought.Daily, weeklyCount = bought.Weekly, monthlyCount = bought.Monthly, totalCount = bought.Total,
    };

    static bool IsPassed(int limit, int count) => limit > 0 && count > limit;

    /// <summary>The counts as they stand today.</summary>
    static TowerPurchases Bought(Player player, string offer)
    {
        TowerPurchases bought = player.State.Tower.Bought.GetValueOrDefault(offer) ?? new TowerPurchases();
        (int day, int today) = (bought.Day, player.World.Today);
        return new TowerPurchases
        {
            Day = day, Daily = day == today ? bought.Daily : 0, Weekly = JapanTime.Week(day) == JapanTime.Week(today) ? bought.Weekly : 0,
            Monthly = JapanTime.Month(day) == JapanTime.Month(today) ? bought.Monthly : 0, Total = bought.Total,
        };
    }
}
