namespace Velmira;

/// <summary>Displays the guids of the connected machines.</summary>
public class kx_NetworkDebugInfo : Component
{
    protected override void OnFrame()
    {
        string text = "";
        if (PeerNetwork.Type != PeerType.Disconnected)
            text = $"self : {PeerNetwork.Guid}\n{string.Join('\n', PeerNetwork.Guests)}";
        Get<Label>().Text = text;
    }
}
