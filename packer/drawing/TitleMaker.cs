using SkiaSharp;

namespace Velmira.Packer;

/// <summary>Banners and titles: a ground, the idols on it, and words.</summary>
public sealed class TitleMaker(string grounds, CardMaker cards, Lettering letters)
{
    const float Scale = 2, Margin = 26, Largest = 46;
    const int TitleWidth = 560, TitleHeight = 120;

    static readonly SKColor ink = new(0xFF680092);

    /// <summary>The files that a title is made of.</summary>
    public string[] Layers(string ground, string idols) => [.. ground == "" ? [] : new[] { GroundFile(ground) }, .. Names(idols).Select(cards.BodyFile)];

    /// <param name="ground">Its left side stays free for the words; empty: words alone, or an idol from head to foot.</param>
    /// <param name="idols">From left to right, parted by spaces.</param>
    public SKBitmap Title(string ground, string idols, string text)
    {
        if (text == "" && ground == "") return cards.Body(idols);
        if (ground == "") return Canvas.Draw(TitleWidth, TitleHeight, Scale, c => DrawWords(c, text, TitleWidth, TitleHeight, centred: true));
        Drawing under = Drawing.Of(GroundFile(ground));
        string[] bodies = Names(idols);
        return Canvas.Draw(under.Width, under.Height, Scale, c =>
        {
            c.DrawPicture(under.Picture);
            c.Save();
            c.ClipRoundRect(new SKRoundRect(SKRect.Create(6, 6, under.Width - 12, under.Height - 12), 15), antialias: true);
            float step = under.Height * 0.66f;
            for (int i = 0; i < bodies.Length; i++)
                cards.DrawFace(c, bodies[i], under.Height / 520f, new(under.Width - step * (bodies.Length - i - 0.42f), under.Height * 0.5f));
            c.Restore();
            DrawWords(c, text, bodies.Length == 0 ? under.Width : under.Width - step * (bodies.Length + 0.1f), under.Height, centred: false);
        });
    }

    string GroundFile(string ground) => Path.Combine(grounds, ground + ".svg");

    static string[] Names(string idols) => idols.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    void DrawWords(SKCanvas canvas, string text, float width, float height, bool centred)
    {
        string[] lines = text.Split("\\n");
        float room = width - 2 * Margin;
        float size = MathF.Min(Largest, MathF.Min((height - 30) / lines.Length / 1.2f, room / lines.Max(l => letters.Width(l, 1))));
        float y = height / 2 + size * (0.37f - (lines.Length - 1) * 0.6f);
        foreach (string line in lines)
        {
            float x = centred ? (width - letters.Width(line, size)) / 2 : Margin;
            letters.Draw(canvas, line, new(x, y), size, null, SKColors.White, (ink, size * 0.24f));
            y += size * 1.2f;
        }
    }
}
