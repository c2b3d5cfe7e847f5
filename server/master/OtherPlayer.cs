namespace Velmira.Server;

/// <summary>A keeper of another theatre, who plays without a person.</summary>
sealed class OtherPlayer
{
    public int user_id;
    public string user_code, name, comment, leader_card_id;
    public int rank;

    /// <summary>1: sends a new player a friend request.</summary>
    public int sends_request;
}
