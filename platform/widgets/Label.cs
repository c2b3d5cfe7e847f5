namespace Platform;

/// <summary>A text. It breaks at the width of its box and is drawn smaller when it would leave the box.</summary>
public sealed class Label : Widget
{
    private string text = "";
    private int fontSize = 26;
    private int spacing;
    private int weight = 800;
    private Align align;
    private bool markup = true;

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

    /// <summary>The distance of two lines; 0 is that of the font.</summary>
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

    /// <summary>The field whose text this is, or null.</summary>
    internal TextInput? Field { get; set; }

    private void Set<T>(ref T field, T value)
    {
        field = value;
    }
}
