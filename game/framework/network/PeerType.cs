namespace Velmira;

public enum PeerType
{
    Disconnected,
    Connecting,
    Client,
    Server,
}
