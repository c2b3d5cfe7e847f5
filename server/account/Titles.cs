namespace Velmira.Server;

static class Titles
{
    /// <summary>Worn by a player who has earned no other.</summary>
    public const string Default = "tit_0001_000";

    /// <summary>A new title is worn at once. One that comes again with its event does not take the place of a better one.</summary>
    public static void Give(Player player, string title)
    {
        if (title == "" || player.State.Titles.Contains(title))
            return;
        player.State.Titles.Add(title);
        player.Profile.titleId = title;
    }
}
