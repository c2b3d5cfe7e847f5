namespace Velmira.Server;

/// <summary>One player's side of a relation to another.</summary>
sealed class Friendship
{
    public FriendState State { get; set; }
    public long Since { get; set; }
    public int LikePoint { get; set; }
    public int GreetedDay { get; set; }

    /// <summary>When the player greeted; 0 once a player of the tables has greeted back.</summary>
    public long GreetedAt { get; set; }

    /// <summary>When a player of the tables last accepted or greeted back.</summary>
    public long AnsweredAt { get; set; }
}
