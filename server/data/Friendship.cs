namespace Velmira.Server;

/// <summary>One player's side of a relation to another.</summary>
sealed class Friendship
{
    public FriendState State { get; set; }
    public long Since { get; set; }
    public int LikePoint { get; set; }
    public int GreetedDay { get; set; }
}
