namespace Velmira.Server;

static class Titles
{
    /// <summary>
    /// Adds a title and shows the most recently earned one on the profile. A title that is earned again doesn't count as
    /// recent.
    /// </summary>
    public static void Give(Player player, string title)
    {
        if (title == "")
            return;
        if (!player.State.Titles.Contains(title))
            player.State.Titles.Add(title);
        player.Profile.titleId = player.State.Titles[^1];
    }
}
