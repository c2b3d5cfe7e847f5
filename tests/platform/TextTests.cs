namespace Velmira.Tests;

public sealed class TextTests : IDisposable
{
    readonly TestHost host = new();
    readonly TextLayout layout = new();

    public void Dispose() => host.Dispose();

    [Theory]
    [InlineData("あいうえお", 260, "あいうえお")]
    [InlineData("あいうえお", 80, "あいう|えお")]
    [InlineData("あいう、えお", 80, "あい|う、え|お")] // no line begins with a comma
    [InlineData("あい「うえ」", 80, "あい|「う|え」")] // no line ends with an opening bracket
    [InlineData("Idol stage", 130, "Idol |stage")]
    [InlineData("あ15こふ", 80, "あ|15こ|ふ")] // a number stays with its counter
    [InlineData("あ\nい", 80, "あ|い")]
    [InlineData("[E0237F]あ[-]い[う]", 260, "あい[う]")]
    [InlineData("あいう", 0, "あいう")]
    public void Text_wraps_only_where_a_line_may_end(string text, int width, string lines)
    {
        const int DefaultFontSize = 26;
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
        Assert.Throws<InvalidDataException>(() => new FontFile(font[..^100]));
    }

    [Fact]
    public void Text_too_long_for_its_box_is_shrunk_to_fit()
    {
        layout.Arrange(CreateLabel(width: 200, height: 40), "なかよし三人組のステージ", markup: true, caret: -1);
        Assert.InRange(layout.Size, 12, 25);
        Assert.All(layout.Glyphs, placedGlyph => Assert.InRange(placedGlyph.X, -100, 100 - layout.Size * placedGlyph.Glyph.Advance + 1));
    }

    [Fact]
    public void A_label_is_still_when_it_appears_and_after_it_has_moved()
    {
        var label = CreateLabel();
        Assert.Equal("still still still still still moves moves moves still", DrawAt(0, 0, 0, 0, 1, 2, 2, 2, 2));
        DrawAt(3, 4);
        label.Self.SetActive(false);
        label.Self.SetActive(true);
        Assert.Equal("still still", DrawAt(0, 0));

        // Moves the label to one position per frame. Returns "moves" or "still" for each frame.
        string DrawAt(params int[] positions) => string.Join(' ', positions.Select(x =>
        {
            label.TrackMovement(new(x, 0), new(0, 1));
            return label.IsMoving ? "moves" : "still";
        }));
    }

    [Fact]
    public void Characters_have_the_color_of_their_tag()
    {
        Color red = new(1, 0, 0), white = new(1, 1, 1);
        layout.Arrange(CreateLabel(), "あ[FF0000]い[white]う[-]え[-]お", markup: true, caret: -1);
        Assert.Equal([default, red, white, red, default], layout.Glyphs.Select(static placedGlyph => placedGlyph.Tint));
        layout.Arrange(CreateLabel(), "[FF0000]い", markup: false, caret: -1);
        Assert.Equal(9, layout.Glyphs.Count);
    }

    [Fact]
    public void Character_indices_are_correct_after_rare_kanji_and_missing_characters()
    {
        layout.Arrange(CreateLabel(), "𠮷\uE000田", markup: false, caret: -1);
        Assert.Equal([0, 3], layout.Glyphs.Select(static placedGlyph => placedGlyph.Index));
    }

    /// <summary>Wraps text and returns its lines, separated by vertical bars.</summary>
    string WrapText(Label label, string text)
    {
        layout.Arrange(label, text, markup: true, caret: -1);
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
