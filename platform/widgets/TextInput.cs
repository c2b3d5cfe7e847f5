using System.Text;

namespace Platform;

/// <summary>A text field. The text is stored in its label.</summary>
public sealed class TextInput : Component
{
    /// <summary>Raised when the player changes the text.</summary>
    public Event Change = new();

    /// <summary>Raised when the player presses Enter, or leaves the field after changing the text.</summary>
    public Event Submit = new();

    Label label;
    string initialText = "";
    int caret;
    bool wasEdited;

    /// <summary>The focused field, or null.</summary>
    public static TextInput Current { get; private set; }

    /// <summary>The label that shows the text. Defaults to the first label on this object or its children.</summary>
    public Label Label
    {
        get => label;
        set
        {
            if (label != null)
                label.Field = null;
            label = value;
            if (label != null)
            {
                label.Field = this;
                label.Text = initialText.Length > 0 ? initialText : label.Text;
                initialText = "";
            }
        }
    }

    public string Text
    {
        get => label == null ? initialText : label.Text;
        set
        {
            // Some screens correct the text after each key press. Don't move the caret if the text stays the same.
            if (value == Text)
                return;
            if (label == null)
                initialText = value ?? "";
            else
                label.Text = value;
            caret = Text.Length;
        }
    }

    /// <summary>
    /// The text, including what the player is still composing. Use this when a button submits the text, because players
    /// expect it to include everything they see.
    /// </summary>
    public string FullText => InsertComposition(Text);

    /// <summary>Text to show while the field is empty and not focused.</summary>
    public string Placeholder { get; set; } = "";

    /// <summary>Maximum number of characters, or 0 for no limit.</summary>
    public int Limit { get; set; }

    public bool Password { get; set; }

    /// <summary>Whether only the digits 0 to 9 can be typed.</summary>
    public bool Digits { get; set; }

    /// <summary>
    /// The text to draw: the placeholder or the typed text, with dots for a password. Includes the text being composed.
    /// </summary>
    internal string DisplayText
    {
        get
        {
            if (ShowsPlaceholder)
                return Placeholder;
            return InsertComposition(Password ? new string('●', Text.Length) : Text);
        }
    }

    internal bool ShowsPlaceholder => Current != this && Text.Length == 0;

    internal int DisplayCaret => Caret + Input.EditedPart.To;

    internal int Caret => Math.Min(caret, Text.Length);

    internal void Focus()
    {
        if (Current == this || !IsLive)
            return;

        Unfocus();
        Current = this;
        caret = Text.Length;
        wasEdited = false;

        // A focused field shows its caret and hides its placeholder, so update the layout.
        if (label != null)
            label.NeedsLayout = true;
    }

    /// <summary>Removes focus from the current field, if any.</summary>
    internal static void Unfocus()
    {
        var field = Current;
        // Commit the text being composed. Players expect this when they tap a button.
        string word = Input.CommitComposition();
        if (field != null)
            field.Insert(word);

        Current = null!;
        if (field != null && field.wasEdited)
            field.Submit.Run(field.Self);
    }

    internal static void Reset() => Current = null!;

    /// <summary>Passes everything typed in this frame to the focused field.</summary>
    internal static void ApplyTyping()
    {
        foreach (var edit in Input.Edits)
        {
            if (Current != null)
                Current.Apply(edit);
        }
    }

    protected override void OnCreate()
    {
        if (label == null)
            Label = FindLabel();
    }

    protected override void OnDisable()
    {
        if (Current == this)
            Current = null!;
    }

    string InsertComposition(string text) => Current == this ? text.Insert(Caret, Input.Composition) : text;

    Label FindLabel() => Self.GetInChildren<Label>(includeHidden: true);

    void Apply(TextEdit edit)
    {
        int index = Caret;
        string text = Text;
        switch (edit.Key)
        {
            case Key.None:
                Insert(edit.Text);
                break;
            case Key.Enter or Key.KeypadEnter:
                wasEdited = true;
                Unfocus();
                break;

            case Key.Backspace when index > 0:
                int previousIndex = index - GetCharLength(text, index, back: true);
                SetText(text.Remove(previousIndex, index - previousIndex), previousIndex);
                break;
            case Key.Delete when index < text.Length:
                SetText(text.Remove(index, GetCharLength(text, index, back: false)), index);
                break;

            case Key.Left when index > 0:
                caret = index - GetCharLength(text, index, back: true);
                break;
            case Key.Right when index < text.Length:
                caret = index + GetCharLength(text, index, back: false);
                break;
            case Key.Home:
                caret = 0;
                break;
            case Key.End:
                caret = text.Length;
                break;

            case Key.V when Input.IsHeld(Key.LeftControl) || Input.IsHeld(Key.RightControl):
                Insert(Device.Clipboard);
                break;
            default:
                break;
        }
    }

    void Insert(string typed)
    {
        var accepted = new StringBuilder();
        int remainingLength = Limit > 0 ? Limit - Text.EnumerateRunes().Count() : int.MaxValue;
        foreach (var rune in (typed ?? "").EnumerateRunes())
        {
            var character = Digits ? ToHalfWidthDigit(rune) : rune;
            bool isAllowed = !Digits || character.Value is >= '0' and <= '9';

            if (remainingLength > 0 && isAllowed && CanDisplay(character))
            {
                accepted.Append(character);
                remainingLength--;
            }
        }

        if (accepted.Length > 0)
            SetText(Text.Insert(Caret, accepted.ToString()), Caret + accepted.Length);
    }

    /// <summary>
    /// Converts full-width digits, which Japanese input methods produce. Returns other characters as they are.
    /// </summary>
    static Rune ToHalfWidthDigit(Rune character) =>
        character.Value is >= '０' and <= '９' ? new Rune(character.Value - '０' + '0') : character;

    /// <summary>
    /// Returns whether the label can display a character. Characters that aren't in any font would be invisible.
    /// </summary>
    bool CanDisplay(Rune character) =>
        !Rune.IsControl(character) && (Password || Fonts.Find(character.Value, Label.Weight) != null);

    void SetText(string text, int newCaret)
    {
        Text = text;
        caret = newCaret;
        wasEdited = true;
        Change.Run(Self);
    }

    /// <summary>
    /// Returns the length of the character before or after an index. Rare kanji consist of two <c>char</c> values.
    /// </summary>
    static int GetCharLength(string text, int index, bool back)
    {
        int first = back ? index - 2 : index;
        bool hasTwoChars = first >= 0 && first + 1 < text.Length;
        return hasTwoChars && char.IsSurrogatePair(text[first], text[first + 1]) ? 2 : 1;
    }
}
