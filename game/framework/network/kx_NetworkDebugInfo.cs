namespace Velmira;

/// <summary>Shows the names of the connected machines.</summary>
public class kx_NetworkDebugInfo : Component
{
    protected override void OnFrame() =>
        Get<Label>().Text = PeerNetwork.Type == PeerType.Disconnected ? "" : $"self : {PeerNetwork.Guid}\n{string.Join('\n', PeerNetwork.Guests)}";
}
