using net;
using vosk;

namespace Velmira.Server;

/// <summary>Draws cards: first a pool by its rate, then a card of the pool by its weight.</summary>
static class Gacha
{
    public static ResponseShopGacha Draw(Player player, RequestShopGacha request)
    {
        MasterGacha gacha = player.Master.List.masterGacha.Find(row => row.id == request.gachaId && row.data_type == 1)
            ?? throw new Refusal(SystemErrorCode.GACHA_NOT_EXIST);
        if (request.lotCount != gacha.draw_count)
            throw new Refusal(SystemErrorCode.REQUEST_PARAMETER);
        if (!JapanTime.InWindow(player.World.Now, gacha.open_at, gacha.close_at))
            throw new Refusal(SystemErrorCode.GACHA_NOT_OPENED);
        if (IsUsedUp(player, gacha))
            throw new Refusal(SystemErrorCode.GACHA_LIMIT_COUNT);
        if (player.IsBoxOverLimit)
            throw new Refusal(SystemErrorCode.CARD_LIMIT_COUNT);
        player.Pay(gacha.cost_item_id, gacha.cost_count, SystemErrorCode.GACHACOST_NOT_ENOUGHED);

        foreach (string card in Cards(player.Master, gacha, player.World.Chance))
            player.AddCard(card);
        player.State.GachaDraws[gacha.id] = player.State.GachaDraws.GetValueOrDefault(gacha.id) + 1;
        player.State.GachaDrawsToday[gacha.id] = player.State.GachaDrawsToday.GetValueOrDefault(gacha.id) + 1;
        player.Count(MissionCondition.CardsDrawn, gacha.draw_count);
        return new ResponseShopGacha
        {
            resource = player.Resource, cards = player.NewCards, gachaIds = OpenIds(player), items = player.GetChangedItems(),
            presents = player.NewPresents, presentCount = player.State.Presents.Count, missions = Missions.Changed(player),
            topRarity = TopRarity(player.Master, gacha),
        };
    }

    /// <summary>One draw; the promised cards come last.</summary>
    public static IEnumerable<string> Cards(MasterData tables, MasterGacha gacha, Random chance)
    {
        for (int i = 0; i < gacha.draw_count; i++)
            yield return Draw(tables, gacha, i >= gacha.draw_count - gacha.fixed_count, chance);
    }

    /// <summary>The gachas that the player may still draw.</summary>
    public static List<string> OpenIds(Player player) =>
        [.. player.Master.List.masterGacha.Where(gacha => gacha.data_type == 1 && !IsUsedUp(player, gacha)).Select(gacha => gacha.id)];

    /// <summary>The pools of a draw with their rates; a promised draw leaves out those below its rarity.</summary>
    public static List<GachaRate> Pools(MasterData tables, MasterGacha gacha, bool promised) =>
        [.. tables.GachaRates[gacha.lottery_id].Where(pool => !promised
            || tables.GachaPools[(pool.lottery_id, pool.pool)].All(card => tables.Card(card.card_id)!.rarity >= gacha.fixed_rarity))];

    static int TopRarity(MasterData tables, MasterGacha gacha) =>
        (from pool in Pools(tables, gacha, false)
         from drawn in tables.GachaPools[(pool.lottery_id, pool.pool)]
         let card = tables.Card(drawn.card_id)!
         where Player.IsIdol(card)
         select card.rarity).DefaultIfEmpty().Max();

    static string Draw(MasterData tables, MasterGacha gacha, bool promised, Random chance)
    {
        GachaRate pool = ByWeight(Pools(tables, gacha, promised), pool => pool.rate, chance);
        return ByWeight([.. tables.GachaPools[(pool.lottery_id, pool.pool)]], card => card.weight, chance).card_id;
    }

    static T ByWeight<T>(List<T> lots, Func<T, int> weight, Random chance)
    {
        int ticket = chance.Next(lots.Sum(weight));
        return lots.Find(lot => (ticket -= weight(lot)) < 0)!;
    }

    static bool IsUsedUp(Player player, MasterGacha gacha) =>
        Reached(gacha.limit_count, player.State.GachaDraws, gacha.id) || Reached(gacha.daily_limit_count, player.State.GachaDrawsToday, gacha.id);

    static bool Reached(int limit, Dictionary<string, int> draws, string gachaId) =>
        limit > 0 && draws.GetValueOrDefault(gachaId) >= limit;
}
