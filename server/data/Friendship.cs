using System.Text.Json.Serialization;
using net;

namespace Velmira.Server;

/// <summary>One player's side of a friendship or friend request.</summary>
sealed class Friendship
{
    public FriendState State { get; set; }

    /// <summary>When the state last changed, in Unix seconds.</summary>
    [JsonPropertyName("Since")]
    public long StateChangedAt { get; set; }

    public int LikePoint { get; set; }
    public int GreetedDay { get; set; }

    /// <summary>When the player last greeted this friend, in Unix seconds. Reset to 0 when a bot greets back.</summary>
    public long GreetedAt { get; set; }

    /// <summary>When a bot last accepted a friend request or greeted back, in Unix seconds.</summary>
    [JsonPropertyName("AnsweredAt")]
    public long LastBotReplyAt { get; set; }
}
