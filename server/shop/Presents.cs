using net;

namespace Velmira.Server;

/// <summary>The box where rewards wait for the player.</summary>
static class Presents
{
    public static ResponsePresentGetList GetList(Player player, RequestPresentGetList request)
    {
        player.State.Presents.RemoveAll(present => present.expireTime != 0 && present.expireTime <= player.World.Now);
        return new ResponsePresentGetList { presents = player.State.Presents };
    }

    /// <summary>Hands over what the player has room for; the rest stays in the box.</summary>
    public static ResponsePresentReceive Receive(Player player, RequestPresentReceive request)
    {
        List<long> received = [];
        foreach (long id in request.presentIds ?? [])
            if (player.State.Presents.Find(present => present.presentId == id) is { } present && TryReceive(player, present))
            {
                player.State.Presents.Remove(present);
                received.Add(id);
            }
        return new ResponsePresentReceive
        {
            receivedIds = received, resource = player.Resource, items = player.GetChangedItems(), cards = player.NewCards,
            missions = Missions.GetChanged(player),
        };
    }

    /// <returns>Whether nothing of it is left in the box; it can hold more than the player has room for.</returns>
    static bool TryReceive(Player player, PresentInfo present)
    {
        int fits = Math.Min(present.count, player.RoomFor(present.itemType, present.itemId));
        if (fits > 0 && player.TryReceive(present.itemType, present.itemId, fits, present.conditionId))
            present.count -= fits;
        return present.count <= 0;
    }
}
