using System.Numerics;

namespace Velmira.Tests;

/// <summary>Types into a text field, also with an input method (IME), which composes Japanese text before committing it.</summary>
public sealed class TextFieldTests : IDisposable
{
    readonly TestHost host = new();
    readonly TextInput field;

    /// <summary>The events of the field: "change" and "submit".</summary>
    readonly List<string> events = [];

    public TextFieldTests()
    {
        new SceneObject("camera").Add<UiCamera>();
        var fieldObject = new SceneObject("field");
        fieldObject.Add<Collider>().Size = new Vector2(100, 100);
        fieldObject.Add<Label>();
        field = fieldObject.Add<TextInput>();
        field.Change.Add(() =>
        {
            events.Add("change");
            // The game's screens correct the text after each change. The caret must stay where it is.
            field.Text = field.Text.Replace("\n", "");
        });
        field.Submit.Add(() => events.Add("submit"));
        host.RunFrames();
    }

    public void Dispose() => host.Dispose();

    [Fact]
    public void A_field_accepts_one_line_up_to_its_limit()
    {
        field.Limit = 4;
        field.Text = "ゆ";

        host.Type("field", "め\nみる😀よ");

        Assert.Equal("ゆめみる", field.Text);
        Assert.Equal("ゆめみる", field.Label.Text);
    }

    [Fact]
    public void Backspace_deletes_the_character_before_the_caret()
    {
        host.Type("field", "ゆめみる");
        events.Clear();

        Press(Key.Left, Key.Backspace, Key.Backspace);

        Assert.Equal("ゆる", field.Text);
        Assert.Equal(["change", "change"], events);
    }

    [Fact]
    public void Leaving_a_field_submits_its_text_only_if_it_has_changed()
    {
        host.Type("field", "ゆ");
        Assert.Same(field, TextInput.Current);
        TapOutside();
        Assert.Null(TextInput.Current);
        Assert.Equal(["change", "submit"], events);

        events.Clear();
        host.Tap("field");
        TapOutside();
        Assert.Empty(events);
    }

    [Fact]
    public void Enter_submits_the_text_even_if_it_has_not_changed()
    {
        host.Tap("field");
        Press(Key.Enter);
        Assert.Equal(["submit"], events);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Unfinished_IME_input_is_accepted_when_the_player_leaves_the_field_or_the_window(bool leavesWindow)
    {
        host.Type("field", "ゆ");
        Compose("めみ");

        LeaveFieldOrWindow(leavesWindow);

        Assert.Equal("ゆめみ", field.Text);
    }

    /// <summary>
    /// Some input methods send the text that was accepted early a second time, in parts, when a field gets focus again.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Accepted_IME_input_is_ignored_when_it_is_sent_again(bool leavesWindow)
    {
        host.Type("field", "ゆ");
        Compose("めみ");
        LeaveFieldOrWindow(leavesWindow);
        // Without focus, a key press isn't typing, so repeated text stays ignored. Leaving the window keeps the focus.
        if (!leavesWindow)
            Press(Key.Enter);

        host.Tap("field");
        Compose("");
        Commit("め");
        Commit("み");
        host.RunFrames();
        Assert.Equal("ゆめみ", field.DisplayText);

        // Now the player really types the same character again.
        Compose("め");
        Commit("め");
        host.RunFrames();
        Assert.Equal("ゆめみめ", field.Text);
    }

    [Theory]
    [InlineData(Key.Enter, "め", "め", "ゆめ")]
    [InlineData(Key.Enter, "", "め", "ゆめ")] // old input methods end the composition before they send the key
    [InlineData(Key.Backspace, "め", "", "ゆ")] // deletes only the composed character
    public void A_key_that_ends_IME_input_has_no_other_effect(Key key, string composedText, string committedText, string fieldText)
    {
        host.Type("field", "ゆ");
        Compose(composedText);
        host.RunFrames();

        Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: key));
        Compose("");
        Commit(committedText);
        host.RunFrames();

        Assert.Equal(fieldText, field.Text);
        // Otherwise, Enter would have submitted the text and left the field.
        Assert.Same(field, TextInput.Current);
    }

    /// <summary>
    /// The player composes two characters after the first one in the field. The input method reports which part of them
    /// is being edited. That part is underlined, and the caret is at its end.
    /// </summary>
    [Theory]
    [InlineData(-1, 0, 3, 0)] // a start of -1 is the end of the composed text
    [InlineData(1, -1, 2, 0)] // a length of -1 counts as 0
    [InlineData(0, 1, 2, 1)]
    [InlineData(1, 9, 3, 1)] // longer than the composed text
    public void The_caret_follows_the_edited_part_of_IME_input(int start, int length, int caret, int underlinedLength)
    {
        host.Type("field", "ゆ");

        Input.Enqueue(new InputEvent(InputKind.Compose, Text: "めみ", Start: start, Length: length));
        host.RunFrames();
        Assert.Equal(caret, field.DisplayCaret);
        Assert.Equal(underlinedLength, Input.EditedPart.To - Input.EditedPart.From);

        Commit("めみ");
        host.RunFrames();
        Assert.Equal("ゆめみ".Length, field.DisplayCaret);
    }

    [Fact]
    public void Characters_missing_from_all_fonts_cannot_be_typed()
    {
        host.Type("field", "👩‍🚀渡邉ゆめ 😀!");
        Assert.Equal("渡邉ゆめ !", field.Text);
    }

    [Fact]
    public void A_digits_field_accepts_only_digits_but_also_full_width_and_pasted_ones()
    {
        field.Digits = true;

        host.Type("field", "1２a");
        Assert.Equal("12", field.Text);

        Device.Clipboard = "tel 34";
        Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: Key.LeftControl));
        Press(Key.V);
        Assert.Equal("1234", field.Text);
    }

    /// <summary>Sends the text that the player is composing with an input method. An empty text ends the composition.</summary>
    static void Compose(string text) => Input.Enqueue(new InputEvent(InputKind.Compose, Text: text));

    /// <summary>Sends text that the player has typed or finished composing.</summary>
    static void Commit(string text) => Input.Enqueue(new InputEvent(InputKind.Text, Text: text));

    void LeaveFieldOrWindow(bool leavesWindow)
    {
        if (leavesWindow)
        {
            // The window sends this event when the player switches to another one. The field keeps focus.
            Input.Enqueue(new InputEvent(InputKind.Commit));
            host.RunFrames();
        }
        else
        {
            TapOutside();
        }
    }

    void TapOutside() => host.TapAt(new Vector2(5, 5));

    void Press(params Key[] keys)
    {
        foreach (var key in keys)
        {
            Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: key));
            Input.Enqueue(new InputEvent(InputKind.KeyUp, Key: key));
        }

        // Each key is released one frame after it was pressed.
        host.RunFrames(keys.Length + 1);
    }
}
