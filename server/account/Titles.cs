namespace Velmira.Server;

static class Titles
{
    /// <summary>
    /// Adds a title and shows the most recently earned one on the profile. Earning a title again doesn't change the
    /// title that is shown.
    /// </summary>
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
