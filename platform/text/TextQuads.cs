using System.Numerics;
using System.Runtime.InteropServices;
using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>The quads of a label's text, cached until the text, its style or the window size changes.</summary>
sealed class TextQuads
{
    static readonly TextLayout Layout = new();

    readonly List<Quad> outline = [];
    readonly List<Quad> fill = [];
    int generation = -1;
    bool hasOutline;

    /// <summary>Pixels per unit at which the glyphs were rasterized.</summary>
    internal float Scale { get; private set; }

    internal ReadOnlySpan<Quad> Outline => CollectionsMarshal.AsSpan(outline);

    internal ReadOnlySpan<Quad> Fill => CollectionsMarshal.AsSpan(fill);

    /// <summary>Baseline position and height of the caret, in units from the center of the text box.</summary>
    internal (float X, float Y, float Height) Caret { get; private set; }

    /// <summary>Left and right ends of the text being composed, in units from the center of the text box.</summary>
    internal (float From, float To) CompositionSpan { get; private set; }

    /// <summary>Left and right ends of the part being edited in <see cref="CompositionSpan"/>.</summary>
    internal (float From, float To) EditedPart { get; private set; }

    internal bool IsValidFor(float pixelsPerUnit, GlyphCache glyphs, bool withOutline) =>
        Scale == pixelsPerUnit && generation == glyphs.Generation && hasOutline == withOutline;

    internal void Build(Label label, float pixelsPerUnit, GlyphCache glyphs, bool withOutline)
    {
        Scale = pixelsPerUnit;
        generation = glyphs.Generation;
        hasOutline = withOutline;

        if (label.Field == null)
            Layout.Arrange(label, label.Text, label.Markup, TextLayout.NoCaret);
        else
            ArrangeField(label, label.Field);

        AddQuads(glyphs);
    }

    /// <summary>
    /// Arranges the text of a text field and finds the positions of its caret and the text being composed.
    /// </summary>
    void ArrangeField(Label label, TextInput field)
    {
        bool isTyping = TextInput.Current == field;
        Layout.Arrange(label, field.DisplayText, markup: false, isTyping ? field.DisplayCaret : TextLayout.NoCaret);
        if (!isTyping)
            return;

        Caret = (Layout.Caret.X, Layout.Caret.Y, Layout.Size);
        int start = field.Caret;
        var (from, to) = Input.EditedPart;
        CompositionSpan = (GetCharacterX(start), GetCharacterX(start + Input.Composition.Length));
        EditedPart = (GetCharacterX(start + from), GetCharacterX(start + to));
    }

    void AddQuads(GlyphCache glyphs)
    {
        outline.Clear();
        fill.Clear();

        float size = Layout.Size * Scale;
        float outlineWidth = GetOutlineWidth(Layout.Size) * Scale;

        foreach (var placed in Layout.Glyphs)
        {
            if (hasOutline)
                Add(outline, placed, glyphs.Get(placed.Glyph, size, outlineWidth));
            Add(fill, placed, glyphs.Get(placed.Glyph, size, outlineWidth: 0));
        }
    }

    /// <summary>Returns the x position of the character at an index, or the end of the text if there is none.</summary>
    static float GetCharacterX(int index)
    {
        // There isn't a character at every index: rare kanji take up two, and some characters aren't in any font.
        foreach (var placed in Layout.Glyphs)
        {
            if (placed.Index >= index)
                return placed.X;
        }

        if (Layout.Glyphs.Count == 0)
            return Layout.Caret.X;

        var last = Layout.Glyphs[^1];
        return last.X + last.Glyph.Advance * Layout.Size;
    }

    /// <summary>Returns the outline width in units. The constant part keeps small text readable.</summary>
    static float GetOutlineWidth(float fontSize) => 1.5f + 0.08f * fontSize;

    /// <summary>Adds the quad of a glyph, aligned to whole pixels relative to the text box.</summary>
    void Add(List<Quad> quads, PlacedGlyph placed, CachedGlyph glyph)
    {
        if (glyph.Texture != null)
        {
            float x = MathF.Round(placed.X * Scale) + glyph.Left;
            float y = MathF.Round(placed.Y * Scale) - glyph.Top - glyph.Height;
            quads.Add(new Quad(
                glyph.Texture, new Vector2(x, y) / Scale, new Vector2(glyph.Width, glyph.Height) / Scale, glyph.Uv, placed.Tint));
        }
    }

    /// <param name="Corner">The lower left corner, in units from the center of the text box.</param>
    internal readonly record struct Quad(Texture2D Texture, Vector2 Corner, Vector2 Size, Edges Uv, Color Tint);
}
