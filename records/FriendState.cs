namespace net;

/// <summary>Values of <see cref="OtherProfileInfo.friendState"/>.</summary>
public enum FriendState
{
    None,

    /// <summary>The player has sent a friend request.</summary>
    Sent,

    /// <summary>The player has received a friend request.</summary>
    Received,
    Friends,
}
