using net;

namespace Velmira.Server;

/// <summary>Marks cards as favorites. Favorites can't be sold or used as material.</summary>
static class Favorites
{
    public static ResponseCardModifyFavorites Modify(Player player, RequestCardModifyFavorites request) =>
        new() { cards = Mark(player, request.favoriteUids, request.unfavoriteUids) };

    public static ResponseCardFavorite Set(Player player, RequestCardFavorite request) =>
        new() { card = Mark(player, favorite: [request.cardUid], unfavorite: null)[0] };

    public static ResponseCardUnfavorite Clear(Player player, RequestCardUnfavorite request) =>
        new() { card = Mark(player, favorite: null, unfavorite: [request.cardUid])[0] };

    /// <returns>All cards in both lists.</returns>
    public static List<CardInfo> Mark(Player player, List<long>? favorite, List<long>? unfavorite)
    {
        List<CardInfo> marked = [.. (favorite ?? []).Distinct().Select(player.GetCard)];
        List<CardInfo> unmarked = [.. (unfavorite ?? []).Distinct().Select(player.GetCard)];
        marked.ForEach(card => card.favorite = 1);
        unmarked.ForEach(card => card.favorite = 0);
        return [.. marked, .. unmarked];
    }
}
