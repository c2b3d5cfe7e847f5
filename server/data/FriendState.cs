namespace Velmira.Server;

enum FriendState
{
    None,
    Sent,
    Received,
    Friends,
}
