namespace Velmira.Server;

/// <summary>A bot's team. The id of the leader's card is in <see cref="Bot"/>.</summary>
sealed class BotTeam
{
    public int user_id, leader_level;
    public string second_card_id, third_card_id;
    public int second_level, third_level;
}
