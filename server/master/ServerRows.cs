namespace Velmira.Server;

/// <summary>How often, in 10,000 draws of a lottery, a card comes from a pool.</summary>
sealed class GachaRate
{
    public int lottery_id;
    public string pool;
    public int rate;

    /// <summary>What the page of rates calls the pool.</summary>
    public string name;
}

/// <summary>A card of a pool, drawn by weight.</summary>
sealed class GachaPoolCard
{
    public int lottery_id;
    public string pool, card_id;
    public int weight;
}

/// <summary>What a new player has.</summary>
sealed class StartValue
{
    public string name, value;
}

/// <summary>A keeper of another theatre, who plays without a person.</summary>
sealed class OtherPlayer
{
    public int user_id;
    public string user_code, name, comment, leader_card_id;
    public int rank;

    /// <summary>1: sends a new player a friend request.</summary>
    public int sends_request;
}

/// <summary>A piece of news; its page is Pages/information/ID.html.</summary>
sealed class News
{
    public int id;
    public string banner_id, title;
    public int display_order;
    public string open_at;
}
