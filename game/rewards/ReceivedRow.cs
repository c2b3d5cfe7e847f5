using net;

namespace Velmira;

public sealed class ReceivedRow : Component
{
    public Sprite Icon;
    public Label Name;

    public void Show(PresentInfo present)
    {
        Common.SetIconAtlas(Icon, present.itemType, present.itemId);
        Name.Text = PresentBanner.GetPresentName(present);
    }
}
