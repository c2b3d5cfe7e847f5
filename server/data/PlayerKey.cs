namespace Velmira.Server;

/// <summary>What a player can be found by.</summary>
enum PlayerKey
{
    UserId,
    Uuid,
    UserCode,
    Session,
    InheritCode,
}
