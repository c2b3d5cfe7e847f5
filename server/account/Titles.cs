namespace Velmira.Server;

static class Titles
{
    /// <summary>Adds a title if the player doesn't have it yet. The profile shows the newest title.</summary>
    public static void Award(Player player, string title)
    {
        if (title == "")
            return;

        if (!player.State.Titles.Contains(title))
            player.State.Titles.Add(title);
        string mostRecentTitle = player.State.Titles[^1];
        player.Profile.titleId = mostRecentTitle;
    }
}
