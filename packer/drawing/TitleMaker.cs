using SkiaSharp;

namespace Velmira.Packer;

/// <summary>Banners, titles, gallery pictures and record jackets: a ground, the idols on it, and words.</summary>
public sealed class TitleMaker(string grounds, CardMaker cards, Lettering letters)
{
    const float Scale = 2, Margin = 26, Largest = 46, LineHeight = 1.2f;
    const int TitleWidth = 560, TitleHeight = 120;

    static readonly SKColor ink = new(0xFF680092);

    /// <summary>The files that a title is made of.</summary>
    public string[] Layers(string ground, string idols) => [.. ground == "" ? [] : new[] { GroundFile(ground) }, .. Names(idols).Select(cards.BodyFile)];

    /// <param name="ground">A banner keeps its left side free for the words, a picture its middle for the idols; empty: words alone, or an idol from head to foot.</param>
    /// <param name="idols">From left to right, parted by spaces.</param>
    /// <param name="size">Of a picture: 1 for the whole one, less for its small copies.</param>
    public SKBitmap Title(string ground, string idols, string text, float size = 1)
    {
        if (text == "" && ground == "") return cards.Body(idols);
        if (ground == "") return Canvas.Draw(TitleWidth, TitleHeight, Scale, c => DrawWords(c, text, SKRect.Create(TitleWidth, TitleHeight), centred: true));
        Drawing under = Drawing.Of(GroundFile(ground));
        string[] bodies = Names(idols);
        bool isBanner = under.Width > 2 * under.Height;
        return Canvas.Draw(under.Width, under.Height, isBanner ? Scale : size, c =>
        {
            c.DrawPicture(under.Picture);
            if (isBanner) DrawBanner(c, under, bodies, text);
            else DrawPicture(c, under, bodies, text);
        });
    }

    string GroundFile(string ground) => Path.Combine(grounds, ground + ".svg");

    static string[] Names(string idols) => idols.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    void DrawBanner(SKCanvas canvas, Drawing under, string[] bodies, string text)
    {
        canvas.Save();
        canvas.ClipRoundRect(new SKRoundRect(SKRect.Create(6, 6, under.Width - 12, under.Height - 12), 15), antialias: true);
        float step = under.Height * 0.66f;
        for (int i = 0; i < bodies.Length; i++)
            cards.DrawFace(canvas, bodies[i], under.Height / 520f, new(under.Width - step * (bodies.Length - i - 0.42f), under.Height * 0.5f));
        canvas.Restore();
        DrawWords(canvas, text, SKRect.Create(bodies.Length == 0 ? under.Width : under.Width - step * (bodies.Length + 0.1f), under.Height), centred: false);
    }

    /// <summary>The idols stand side by side in the middle, above the words at the foot. On a low picture they are smaller.</summary>
    void DrawPicture(SKCanvas canvas, Drawing under, string[] bodies, string text)
    {
        const float FigureScale = 0.5f, Step = 180, Floor = 0.93f, FloorAboveWords = 0.8f, LowFloor = 0.775f, Tallest = 490, WordsTop = 0.76f, WordsHeight = 0.2f;
        float feet = under.Height * (text == "" ? Floor : FloorAboveWords), size = 1;
        if (text != "" && feet < Tallest)
        {
            feet = under.Height * LowFloor;
            size = feet / Tallest;
        }
        for (int i = 0; i < bodies.Length; i++)
            cards.DrawFigure(canvas, bodies[i], FigureScale * size, new(under.Width / 2f + Step * size * (i - (bodies.Length - 1) / 2f), feet));
        if (text != "") DrawWords(canvas, text, SKRect.Create(0, under.Height * WordsTop, under.Width, under.Height * WordsHeight), centred: true);
    }

    void DrawWords(SKCanvas canvas, string text, SKRect place, bool centred)
    {
        string[] lines = text.Split("\\n");
        float room = place.Width - 2 * Margin;
        float size = MathF.Min(Largest, MathF.Min((place.Height - 30) / lines.Length / LineHeight, room / lines.Max(l => letters.Width(l, 1))));
        float y = place.MidY + size * (0.37f - (lines.Length - 1) * LineHeight / 2);
        foreach (string line in lines)
        {
            float x = centred ? place.MidX - letters.Width(line, size) / 2 : Margin;
            letters.Draw(canvas, line, new(x, y), size, null, SKColors.White, (ink, size * 0.24f));
            y += size * LineHeight;
        }
    }
}
