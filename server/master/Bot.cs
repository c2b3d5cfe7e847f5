namespace Velmira.Server;

/// <summary>A player simulated by the server.</summary>
sealed class Bot
{
    public int user_id;
    public string user_code, name, comment, leader_card_id;
    public int rank;

    /// <summary>1 if the bot sends new players a friend request.</summary>
    public int sends_request;

    /// <summary>
    /// Returns a number from 0 to <paramref name="count"/> - 1 that varies between bots, but never changes.
    /// </summary>
    /// <param name="seed">A prime number. Use a different one for each purpose.</param>
    public int GetStableRandomNumber(int seed, int count) => user_id * seed % count;
}
