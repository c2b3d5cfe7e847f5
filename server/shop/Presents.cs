using net;

namespace Velmira.Server;

static class Presents
{
    public static ResponsePresentGetList GetList(Player player, RequestPresentGetList request)
    {
        player.State.Presents.RemoveAll(present => present.expireTime != 0 && present.expireTime <= player.World.Now);
        return new ResponsePresentGetList { presents = player.State.Presents };
    }

    /// <summary>Gives the player as many of the presents as there's room for. The others stay in the box.</summary>
    public static ResponsePresentReceive Receive(Player player, RequestPresentReceive request)
    {
        List<long> received = [];
        foreach (long id in request.presentIds ?? [])
        {
            PresentInfo? present = player.State.Presents.Find(present => present.presentId == id);
            if (present == null || !TryReceive(player, present))
                continue;

            player.State.Presents.Remove(present);
            received.Add(id);
        }

        return new ResponsePresentReceive
        {
            receivedIds = received, resource = player.Resource, items = player.GetChangedItems(), cards = player.NewCards,
            missions = Missions.GetChanged(player),
        };
    }

    /// <returns>False if there wasn't enough room. The rest stays in the present.</returns>
    static bool TryReceive(Player player, PresentInfo present)
    {
        int receivableCount = Math.Min(present.count, player.GetFreeSpace(present.itemType, present.itemId));
        if (receivableCount > 0 && player.TryReceive(present.itemType, present.itemId, receivableCount, present.conditionId))
            present.count -= receivableCount;
        return present.count <= 0;
    }
}
