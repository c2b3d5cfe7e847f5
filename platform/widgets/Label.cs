using System.Numerics;

namespace Platform;

/// <summary>Displays text. Wraps it to the width of the box and shrinks it if it still doesn't fit.</summary>
public sealed class Label : Widget
{
    /// <summary>Number of frames without movement after which a label is considered at rest.</summary>
    const int FramesUntilAtRest = 3;

    string text = "";
    int fontSize = 26;
    int spacing;
    int weight = 800;
    Align alignment;
    bool usesMarkup = true;
    bool keepsPhrasesTogether;
    TextQuads? quads;
    (Vector2 Position, Vector2 Up) lastPosition;
    int unchangedFrames;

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

    /// <summary>Extra distance between lines, in units.</summary>
    public int Spacing
    {
        get => spacing;
        set => Set(ref spacing, value);
    }

    /// <summary>Font weight: 500, 700, 800 or 900.</summary>
    public int Weight
    {
        get => weight;
        set => Set(ref weight, value);
    }

    public Align Align
    {
        get => alignment;
        set => Set(ref alignment, value);
    }

    /// <summary>Color of the outline. There is no outline if alpha is 0.</summary>
    public Color Outline { get; set; }

    /// <summary>
    /// Whether tags can change the color: <c>[rrggbb]</c> or <c>[name]</c> starts a color, <c>[-]</c> ends it. Turn
    /// this off for text written by players.
    /// </summary>
    public bool Markup
    {
        get => usesMarkup;
        set => Set(ref usesMarkup, value);
    }

    /// <summary>
    /// Whether lines break after Japanese phrases if possible. Otherwise, they break between any two characters. Turn
    /// this on for longer text.
    /// </summary>
    public bool Phrases
    {
        get => keepsPhrasesTogether;
        set => Set(ref keepsPhrasesTogether, value);
    }

    /// <summary>Height of the text from the top of the first line to the bottom of the last, in units.</summary>
    public float TextHeight
    {
        get
        {
            var layout = new TextLayout();
            layout.Arrange(this, text, usesMarkup, TextLayout.NoCaret);
            return layout.Height - (spacing * layout.Size / Math.Max(fontSize, 1));
        }
    }

    /// <summary>
    /// Escapes a player's text for use in a label with color tags. Adds an invisible <c>\r</c> after each opening
    /// bracket, so that it doesn't start a tag.
    /// </summary>
    public static string Escape(string text) => text.Replace("[", "[\r");

    /// <summary>The text field that this label belongs to, or null.</summary>
    internal TextInput? Field { get; set; }

    internal TextQuads Quads => quads ??= new TextQuads();

    /// <summary>Whether the text must be laid out again before it is drawn.</summary>
    internal bool NeedsLayout { get; set; } = true;

    /// <summary>Whether the label is moving. Appearing or jumping to a new position once doesn't count.</summary>
    internal bool IsMoving { get; private set; }

    /// <summary>Whether the label hasn't moved for a few frames.</summary>
    internal bool IsAtRest => unchangedFrames == FramesUntilAtRest;

    /// <summary>Updates <see cref="IsMoving"/> and <see cref="IsAtRest"/>. Call this once per drawn frame.</summary>
    internal void TrackMovement(Vector2 position, Vector2 up)
    {
        if ((position, up) == lastPosition)
        {
            unchangedFrames = Math.Min(unchangedFrames + 1, FramesUntilAtRest);
            if (IsAtRest)
                IsMoving = false;
        }
        else
        {
            // The first change after a rest may be a single jump, so it doesn't count as movement yet.
            bool mayBeSingleJump = IsAtRest;
            IsMoving = !mayBeSingleJump;
            unchangedFrames = 0;
            lastPosition = (position, up);
        }
    }

    /// <summary>A label that is shown again counts as at rest, even if it was moving when it was hidden.</summary>
    protected override void OnEnable() => unchangedFrames = FramesUntilAtRest;

    private protected override void OnSizeChanged() => NeedsLayout = true;

    void Set<T>(ref T field, T value)
    {
        if (!EqualityComparer<T>.Default.Equals(field, value))
        {
            field = value;
            NeedsLayout = true;
        }
    }
}
