namespace Velmira.Tests;

public sealed class TextTests : IDisposable
{
    const int DefaultFontSize = 26;

    readonly TestHost host = new();
    readonly TextLayout layout = new();

    public void Dispose() => host.Dispose();

    /// <summary>Japanese characters are 26 units wide. In the expected text, bars separate the lines.</summary>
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

        byte[] truncatedFont = font[..^100];
        Assert.Throws<InvalidDataException>(() => new FontFile(truncatedFont));
    }

    [Fact]
    public void Text_too_long_for_its_box_is_shrunk_to_fit()
    {
        const int Width = 200, HeightOfOneLine = 40;
        layout.Arrange(CreateLabel(Width, HeightOfOneLine), "なかよし三人組のステージ", markup: true, TextLayout.NoCaret);

        Assert.InRange(layout.Size, DefaultFontSize / 2, DefaultFontSize - 1);
        // X positions are relative to the center of the box. Allow for a rounding error at the right edge.
        Assert.All(layout.Glyphs, placedGlyph =>
        {
            float left = placedGlyph.X;
            float right = left + layout.Size * placedGlyph.Glyph.Advance;
            Assert.True(left >= -Width / 2 && right <= Width / 2 + 1, $"A character extends from {left} to {right}.");
        });
    }

    [Fact]
    public void A_label_counts_as_moving_when_its_position_changes_twice()
    {
        var label = CreateLabel();
        DrawAt(label, x: 0);
        Assert.False(label.IsMoving, "Appearing doesn't count as movement.");
        DrawAt(label, x: 0, frames: 3);

        DrawAt(label, x: 1);
        Assert.False(label.IsMoving, "A single jump doesn't count as movement.");
        DrawAt(label, x: 2);
        Assert.True(label.IsMoving);
    }

    [Fact]
    public void A_label_stops_moving_after_three_frames_in_the_same_position()
    {
        var label = CreateMovingLabel(x: 2);

        DrawAt(label, x: 2, frames: 2);
        Assert.True(label.IsMoving);
        DrawAt(label, x: 2);
        Assert.False(label.IsMoving);
    }

    [Fact]
    public void A_label_hidden_while_moving_has_stopped_when_it_is_shown_again()
    {
        var label = CreateMovingLabel(x: 2);

        label.Self.SetActive(false);
        label.Self.SetActive(true);

        DrawAt(label, x: 0);
        Assert.False(label.IsMoving);
        DrawAt(label, x: 0);
        Assert.False(label.IsMoving);
    }

    [Fact]
    public void Characters_have_the_color_of_the_innermost_tag()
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
        const string RareKanji = "𠮷", MissingFromAllFonts = "\uE000";
        Assert.Equal(2, RareKanji.Length);

        layout.Arrange(CreateLabel(), RareKanji + MissingFromAllFonts + "田", markup: false, TextLayout.NoCaret);

        // Only the first and the last character are drawn. The last one follows after three chars.
        Assert.Equal([0, 3], layout.Glyphs.Select(static placedGlyph => placedGlyph.Index));
    }

    /// <summary>Creates a label that has just moved to this position.</summary>
    static Label CreateMovingLabel(int x)
    {
        var label = CreateLabel();
        DrawAt(label, x - 2);
        DrawAt(label, x - 1);
        DrawAt(label, x);
        Assert.True(label.IsMoving);
        return label;
    }

    /// <summary>Simulates frames in which the label is drawn at this position.</summary>
    static void DrawAt(Label label, int x, int frames = 1)
    {
        for (int i = 0; i < frames; i++)
            label.TrackMovement(new(x, 0), up: new(0, 1));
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
