namespace Velmira.Server;

static class Titles
{
    /// <summary>Worn by a player who has earned no other.</summary>
    public const string Default = "tit_0001_000";
}
