namespace Velmira.Tests;

public sealed class TextTests : IDisposable
{
    const int DefaultFontSize = 26;

    readonly TestHost host = new();
    readonly TextLayout layout = new();

    public void Dispose() => host.Dispose();

    /// <summary>A character is 26 units wide. In the expected text, the bars separate the lines.</summary>
    [Theory]
    [InlineData("あいうえお", 260, "あいうえお")]
    [InlineData("あいうえお", 80, "あいう|えお")]
    [InlineData("あいう、えお", 80, "あい|う、え|お")] // no line begins with a comma
    [InlineData("あい「うえ」", 80, "あい|「う|え」")] // no line ends with an opening bracket
    [InlineData("Idol stage", 130, "Idol |stage")]
    [InlineData("あ15こふ", 80, "あ|15こ|ふ")] // a number stays with its counter
    [InlineData("あ\nい", 80, "あ|い")]
    [InlineData("[E0237F]あ[-]い[う]", 260, "あい[う]")] // only color tags are removed
    [InlineData("あいう", 0, "あいう")] // 0 means no limit
    public void Text_wraps_only_where_a_line_may_end(string text, int width, string lines)
    {
        Assert.Equal(lines, WrapText(CreateLabel(width), text));
        // The text must not be shrunk instead.
        Assert.Equal(DefaultFontSize, layout.Size);
    }

    [Theory]
    [InlineData("おなじ顔のピースをつなぐ", "おなじ顔の|ピースを|つなぐ")]
    [InlineData("ライブでうたう子のピース", "ライブで|うたう子の|ピース")]
    [InlineData("データの引き継ぎ方", "データの|引き継ぎ方")] // 引き継ぎ is one word
    [InlineData("きょう、このピースを", "きょう、|このピースを")]
    [InlineData("あいうえおかきくけこ", "あいうえおか|きくけこ")] // one long phrase
    [InlineData("あい\u200Bうえおかきくけこ", "あいうえおか|きくけこ")] // a break after the first phrase would leave too short a line
    [InlineData("あいうえ\u200Bおかきくけこ", "あいうえ|おかきくけこ")]
    public void Body_text_wraps_at_the_end_of_a_phrase(string text, string lines)
    {
        var label = CreateLabel(width: 160);
        label.Phrases = true;
        Assert.Equal(lines, WrapText(label, text));
    }

    [Fact]
    public void A_truncated_font_is_rejected()
    {
        byte[] font = ContentFolder.Read(ContentFolder.GetFiles("Fonts").Values.First());

        Assert.True(new FontFile(font).Weight > 0);
        Assert.Throws<InvalidDataException>(() => new FontFile(font[..^100]));
    }

    [Fact]
    public void Text_too_long_for_its_box_is_shrunk_to_fit()
    {
        const int Width = 200, OneLine = 40;
        layout.Arrange(CreateLabel(Width, OneLine), "なかよし三人組のステージ", markup: true, TextLayout.NoCaret);

        Assert.InRange(layout.Size, DefaultFontSize / 2, DefaultFontSize - 1);
        // The box extends from the center to both sides.
        Assert.All(layout.Glyphs, placedGlyph =>
        {
            float right = placedGlyph.X + layout.Size * placedGlyph.Glyph.Advance;
            Assert.InRange(placedGlyph.X, -Width / 2, Width / 2);
            Assert.InRange(right, -Width / 2, Width / 2 + 1);
        });
    }

    [Fact]
    public void A_label_is_moving_if_its_position_changes_in_consecutive_frames()
    {
        var label = CreateLabel();
        for (int frame = 0; frame < 4; frame++)
            Assert.False(IsMovingAt(label, 0), "Appearing doesn't count as movement.");

        Assert.False(IsMovingAt(label, 1), "A single jump doesn't count as movement.");
        Assert.True(IsMovingAt(label, 2));

        // The movement ends in the third frame without a change.
        Assert.True(IsMovingAt(label, 2));
        Assert.True(IsMovingAt(label, 2));
        Assert.False(IsMovingAt(label, 2));
    }

    [Fact]
    public void A_label_that_was_hidden_while_moving_is_still_when_it_is_shown_again()
    {
        var label = CreateLabel();
        IsMovingAt(label, 1);
        Assert.True(IsMovingAt(label, 2));

        label.Self.SetActive(false);
        label.Self.SetActive(true);

        Assert.False(IsMovingAt(label, 0));
        Assert.False(IsMovingAt(label, 0));
    }

    [Fact]
    public void Characters_have_the_color_of_their_tag()
    {
        Color red = new(1, 0, 0), white = new(1, 1, 1), untagged = default;

        layout.Arrange(CreateLabel(), "あ[FF0000]い[white]う[-]え[-]お", markup: true, TextLayout.NoCaret);

        Assert.Equal([untagged, red, white, red, untagged], layout.Glyphs.Select(static placedGlyph => placedGlyph.Tint));
    }

    [Fact]
    public void Without_markup_color_tags_are_shown()
    {
        const string Text = "[FF0000]い";
        layout.Arrange(CreateLabel(), Text, markup: false, TextLayout.NoCaret);
        Assert.Equal(Text.Length, layout.Glyphs.Count);
    }

    [Fact]
    public void Character_indices_are_correct_after_rare_kanji_and_missing_characters()
    {
        // The rare kanji consists of two chars.
        const string RareKanji = "𠮷", MissingFromAllFonts = "\uE000";

        layout.Arrange(CreateLabel(), RareKanji + MissingFromAllFonts + "田", markup: false, TextLayout.NoCaret);

        Assert.Equal([0, RareKanji.Length + MissingFromAllFonts.Length], layout.Glyphs.Select(static placedGlyph => placedGlyph.Index));
    }

    /// <summary>Tracks the label's position in the next frame. Returns whether the label is moving.</summary>
    static bool IsMovingAt(Label label, int x)
    {
        label.TrackMovement(new(x, 0), up: new(0, 1));
        return label.IsMoving;
    }

    /// <summary>Wraps text and returns its lines, separated by vertical bars.</summary>
    string WrapText(Label label, string text)
    {
        layout.Arrange(label, text, markup: true, TextLayout.NoCaret);
        var lines = layout.Glyphs.GroupBy(static placedGlyph => placedGlyph.Y, static placedGlyph => char.ConvertFromUtf32(placedGlyph.Glyph.Codepoint));
        return string.Join('|', lines.Select(static line => string.Concat(line)));
    }

    /// <summary>Creates a label. A width or height of 0 means no limit.</summary>
    static Label CreateLabel(int width = 0, int height = 0)
    {
        var label = new SceneObject("label").Add<Label>();
        label.Width = width;
        label.Height = height;
        return label;
    }
}
