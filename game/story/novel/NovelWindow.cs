namespace Velmira;

/// <summary>The window in which a story's text appears, with the name of whoever speaks.</summary>
public class NovelWindow : Component
{
    const float LettersPerSecond = 50;

    /// <summary>Of the name plate: of one letter, beside the name, the least, and what a face needs more than a charm.</summary>
    const int LetterWidth = 27, FrameWidth = 92, LeastWidth = 176, FaceWidth = 26;

    /// <summary>How far the plate may reach to the side.</summary>
    const float Edge = 292;

    /// <summary>Where the plate of a voice from the wings begins.</summary>
    const float Wings = -Edge;

    public Label Text;

    /// <summary>Shows that the text is complete.</summary>
    public SceneObject More;

    public Sprite NamePlate, Charm;
    public Picture Face;
    public Label Name;

    string text = "";
    float letters;
    int shown;

    public bool IsComplete => shown == text.Length;

    /// <summary>Begins a text, letter by letter. "|" parts its lines.</summary>
    public void Say(string words)
    {
        // Always as many lines, broken beforehand: a growing text would wander.
        var lines = NovelScript.Break(words);
        text = string.Join('\n', lines) + new string('\n', Math.Max(NovelScript.PageLines - lines.Count, 0));
        letters = 0;
        Self.SetActive(true);
        Show(0);
    }

    public void Complete() => Show(text.Length);

    public void SetNobody() => NamePlate.Self.SetActive(false);

    /// <summary>Names somebody who stands at that place.</summary>
    public void SetSpeaker(string name, string charm, float place)
    {
        int width = SetPlate(name, FrameWidth, Charm);
        Charm.SpriteName = charm;
        float room = Edge - width / 2f;
        MovePlate(Math.Clamp(place, -room, room), 28 - width / 2f, 16);
    }

    /// <summary>Names a voice from the wings.</summary>
    public void SetVoice(string name, Texture face)
    {
        int width = SetPlate(name, FrameWidth + FaceWidth, Face);
        Face.Texture = face;
        MovePlate(Wings + width / 2f, 22 - width / 2f, 30);
    }

    protected override void OnFrame()
    {
        if (IsComplete || kx_uo.IsFadeDraw())
            return;
        letters += Clock.Delta * LettersPerSecond;
        Show(Math.Min((int)letters, text.Length));
    }

    void Show(int count)
    {
        if (count > 0 && count < text.Length && char.IsHighSurrogate(text[count - 1]))
            count++;
        shown = count;
        Text.Text = text[..count] + new string('\n', text.AsSpan(count).Count('\n'));
        More.SetActive(IsComplete);
    }

    int SetPlate(string name, int frame, Widget sign)
    {
        NamePlate.Self.SetActive(true);
        Charm.Self.SetActive(sign == Charm);
        Face.Self.SetActive(sign == Face);
        int width = Math.Max(name.Length * LetterWidth + frame, LeastWidth + frame - FrameWidth);
        NamePlate.Width = width;
        Name.Text = name;
        Name.Width = width - 64 - (frame - FrameWidth);
        return width;
    }

    void MovePlate(float place, float sign, float name)
    {
        NamePlate.Self.Position = NamePlate.Self.Position with { X = place };
        Charm.Self.Position = Charm.Self.Position with { X = sign };
        Face.Self.Position = Face.Self.Position with { X = sign };
        Name.Self.Position = Name.Self.Position with { X = name };
    }
}
