namespace Velmira;

/// <summary>The text window of a story, with the name of the speaker.</summary>
public class NovelWindow : Component
{
    const float CharsPerSecond = 50;

    // Widths of the name plate: per character, padding around the name, minimum, and extra padding for a face.
    const int CharWidth = 27, PlatePadding = 92, MinPlateWidth = 176, ExtraFacePadding = 26;

    // Distance between the icon and the left edge of the name plate, and offset of the name from the plate's center.
    const int CharmMargin = 28, NameXWithCharm = 16;
    const int FaceMargin = 22, NameXWithFace = 30;

    /// <summary>Maximum distance between the edge of the name plate and the center of the screen.</summary>
    const int MaxPlateX = 292;

    const int MaxPlateWidth = 2 * MaxPlateX;

    /// <summary>Left edge of the name plate for offstage speakers.</summary>
    const float OffstagePlateX = -MaxPlateX;

    public Label Text;

    /// <summary>Shown when the text is complete.</summary>
    public SceneObject More;

    public Sprite NamePlate, Charm;
    public Picture Face;
    public Label Name;

    string fullText = "";
    float typedLength;
    int shownLength;

    public bool IsComplete => shownLength == fullText.Length;

    /// <summary>Starts displaying text character by character. "|" separates lines.</summary>
    public void Say(string text)
    {
        // Keep the number of lines constant, so that the text doesn't move while more characters appear.
        var lines = NovelScript.Break(text);
        int missingLines = Math.Max(NovelScript.PageLines - lines.Count, 0);
        fullText = string.Join('\n', lines) + new string('\n', missingLines);

        typedLength = 0;
        Self.SetActive(true);
        ShowText(0);
    }

    public void Complete() => ShowText(fullText.Length);

    public void HideNamePlate() => NamePlate.Self.SetActive(false);

    /// <summary>Shows the name plate of a speaker who is on stage.</summary>
    public void ShowSpeaker(string name, string charm, float x)
    {
        ShowNamePlate(name, Charm, extraPadding: 0);
        Charm.SpriteName = charm;
        float halfWidth = NamePlate.Width / 2f;
        float maxX = MaxPlateX - halfWidth;
        PositionNamePlate(plateX: Math.Clamp(x, -maxX, maxX), iconX: CharmMargin - halfWidth, nameX: NameXWithCharm);
    }

    /// <summary>Shows the name plate of a speaker who isn't on stage, with the speaker's face.</summary>
    public void ShowOffstageSpeaker(string name, Texture face)
    {
        ShowNamePlate(name, Face, ExtraFacePadding);
        Face.Texture = face;
        float halfWidth = NamePlate.Width / 2f;
        PositionNamePlate(plateX: OffstagePlateX + halfWidth, iconX: FaceMargin - halfWidth, nameX: NameXWithFace);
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
        // Don't split a surrogate pair.
        if (count > 0 && count < fullText.Length && char.IsHighSurrogate(fullText[count - 1]))
            count++;
        shownLength = count;

        // Keep the line breaks of the hidden text, so that the visible lines don't move.
        int hiddenLineBreaks = fullText.AsSpan(count).Count('\n');
        Text.Text = fullText[..count] + new string('\n', hiddenLineBreaks);
        More.SetActive(IsComplete);
    }

    void ShowNamePlate(string name, Widget icon, int extraPadding)
    {
        const int NameMargin = 64;
        NamePlate.Self.SetActive(true);
        Charm.Self.SetActive(icon == Charm);
        Face.Self.SetActive(icon == Face);

        // The label reduces the font size if the name is too long for the widest plate.
        int width = Math.Clamp(name.Length * CharWidth + PlatePadding, MinPlateWidth, MaxPlateWidth - extraPadding);
        NamePlate.Width = width + extraPadding;
        Name.Text = name;
        Name.Width = width - NameMargin;
    }

    void PositionNamePlate(float plateX, float iconX, float nameX)
    {
        NamePlate.Self.Position = NamePlate.Self.Position with { X = plateX };
        Charm.Self.Position = Charm.Self.Position with { X = iconX };
        Face.Self.Position = Face.Self.Position with { X = iconX };
        Name.Self.Position = Name.Self.Position with { X = nameX };
    }
}
