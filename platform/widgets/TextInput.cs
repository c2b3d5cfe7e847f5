namespace Platform;

/// <summary>A field to type in. Its text is that of its label.</summary>
public sealed class TextInput : Component
{
    /// <summary>The player changed the text.</summary>
    public Event Change = new();

    /// <summary>The player pressed Enter, or left the field after a change.</summary>
    public Event Submit = new();

    /// <summary>The field that the player types in, or null.</summary>
    public static TextInput Current { get; internal set; }

    public Label Label { get; set; }

    public string Text { get; set; } = "";

    /// <summary>Shown while there is no text.</summary>
    public string Placeholder { get; set; } = "";

    /// <summary>The most characters that can be typed; 0 for no limit.</summary>
    public int Limit { get; set; }

    public bool Password { get; set; }

    public bool Digits { get; set; }
}
