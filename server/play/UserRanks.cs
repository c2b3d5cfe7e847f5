using net;

namespace Velmira.Server;

static class UserRanks
{
    /// <summary>Adds experience. A new rank fills the stamina up to its new maximum.</summary>
    public static void AddExp(Player player, int exp)
    {
        ResourceInfo resource = player.Resource;
        resource.exp += exp;
        while (player.Master.UserRank(resource.rank + 1) is { } next && resource.exp >= next.exp)
        {
            resource.exp -= next.exp;
            resource.rank++;
            resource.stamina = Math.Max(resource.stamina, next.stamina);
        }
    }
}
