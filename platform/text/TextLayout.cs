using System.Globalization;
using System.Text;

namespace Platform;

/// <summary>Wraps text to fit its box. Reduces the font size if necessary.</summary>
sealed class TextLayout
{
    /// <summary>Distance between two lines without extra spacing, in ems.</summary>
    const float DefaultLineHeight = 1.2f;

    /// <summary>Distance from the middle of the characters down to the baseline, in ems.</summary>
    const float BaselineOffset = 0.365f;

    const float ShrinkStep = 0.96f;
    const float MinScale = 0.4f;

    /// <summary>
    /// Lines break at the end of a phrase only if they fill more than this fraction of the width. Otherwise, the text
    /// would look ragged.
    /// </summary>
    const float MinPhraseFill = 0.4f;

    /// <summary>Caret index for text without a caret.</summary>
    internal const int NoCaret = -1;

    const string ForbiddenLineStarts = "、。，．,.!?！？・：；:;）」』】〉》〕｝)]}…‥ーぁぃぅぇぉっゃゅょァィゥェォッャュョ々〜～％%♪☆★";
    const string ForbiddenLineEnds = "（「『【〈《〔｛([{￥¥#＃";

    readonly List<Cell> cells = [];
    readonly List<(int Start, int End, float Width)> lines = [];

    internal List<PlacedGlyph> Glyphs { get; } = [];

    /// <summary>Font size after fitting the text to its box, in units.</summary>
    internal float Size { get; private set; }

    /// <summary>Total height of all lines, in units.</summary>
    internal float Height { get; private set; }

    /// <summary>Width of the longest line, in units.</summary>
    internal float Width { get; private set; }

    /// <summary>Position of the caret. Valid only if <see cref="Arrange"/> was called with a caret index.</summary>
    internal (float X, float Y) Caret { get; private set; }

    /// <summary>Calculates the position of each character, and the size of the whole text.</summary>
    /// <param name="markup">Whether the text may contain color tags.</param>
    /// <param name="caret">Index of the character after the caret, or <see cref="NoCaret"/>.</param>
    internal void Arrange(Label label, string text, bool markup, int caret)
    {
        const float Tolerance = 0.5f;
        ReadCells(text, markup, label.Weight, caret);

        var (boxWidth, boxHeight) = (label.Width, label.Height);
        Size = label.FontSize;
        float lineHeight;
        while (true)
        {
            Width = BreakLines(boxWidth / Size, label.Phrases) * Size;
            lineHeight = Size * (DefaultLineHeight + (float)label.Spacing / Math.Max(label.FontSize, 1));

            bool fitsWidth = boxWidth == 0 || Width <= boxWidth + Tolerance;
            bool fitsHeight = boxHeight == 0 || (lines.Count - 1) * lineHeight + Size <= boxHeight + Tolerance;
            if ((fitsWidth && fitsHeight) || Size < label.FontSize * MinScale)
                break;
            Size *= ShrinkStep;
        }

        PlaceGlyphs(label.Align, boxWidth, lineHeight);
    }

    void PlaceGlyphs(Align align, int boxWidth, float lineHeight)
    {
        Glyphs.Clear();
        Height = lines.Count * lineHeight;
        float y = (lines.Count - 1) * lineHeight / 2 - Size * BaselineOffset;

        foreach (var (start, end, lineWidth) in lines)
        {
            float x = align switch
            {
                Align.Left => -boxWidth / 2f,
                Align.Right => boxWidth / 2f - lineWidth * Size,
                _ => -lineWidth * Size / 2,
            };

            for (int i = start; i < end; i++)
            {
                var cell = cells[i];
                if (cell.HasCaret)
                    Caret = (x, y);
                if (cell.Glyph is { } glyph)
                    Glyphs.Add(new PlacedGlyph(glyph, x, y, cell.Tint, cell.Index));
                x += cell.Advance * Size;
            }

            y -= lineHeight;
        }
    }

    /// <summary>
    /// Fills <see cref="lines"/> and returns the width of the longest one. Widths are in ems, and 0 means no limit.
    /// </summary>
    float BreakLines(float width, bool keepPhrases)
    {
        lines.Clear();
        float widest = 0;
        int start = 0;

        while (true)
        {
            int end = FindLineEnd(start, width, keepPhrases);
            float lineWidth = GetLineWidth(start, end);
            lines.Add((start, end, lineWidth));
            widest = Math.Max(widest, lineWidth);

            if (end >= cells.Count)
                return widest;
            start = cells[end].IsNewline ? end + 1 : end;
        }
    }

    /// <summary>Returns the index after the last cell that fits on the line.</summary>
    int FindLineEnd(int start, float width, bool keepPhrases)
    {
        int? lastBreak = null;
        int? lastPhraseEnd = null;
        float lineLength = 0;
        int end = start;

        for (; end < cells.Count && !cells[end].IsNewline; end++)
        {
            if (end > start && CanBreak(cells[end - 1].Codepoint, cells[end].Codepoint))
            {
                lastBreak = end;
                if (keepPhrases && lineLength > width * MinPhraseFill && IsPhraseEnd(end))
                    lastPhraseEnd = end;
            }

            lineLength += cells[end].Advance;
            bool isTooLong = width > 0 && lineLength > width + 0.01f;
            // A space at the end of a line is invisible, so it doesn't have to fit.
            bool isSpace = cells[end].Codepoint == ' ';
            if (isTooLong && !isSpace && end > start)
                return lastPhraseEnd ?? lastBreak ?? end;
        }

        return end;
    }

    /// <summary>
    /// Returns the width of a line. Trailing spaces count only in the last line, where the caret may follow them.
    /// </summary>
    float GetLineWidth(int start, int end)
    {
        int visibleEnd = end;
        bool isLastLine = end >= cells.Count;
        while (!isLastLine && visibleEnd > start && cells[visibleEnd - 1].Codepoint == ' ')
            visibleEnd--;

        float width = 0;
        for (int i = start; i < visibleEnd; i++)
            width += cells[i].Advance;
        return width;
    }

    /// <summary>Returns whether a phrase ends right before a cell.</summary>
    bool IsPhraseEnd(int cell) =>
        Phrase.IsPhraseEnd(GetCodepoint(cell - 2), GetCodepoint(cell - 1), GetCodepoint(cell), GetCodepoint(cell + 1));

    int GetCodepoint(int cell) => cell >= 0 && cell < cells.Count ? cells[cell].Codepoint : 0;

    static bool CanBreak(int before, int after)
    {
        if (before is ' ' or Phrase.BreakMark)
            return true;

        bool isInsideLatinWord = !IsCjk(before) && !IsCjk(after) && after != ' ';
        // Keep a number and its unit together, as in "15こ".
        bool isAfterDigit = before is >= '0' and <= '9';
        if (isInsideLatinWord || isAfterDigit)
            return false;

        return !Contains(ForbiddenLineStarts, after) && !Contains(ForbiddenLineEnds, before);
    }

    static bool IsCjk(int codepoint) => codepoint >= 0x2E80;

    static bool Contains(string set, int codepoint) =>
        codepoint <= char.MaxValue && set.Contains((char)codepoint, StringComparison.Ordinal);

    void ReadCells(string text, bool markup, int weight, int caret)
    {
        cells.Clear();
        var tints = new Stack<Color>();
        FontGlyph? previous = null;

        for (int i = 0; i < text.Length;)
        {
            int tagLength = markup && text[i] == '[' ? ReadTag(text, i, tints) : 0;
            if (tagLength > 0)
            {
                i += tagLength;
                continue;
            }

            Rune.DecodeFromUtf16(text.AsSpan(i), out var rune, out int used);
            if (rune.Value != '\r')
            {
                var glyph = rune.Value is '\n' or Phrase.BreakMark ? null : Fonts.Find(rune.Value, weight);
                if (previous is { } left && glyph is { } right)
                    ApplyKerning(left, right);

                var tint = tints.Count > 0 ? tints.Peek() : default;
                cells.Add(new Cell(rune.Value, glyph, glyph?.Advance ?? 0, tint, i, HasCaret: i == caret));
                previous = glyph;
            }

            i += used;
        }

        if (caret >= text.Length)
            cells.Add(new Cell(Codepoint: 0, Glyph: null, Advance: 0, Tint: default, text.Length, HasCaret: true));
    }

    /// <summary>Changes the distance between the last cell and the next one. Only Latin letters need this.</summary>
    void ApplyKerning(FontGlyph left, FontGlyph right)
    {
        const int EndOfLatin = 0x250;
        if (left.Font == right.Font && left.Codepoint < EndOfLatin && right.Codepoint < EndOfLatin)
            cells[^1] = cells[^1] with { Advance = cells[^1].Advance + left.Font.GetKerning(left.Id, right.Id) };
    }

    /// <summary>Reads the color tag at an index. Returns its length, or 0 if the bracket is ordinary text.</summary>
    static int ReadTag(string text, int index, Stack<Color> tints)
    {
        const string EndTag = "[-]";
        const int HexTagLength = 8, HexDigits = 6;
        if (string.CompareOrdinal(text, index, EndTag, 0, EndTag.Length) == 0)
        {
            tints.TryPop(out _);
            return EndTag.Length;
        }

        bool hasHexTagLength = index + HexTagLength <= text.Length && text[index + HexTagLength - 1] == ']';
        if (hasHexTagLength
            && int.TryParse(text.AsSpan(index + 1, HexDigits), NumberStyles.AllowHexSpecifier, null, out int rgb))
        {
            tints.Push(new Color((rgb >> 16) / 255f, (rgb >> 8 & 255) / 255f, (rgb & 255) / 255f));
            return HexTagLength;
        }

        int end = text.IndexOf(']', index);
        if (end < 0)
            return 0;

        string name = text[(index + 1)..end];
        if (!ColorNames.Contains(name))
            return 0;

        tints.Push(Color.Named(name));
        return end + 1 - index;
    }

    /// <summary>A character of the text, or an empty cell for a caret at the end of the text.</summary>
    /// <param name="Advance">Distance to the next cell, in ems.</param>
    readonly record struct Cell(int Codepoint, FontGlyph? Glyph, float Advance, Color Tint, int Index, bool HasCaret)
    {
        internal bool IsNewline => Codepoint == '\n';
    }
}
