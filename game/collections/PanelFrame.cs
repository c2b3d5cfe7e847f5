using net;

namespace Velmira;

/// <summary>Thumbnail of a picture or record in the list.</summary>
public sealed class PanelFrame : Component
{
    static readonly Color LightOverlayColor = new(1, 1, 1, 160 / 255f);

    /// <summary>Minimum number of open panels to uncover the thumbnail.</summary>
    public int PanelsToUncover;

    /// <summary>Minimum number of open panels to lighten the veil on the thumbnail.</summary>
    public int PanelsToLighten;

    public Picture Art = null!;
    public Label Number = null!;

    // The cover hides the thumbnail completely. The veil darkens it until all panels are open.
    public Sprite Cover = null!, Veil = null!;

    // Number of missing panels and the text around it.
    public Label Missing = null!;
    public SceneObject MissingWords = null!;

    public IPanelArt ShownArt { get; private set; } = null!;

    public void Show(IPanelArt artwork, IPanels? panels)
    {
        ShownArt = artwork;
        Number.Text = artwork.Number;
        int panelCount = panels?.Held.Count ?? 0;
        if (panelCount < PanelsToUncover)
            return;

        Cover.Self.SetActive(false);
        Veil.Self.SetActive(!panels!.IsFull);
        if (panelCount >= PanelsToLighten)
            Veil.Color = LightOverlayColor;

        if (panels.IsFull)
            return;

        Missing.Text = (panels.Size - panelCount).ToString();
        MissingWords.SetActive(true);
    }
}
