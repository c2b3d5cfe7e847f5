namespace Velmira.Server;

/// <summary>The team of an <see cref="Bot"/>, which has the id of the leader's card.</summary>
sealed class BotTeam
{
    public int user_id, leader_level;
    public string second_card_id, third_card_id;
    public int second_level, third_level;
}
