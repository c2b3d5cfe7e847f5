using net;

namespace Velmira.Server;

/// <summary>The player's stamina. It regenerates over time, up to the maximum for the player's rank.</summary>
static class Stamina
{
    public static void Regenerate(Player player)
    {
        ResourceInfo resource = player.Resource;
        int max = player.Rank.stamina;
        int interval = Math.Max(1, player.Master.GetSetting(GameSetting.StaminaInterval));

        // If the clock was set back, continue from the new time. Otherwise stamina wouldn't regenerate until the old
        // time is reached again.
        bool wasClockSetBack = resource.staminaRecoverAt > player.World.Now;
        if (wasClockSetBack)
            resource.staminaRecoverAt = player.World.Now;

        long points = (player.World.Now - resource.staminaRecoverAt) / interval;
        // While stamina is full, no points accumulate, because spending stamina resets the time.
        if (resource.stamina >= max || points == 0)
            return;

        resource.stamina = (int)Math.Min(max, resource.stamina + points);
        resource.staminaRecoverAt += points * interval;
    }

    /// <summary>Adds stamina. It may exceed the maximum.</summary>
    public static void Add(Player player, int points) => player.Resource.stamina += points;

    public static void Spend(Player player, int points)
    {
        if (player.Resource.stamina >= player.Rank.stamina)
            player.Resource.staminaRecoverAt = player.World.Now;
        player.Resource.stamina -= points;
    }
}
