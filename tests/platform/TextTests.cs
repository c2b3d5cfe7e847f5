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
    public void Text_wraps_where_readers_expect_it(string text, int width, string lines)
    {
        Assert.Equal(lines, Lines(MakeLabel(width, 0), text));
        Assert.Equal(26, layout.Size);
    }

    [Theory]
    [InlineData("おなじ顔のピースをつなぐ", "おなじ顔の|ピースを|つなぐ")]
    [InlineData("ライブでうたう子のピース", "ライブで|うたう子の|ピース")]
    [InlineData("データの引き継ぎ方", "データの|引き継ぎ方")] // 引き継ぎ is one word
    [InlineData("きょう、このピースを", "きょう、|このピースを")]
    [InlineData("あいうえおかきくけこ", "あいうえおか|きくけこ")] // one long phrase
    [InlineData("あい\u200Bうえおかきくけこ", "あいうえおか|きくけこ")] // a break after the first phrase would leave too short a line
    [InlineData("あいうえ\u200Bおかきくけこ", "あいうえ|おかきくけこ")]
    public void Running_text_wraps_at_the_end_of_a_phrase(string text, string lines)
    {
        var label = MakeLabel(160, 0);
        label.Phrases = true;
        Assert.Equal(lines, Lines(label, text));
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
        layout.Arrange(MakeLabel(200, 40), "なかよし三人組のステージ", markup: true, caret: -1);
        Assert.InRange(layout.Size, 12, 25);
        Assert.All(layout.Glyphs, l => Assert.InRange(l.X, -100, 100 - layout.Size * l.Glyph.Advance + 1));
    }

    [Fact]
    public void A_label_is_still_when_it_appears_and_after_it_has_moved()
    {
        var label = MakeLabel(0, 0);
        Assert.Equal("still still still still still moves moves moves still", Draw(0, 0, 0, 0, 1, 2, 2, 2, 2));
        Draw(3, 4);
        label.Self.SetActive(false);
        label.Self.SetActive(true);
        Assert.Equal("still still", Draw(0, 0));

        string Draw(params int[] places) => string.Join(' ', places.Select(place =>
        {
            label.TrackMovement(new(place, 0), new(0, 1));
            return label.IsMoving ? "moves" : "still";
        }));
    }

    [Fact]
    public void Letters_have_the_colour_of_their_tag()
    {
        layout.Arrange(MakeLabel(0, 0), "あ[FF0000]い[white]う[-]え[-]お", markup: true, caret: -1);
        Assert.Equal(
            [default, new Color(1, 0, 0), new Color(1, 1, 1), new Color(1, 0, 0), default],
            layout.Glyphs.Select(static l => l.Tint));
        layout.Arrange(MakeLabel(0, 0), "[FF0000]い", markup: false, caret: -1);
        Assert.Equal(9, layout.Glyphs.Count);
    }

    [Fact]
    public void Letter_indices_are_correct_after_rare_kanji_and_missing_characters()
    {
        layout.Arrange(MakeLabel(0, 0), "𠮷\uE000田", markup: false, caret: -1);
        Assert.Equal([0, 3], layout.Glyphs.Select(static l => l.Index));
    }

    string Lines(Label label, string text)
    {
        layout.Arrange(label, text, markup: true, caret: -1);
        return string.Join('|', layout.Glyphs.GroupBy(static l => l.Y).Select(
            static line => string.Concat(line.Select(static l => char.ConvertFromUtf32(l.Glyph.Codepoint)))));
    }

    static Label MakeLabel(int width, int height)
    {
        var label = new SceneObject("label").Add<Label>();
        (label.Width, label.Height) = (width, height);
        return label;
    }
}
