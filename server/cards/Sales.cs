using net;
using vosk;

namespace Velmira.Server;

static class Sales
{
    const int MostCards = 10;

    public static ResponseCardSell Sell(Player player, RequestCardSell request)
    {
        List<CardInfo> cards = player.CardsOf(request.cardUids, MostCards);
        if (cards.Exists(card => card.favorite != 0 || player.InTeam(card)))
            throw new Refusal(SystemErrorCode.CARD_IN_TEAM);
        player.AddCoins(cards.Sum(card => player.Master.Rarity(player.MasterOf(card)).price));
        player.Remove(cards);
        return new ResponseCardSell { resource = player.Resource, lostUids = request.cardUids };
    }
}
