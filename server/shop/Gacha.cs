using System.Diagnostics;
using net;
using vosk;

namespace Velmira.Server;

/// <summary>Draws random cards: first a pool by its rate, then a card from the pool by its weight.</summary>
static class Gacha
{
    public static ResponseShopGacha Draw(Player player, RequestShopGacha request)
    {
        MasterGacha gacha = player.Master.List.masterGacha.Find(row => row.id == request.gachaId && row.IsInUse)
            ?? throw new RequestException(SystemErrorCode.GACHA_NOT_EXIST);
        if (request.lotCount != gacha.draw_count)
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);

        if (!JapanTime.IsInPeriod(player.World.Now, gacha.open_at, gacha.close_at))
            throw new RequestException(SystemErrorCode.GACHA_NOT_OPENED);
        if (IsLimitReached(player, gacha))
            throw new RequestException(SystemErrorCode.GACHA_LIMIT_COUNT);
        if (player.IsBoxOverLimit)
            throw new RequestException(SystemErrorCode.CARD_LIMIT_COUNT);

        player.Pay(gacha.cost_item_id, gacha.cost_count, SystemErrorCode.GACHACOST_NOT_ENOUGHED);
        foreach (string card in DrawCards(player.Master, gacha, player.World.Random))
            player.AddCard(card);

        player.State.GachaDraws[gacha.id] = player.State.GachaDraws.GetValueOrDefault(gacha.id) + 1;
        player.State.GachaDrawsToday[gacha.id] = player.State.GachaDrawsToday.GetValueOrDefault(gacha.id) + 1;
        player.CountForMissions(MissionCondition.CardsDrawn, gacha.draw_count);

        return new ResponseShopGacha
        {
            resource = player.Resource, cards = player.NewCards, gachaIds = GetAvailableIds(player), items = player.GetChangedItems(),
            presents = player.NewPresents, presentCount = player.State.Presents.Count, missions = Missions.GetChanged(player),
            topRarity = GetTopRarity(player.Master, gacha),
        };
    }

    /// <summary>Draws the cards of a gacha. Cards with a guaranteed rarity come last.</summary>
    public static IEnumerable<string> DrawCards(MasterData tables, MasterGacha gacha, Random random)
    {
        int ordinaryCount = gacha.draw_count - gacha.fixed_count;
        for (int i = 0; i < gacha.draw_count; i++)
            yield return DrawCard(tables, gacha, isGuaranteed: i >= ordinaryCount, random);
    }

    /// <summary>Returns the ids of all gachas whose limit the player hasn't reached.</summary>
    public static List<string> GetAvailableIds(Player player) =>
        [.. player.Master.List.masterGacha.Where(gacha => gacha.IsInUse && !IsLimitReached(player, gacha)).Select(gacha => gacha.id)];

    /// <summary>
    /// Returns the card pools of a gacha. A guaranteed draw uses only pools in which all cards have the required
    /// rarity.
    /// </summary>
    public static List<GachaRate> GetPools(MasterData tables, MasterGacha gacha, bool isGuaranteed) =>
        [.. tables.GachaRates[gacha.lottery_id].Where(pool => !isGuaranteed || HasGuaranteedRarity(tables, gacha, pool))];

    static bool HasGuaranteedRarity(MasterData tables, MasterGacha gacha, GachaRate pool) =>
        tables.GachaPools[(pool.lottery_id, pool.pool)].All(card => tables.FindCard(card.card_id)!.rarity >= gacha.fixed_rarity);

    static int GetTopRarity(MasterData tables, MasterGacha gacha) =>
        (from pool in GetPools(tables, gacha, isGuaranteed: false)
         from drawn in tables.GachaPools[(pool.lottery_id, pool.pool)]
         let card = tables.FindCard(drawn.card_id)!
         where card.IsIdol
         select card.rarity).DefaultIfEmpty().Max();

    static string DrawCard(MasterData tables, MasterGacha gacha, bool isGuaranteed, Random random)
    {
        GachaRate pool = PickByWeight(GetPools(tables, gacha, isGuaranteed), pool => pool.rate, random);
        return PickByWeight([.. tables.GachaPools[(pool.lottery_id, pool.pool)]], card => card.weight, random).card_id;
    }

    static T PickByWeight<T>(List<T> items, Func<T, int> getWeight, Random random)
    {
        int position = random.Next(items.Sum(getWeight));
        foreach (T item in items)
        {
            position -= getWeight(item);
            if (position < 0)
                return item;
        }

        throw new UnreachableException();
    }

    static bool IsLimitReached(Player player, MasterGacha gacha) =>
        IsDrawLimitReached(gacha.limit_count, player.State.GachaDraws, gacha.id)
        || IsDrawLimitReached(gacha.daily_limit_count, player.State.GachaDrawsToday, gacha.id);

    /// <param name="limit">The maximum number of draws, or 0 if there is no limit.</param>
    static bool IsDrawLimitReached(int limit, Dictionary<string, int> draws, string gachaId) =>
        limit > 0 && draws.GetValueOrDefault(gachaId) >= limit;
}
