using net;

namespace Velmira;

/// <summary>A picture's or a record's place in the list of them.</summary>
public sealed class PanelFrame : Component
{
    static readonly Color LightVeilColor = new(1, 1, 1, 160 / 255f);

    /// <summary>Panels with which anything is seen, and with which the veil becomes thin.</summary>
    public int EnoughToList, EnoughToSee;

    public Picture Art = null!;
    public Label Number = null!;

    /// <summary>Hides all of it, and the veil over what has begun.</summary>
    public Sprite Cover = null!, Veil = null!;

    /// <summary>How many panels are missing, with the words around it.</summary>
    public Label Missing = null!;
    public SceneObject MissingWords = null!;

    public IPanelArt ShownArt { get; private set; } = null!;

    public void Show(IPanelArt art, IPanels? panels)
    {
        ShownArt = art;
        Number.Text = art.Number;
        int panelCount = panels?.Held.Count ?? 0;
        if (panelCount < EnoughToList)
            return;
        Cover.Self.SetActive(false);
        Veil.Self.SetActive(!panels!.IsFull);
        if (panelCount >= EnoughToSee)
            Veil.Color = LightVeilColor;
        if (panels.IsFull)
            return;
        Missing.Text = (panels.Size - panelCount).ToString();
        MissingWords.SetActive(true);
    }
}
