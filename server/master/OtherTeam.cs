namespace Velmira.Server;

/// <summary>The team of an <see cref="OtherPlayer"/>, whose own row names its leader.</summary>
sealed class OtherTeam
{
    public int user_id, leader_level;
    public string second_card_id, third_card_id;
    public int second_level, third_level;
}
