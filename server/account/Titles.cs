namespace Velmira.Server;

static class Titles
{
    /// <summary>Worn by a player who has earned no other.</summary>
    public const string Default = "tit_0001_000";

    /// <summary>The newest title is worn. Lower ones come again with their event, and do not take its place.</summary>
    public static void Give(Player player, string title)
    {
        if (title == "")
            return;
        if (!player.State.Titles.Contains(title))
            player.State.Titles.Add(title);
        player.Profile.titleId = player.State.Titles[^1];
    }
}
