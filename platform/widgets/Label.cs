using System.Numerics;

namespace Platform;

/// <summary>A text. It breaks at the width of its box and is drawn smaller when it would leave the box.</summary>
public sealed class Label : Widget
{
    /// <summary>So many frames at one place are a rest.</summary>
    const int Rest = 3;

    string text = "";
    int fontSize = 26;
    int spacing;
    int weight = 800;
    Align align;
    bool markup = true;
    bool phrases;
    TextPicture? drawn;
    (Vector2 Place, Vector2 Up) lastPlace;
    int restingFor;

    public string Text
    {
        get => text;
        set => Set(ref text, value ?? "");
    }

    public int FontSize
    {
        get => fontSize;
        set => Set(ref fontSize, value);
    }

    /// <summary>Added to the distance of two lines.</summary>
    public int Spacing
    {
        get => spacing;
        set => Set(ref spacing, value);
    }

    /// <summary>500, 700, 800 or 900.</summary>
    public int Weight
    {
        get => weight;
        set => Set(ref weight, value);
    }

    public Align Align
    {
        get => align;
        set => Set(ref align, value);
    }

    /// <summary>The colour around the glyphs; none while its alpha is 0.</summary>
    public Color Outline { get; set; }

    /// <summary>Reads <c>[rrggbb]</c> and <c>[-]</c> as changes of colour. Off for texts that players wrote.</summary>
    public bool Markup
    {
        get => markup;
        set => Set(ref markup, value);
    }

    /// <summary>Ends lines where a Japanese phrase ends, as running text wants it; else between any two letters.</summary>
    public bool Phrases
    {
        get => phrases;
        set => Set(ref phrases, value);
    }

    /// <summary>How high the text stands, from the top of its first line to the foot of its last.</summary>
    public float TextHeight
    {
        get
        {
            var layout = new TextLayout();
            layout.Arrange(this, text, markup, caret: -1);
            return layout.Height - (spacing * layout.Size / Math.Max(fontSize, 1));
        }
    }

    /// <summary>A text that a player wrote, for a place within markup: a bracket that is not followed at once by a colour is none.</summary>
    public static string Plain(string text) => text.Replace("[", "[\r");

    /// <summary>The field whose text this is, or null.</summary>
    internal TextInput? Field { get; set; }

    /// <summary>The text as it was drawn last.</summary>
    internal TextPicture Drawn => drawn ??= new TextPicture();

    /// <summary>The drawn text is out of date.</summary>
    internal bool TextChanged { get; set; } = true;

    /// <summary>It was drawn at one place after another. What has just appeared, or changed its place once, does not move.</summary>
    internal bool Moves { get; private set; }

    /// <summary>Whether it was drawn at the same place, turned and scaled alike, for some frames.</summary>
    internal bool RestsAt(Vector2 place, Vector2 up)
    {
        bool stays = (place, up) == lastPlace;
        bool rested = restingFor == Rest;
        restingFor = stays ? Math.Min(restingFor + 1, Rest) : 0;
        Moves = stays ? Moves && restingFor < Rest : !rested;
        lastPlace = (place, up);
        return restingFor == Rest;
    }

    /// <summary>Whatever it did when it was seen last, it appears at rest.</summary>
    protected override void OnEnable() => restingFor = Rest;

    private protected override void OnSizeChanged() => TextChanged = true;

    void Set<T>(ref T field, T value)
    {
        if (!EqualityComparer<T>.Default.Equals(field, value))
        {
            field = value;
            TextChanged = true;
        }
    }
}
