using net;
using vosk;

namespace Velmira.Server;

/// <summary>Evolves cards that have reached their maximum level.</summary>
static class Evolutions
{
    const int MaxMaterials = 5;

    public static ResponseCardEvolution Evolve(Player player, RequestCardEvolution request)
    {
        CardInfo card = player.GetCard(request.cardUid);
        MasterEvolution evolution = player.Master.List.masterEvolution.Find(row => row.card_id == card.cardId)
            ?? throw new RequestException(SystemErrorCode.CARD_ALREADY_EVOLUTION);
        if (card.level < player.GetRarity(card).max_level)
            throw new RequestException(SystemErrorCode.EVOL_CARD_NOT_MAX_LEVEL);

        List<CardInfo> materials = GetMaterials(player, request.materialUids, card, evolution);
        int price = materials.Sum(material => CardMath.GetEvolutionPrice(player.GetRarity(material).evolution_cost_rate));
        player.Pay(ItemIds.Coins, price, SystemErrorCode.AGEPO_NOT_ENOUGHED);

        card.cardId = evolution.evolution_card_id;
        card.level = 1;
        card.exp = 0;
        player.AddToCardHistory(card.cardId);
        player.RemoveCards(materials);
        player.CountForMissions(MissionCondition.Evolutions);

        return new ResponseCardEvolution
        {
            resource = player.Resource, card = card, lostUids = request.materialUids, missions = Missions.GetChanged(player),
        };
    }

    /// <summary>Returns the material cards. Throws if they don't match the evolution's requirements exactly.</summary>
    static List<CardInfo> GetMaterials(Player player, List<long>? uids, CardInfo card, MasterEvolution evolution)
    {
        List<CardInfo> materials = player.GetCards(uids, MaxMaterials);
        IEnumerable<string> requiredIds = evolution.MaterialIds().Order();
        IEnumerable<string> materialIds = materials.Select(material => material.cardId).Order();
        if (materials.Contains(card) || !materialIds.SequenceEqual(requiredIds))
            throw new RequestException(SystemErrorCode.EVOL_MATERIAL_ERROR);

        if (materials.Exists(material => material.favorite != 0 || material.uid == player.Profile.leaderCardUid))
            throw new RequestException(SystemErrorCode.CARD_IN_TEAM);
        return materials;
    }
}
