using net;
using vosk;

namespace Velmira.Server;

/// <summary>Sells cards for coins or, in the tower, for gold points.</summary>
static class CardSales
{
    const int MaxCards = 10;

    public static ResponseCardSell Sell(Player player, RequestCardSell request)
    {
        List<CardInfo> cards = GetCardsToSell(player, request.cardUids);
        int coins = cards.Sum(card => player.GetRarity(card).price);
        if (!player.AddItem(ItemIds.Coins, coins))
            throw new RequestException(SystemErrorCode.CARD_SALE_LIMIT_COUNT);

        player.RemoveCards(cards);
        return new ResponseCardSell { resource = player.Resource, lostUids = request.cardUids };
    }

    public static ResponseTowerCardExchange Exchange(Player player, RequestTowerCardExchange request)
    {
        List<CardInfo> cards = GetCardsToSell(player, request.cardUids);
        if (!cards.TrueForAll(card => player.GetMasterCard(card).card_value_type == CardValueType.TowerExchange))
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);

        string pointsId = player.Master.List.masterTowerConfig is [var tower, ..] ? tower.item1_id : ItemIds.GoldenBells;
        int points = cards.Sum(card => player.GetRarity(card).tower_price1);
        if (!player.AddItem(pointsId, points))
            throw new RequestException(SystemErrorCode.CARD_SALE_LIMIT_COUNT);

        player.RemoveCards(cards);
        return new ResponseTowerCardExchange { items = player.GetChangedItems(), lostUids = request.cardUids };
    }

    /// <summary>Returns the cards to sell. Throws if one is a favorite or in a team.</summary>
    static List<CardInfo> GetCardsToSell(Player player, List<long> uids)
    {
        List<CardInfo> cards = player.GetCards(uids, MaxCards);
        if (cards.Exists(card => card.favorite != 0 || player.IsInTeam(card)))
            throw new RequestException(SystemErrorCode.CARD_IN_TEAM);
        return cards;
    }
}
