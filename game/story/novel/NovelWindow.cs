namespace Velmira;

/// <summary>The window in which a story's text appears, with the name of whoever speaks.</summary>
public class NovelWindow : Component
{
    const float CharsPerSecond = 50;

    /// <summary>Of the name plate: of one letter, beside the name, the least, and what a face needs more than a charm.</summary>
    const int CharWidth = 27, PlatePadding = 92, MinPlateWidth = 176, ExtraFacePadding = 26;

    /// <summary>How far the plate may reach to the side.</summary>
    const float MaxPlateX = 292;

    /// <summary>Where the plate of a voice from the wings begins.</summary>
    const float OffstagePlateX = -MaxPlateX;

    public Label Text;

    /// <summary>Shows that the text is complete.</summary>
    public SceneObject More;

    public Sprite NamePlate, Charm;
    public Picture Face;
    public Label Name;

    string fullText = "";
    float typedLength;
    int shownLength;

    public bool IsComplete => shownLength == fullText.Length;

    /// <summary>Begins a text, letter by letter. "|" parts its lines.</summary>
    public void Say(string text)
    {
        // Always as many lines, broken beforehand: a growing text would wander.
        var lines = NovelScript.Break(text);
        fullText = string.Join('\n', lines) + new string('\n', Math.Max(NovelScript.PageLines - lines.Count, 0));
        typedLength = 0;
        Self.SetActive(true);
        ShowText(0);
    }

    public void Complete() => ShowText(fullText.Length);

    public void HideNamePlate() => NamePlate.Self.SetActive(false);

    /// <summary>Names somebody who stands at that place.</summary>
    public void ShowSpeaker(string name, string charm, float x)
    {
        int width = ShowNamePlate(name, PlatePadding, Charm);
        Charm.SpriteName = charm;
        float maxX = MaxPlateX - width / 2f;
        PositionNamePlate(Math.Clamp(x, -maxX, maxX), 28 - width / 2f, 16);
    }

    /// <summary>Names a voice from the wings.</summary>
    public void ShowOffstageSpeaker(string name, Texture face)
    {
        int width = ShowNamePlate(name, PlatePadding + ExtraFacePadding, Face);
        Face.Texture = face;
        PositionNamePlate(OffstagePlateX + width / 2f, 22 - width / 2f, 30);
    }

    protected override void OnFrame()
    {
        if (IsComplete || kx_uo.IsFadeDraw())
            return;
        typedLength += Clock.Delta * CharsPerSecond;
        ShowText(Math.Min((int)typedLength, fullText.Length));
    }

    void ShowText(int count)
    {
        if (count > 0 && count < fullText.Length && char.IsHighSurrogate(fullText[count - 1]))
            count++;
        shownLength = count;
        Text.Text = fullText[..count] + new string('\n', fullText.AsSpan(count).Count('\n'));
        More.SetActive(IsComplete);
    }

    int ShowNamePlate(string name, int padding, Widget icon)
    {
        NamePlate.Self.SetActive(true);
        Charm.Self.SetActive(icon == Charm);
        Face.Self.SetActive(icon == Face);
        int width = Math.Max(name.Length * CharWidth + padding, MinPlateWidth + padding - PlatePadding);
        NamePlate.Width = width;
        Name.Text = name;
        Name.Width = width - 64 - (padding - PlatePadding);
        return width;
    }

    void PositionNamePlate(float plateX, float iconX, float nameX)
    {
        NamePlate.Self.Position = NamePlate.Self.Position with { X = plateX };
        Charm.Self.Position = Charm.Self.Position with { X = iconX };
        Face.Self.Position = Face.Self.Position with { X = iconX };
        Name.Self.Position = Name.Self.Position with { X = nameX };
    }
}
