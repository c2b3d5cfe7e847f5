using net;

namespace Velmira.Server;

static class UserRanks
{
    /// <summary>
    /// Adds experience. Each new rank refills stamina. At the highest rank, experience stops when the gauge is full.
    /// </summary>
    public static void AddExp(Player player, int exp)
    {
        ResourceInfo resource = player.Resource;
        resource.exp += exp;
        while (player.Master.FindUserRank(resource.rank + 1) is { } next && resource.exp >= next.exp)
        {
            resource.exp -= next.exp;
            resource.rank++;
            resource.stamina = Math.Max(resource.stamina, next.stamina);
        }

        if (player.Master.FindUserRank(resource.rank + 1) == null)
            resource.exp = Math.Min(resource.exp, player.Rank.exp);
    }
}
