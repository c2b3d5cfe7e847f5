namespace Velmira.Server;

/// <summary>The unique keys by which a player can be looked up.</summary>
enum PlayerKey
{
    UserId,
    Uuid,
    UserCode,
    Session,
    InheritCode,
}
