using System.Text;

namespace Platform;

/// <summary>A field to type in. Its text is that of its label.</summary>
public sealed class TextInput : Component
{
    /// <summary>The player changed the text.</summary>
    public Event Change = new();

    /// <summary>The player pressed Enter, or left the field after a change.</summary>
    public Event Submit = new();

    Label label;
    string early = "";
    int caret;
    bool edited;

    /// <summary>The field that the player types in, or null.</summary>
    public static TextInput Current { get; private set; }

    /// <summary>Without one of its own, the first on the object or below it.</summary>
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
                label.Text = early.Length > 0 ? early : label.Text;
                early = "";
            }
        }
    }

    public string Text
    {
        get => label == null ? early : label.Text;
        set
        {
            // Screens tidy up each letter that is typed: where that changes nothing, the caret stays in the middle of the word.
            if (value == Text)
                return;
            if (label == null)
                early = value ?? "";
            else
                label.Text = value;
            caret = Text.Length;
        }
    }

    /// <summary>The text with what the input method has not finished yet: who taps a button now means all of it.</summary>
    public string Draft => AddUnfinished(Text);

    /// <summary>Shown while there is no text.</summary>
    public string Placeholder { get; set; } = "";

    /// <summary>The most characters that can be typed; 0 for no limit.</summary>
    public int Limit { get; set; }

    public bool Password { get; set; }

    /// <summary>Takes nothing but the digits 0 to 9.</summary>
    public bool Digits { get; set; }

    /// <summary>What is drawn: dots for a password, with what the input method has not finished yet.</summary>
    internal string Shown
    {
        get
        {
            if (ShowsPlaceholder)
                return Placeholder;
            return AddUnfinished(Password ? new string('●', Text.Length) : Text);
        }
    }

    internal bool ShowsPlaceholder => Current != this && Text.Length == 0;

    internal int ShownCaret => Caret + Input.ComposedPart.To;

    internal int Caret => Math.Min(caret, Text.Length);

    /// <summary>The player begins to type here.</summary>
    internal void Enter()
    {
        if (Current == this || !Live)
            return;
        Leave();
        Current = this;
        caret = Text.Length;
        edited = false;
    }

    /// <summary>The player is done with the field, if there is one.</summary>
    internal static void Leave()
    {
        var field = Current;
        // Who taps a button in the middle of a word means it to count.
        string word = Input.FinishWord();
        if (field != null)
            field.Insert(word);
        Current = null!;
        if (field != null && field.edited)
            field.Submit.Run(field.Self);
    }

    internal static void Reset() => Current = null!;

    /// <summary>Gives what was typed in this frame to the field that the player is in.</summary>
    internal static void RunEdits()
    {
        foreach (var edit in Input.Typed)
        {
            if (Current != null)
                Current.Apply(edit);
        }
    }

    protected override void OnCreate()
    {
        if (label == null)
            Label = GetLabelBelow();
    }

    protected override void OnDisable()
    {
        if (Current == this)
            Current = null!;
    }

    string AddUnfinished(string text) => Current == this ? text.Insert(Caret, Input.Composing) : text;

    Label GetLabelBelow() => Self.GetInChildren<Label>(hidden: true);

    void Apply(TextEdit edit)
    {
        int at = Caret;
        string text = Text;
        switch (edit.Key)
        {
            case Key.None:
                Insert(edit.Text);
                break;
            case Key.Enter or Key.KeypadEnter:
                edited = true;
                Leave();
                break;
            case Key.Backspace when at > 0:
                int before = at - Step(text, at, back: true);
                Write(text.Remove(before, at - before), before);
                break;
            case Key.Delete when at < text.Length:
                Write(text.Remove(at, Step(text, at, back: false)), at);
                break;
            case Key.Left when at > 0:
                caret = at - Step(text, at, back: true);
                break;
            case Key.Right when at < text.Length:
                caret = at + Step(text, at, back: false);
                break;
            case Key.Home:
                caret = 0;
                break;
            case Key.End:
                caret = text.Length;
                break;
            case Key.V when Input.Held(Key.LeftControl) || Input.Held(Key.RightControl):
                Insert(Device.Clipboard);
                break;
            default:
                break;
        }
    }

    void Insert(string typed)
    {
        var taken = new StringBuilder();
        int room = Limit > 0 ? Limit - Text.EnumerateRunes().Count() : int.MaxValue;
        foreach (var rune in (typed ?? "").EnumerateRunes())
        {
            // Input methods give full-width digits.
            var one = Digits && rune.Value is >= '０' and <= '９' ? new Rune(rune.Value - '０' + '0') : rune;
            if (room > 0 && CanShow(one) && (!Digits || one.Value is >= '0' and <= '9'))
            {
                taken.Append(one);
                room--;
            }
        }
        if (taken.Length > 0)
            Write(Text.Insert(Caret, taken.ToString()), Caret + taken.Length);
    }

    /// <summary>What no font has would count as typed, yet nobody would see it.</summary>
    bool CanShow(Rune one) => !Rune.IsControl(one) && (Password || Fonts.Find(one.Value, Label.Weight) != null);

    void Write(string text, int newCaret)
    {
        Text = text;
        caret = newCaret;
        edited = true;
        Change.Run(Self);
    }

    static int Step(string text, int at, bool back)
    {
        int first = back ? at - 2 : at;
        return first >= 0 && first + 1 < text.Length && char.IsSurrogatePair(text[first], text[first + 1]) ? 2 : 1;
    }
}
