using SkiaSharp;

namespace Velmira.Packer;

/// <summary>Banners, titles, gallery pictures and record jackets: a ground, the idols on it, and words.</summary>
public sealed class TitlePainter(string backgroundFolder, CardPainter cards, TextPainter textPainter)
{
    const float Scale = 2, Margin = 26, MaxFontSize = 46, LineHeight = 1.2f;
    const int TitleWidth = 560, TitleHeight = 120;

    static readonly SKColor outlineColor = new(0xFF680092);

    /// <summary>The files that a title is made of.</summary>
    public string[] GetLayerFiles(string background, string idols) => [.. background == "" ? [] : new[] { GetBackgroundFile(background) }, .. SplitNames(idols).Select(cards.GetBodyFile)];

    /// <param name="background">A banner keeps its left side free for the words, a picture its middle for the idols; empty: words alone, or an idol from head to foot.</param>
    /// <param name="idols">From left to right, parted by spaces.</param>
    /// <param name="size">Of a picture: 1 for the whole one, less for its small copies.</param>
    public SKBitmap Title(string background, string idols, string text, float size = 1)
    {
        if (text == "" && background == "") return cards.Body(idols);
        if (background == "") return Canvas.Draw(TitleWidth, TitleHeight, Scale, c => DrawText(c, text, SKRect.Create(TitleWidth, TitleHeight), centered: true));
        SvgImage image = SvgImage.Load(GetBackgroundFile(background));
        string[] bodies = SplitNames(idols);
        bool isBanner = image.Width > 2 * image.Height;
        return Canvas.Draw(image.Width, image.Height, isBanner ? Scale : size, c =>
        {
            c.DrawPicture(image.Picture);
            if (isBanner) DrawBanner(c, image, bodies, text);
            else DrawPicture(c, image, bodies, text);
        });
    }

    string GetBackgroundFile(string background) => Path.Combine(backgroundFolder, background + ".svg");

    static string[] SplitNames(string idols) => idols.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    void DrawBanner(SKCanvas canvas, SvgImage background, string[] bodies, string text)
    {
        canvas.Save();
        canvas.ClipRoundRect(new SKRoundRect(SKRect.Create(6, 6, background.Width - 12, background.Height - 12), 15), antialias: true);
        float step = background.Height * 0.66f;
        for (int i = 0; i < bodies.Length; i++)
            cards.DrawFace(canvas, bodies[i], background.Height / 520f, new(background.Width - step * (bodies.Length - i - 0.42f), background.Height * 0.5f));
        canvas.Restore();
        DrawText(canvas, text, SKRect.Create(bodies.Length == 0 ? background.Width : background.Width - step * (bodies.Length + 0.1f), background.Height), centered: false);
    }

    /// <summary>The idols stand side by side in the middle, above the words at the foot. On a low picture they are smaller.</summary>
    void DrawPicture(SKCanvas canvas, SvgImage background, string[] bodies, string text)
    {
        const float FigureScale = 0.5f, Step = 180, Floor = 0.93f, FloorAboveWords = 0.8f, LowFloor = 0.775f, Tallest = 490, WordsTop = 0.76f, WordsHeight = 0.2f;
        float feet = background.Height * (text == "" ? Floor : FloorAboveWords), size = 1;
        if (text != "" && feet < Tallest)
        {
            feet = background.Height * LowFloor;
            size = feet / Tallest;
        }
        for (int i = 0; i < bodies.Length; i++)
            cards.DrawFigure(canvas, bodies[i], FigureScale * size, new(background.Width / 2f + Step * size * (i - (bodies.Length - 1) / 2f), feet));
        if (text != "") DrawText(canvas, text, SKRect.Create(0, background.Height * WordsTop, background.Width, background.Height * WordsHeight), centered: true);
    }

    void DrawText(SKCanvas canvas, string text, SKRect bounds, bool centered)
    {
        string[] lines = text.Split("\\n");
        float maxWidth = bounds.Width - 2 * Margin;
        float size = MathF.Min(MaxFontSize, MathF.Min((bounds.Height - 30) / lines.Length / LineHeight, maxWidth / lines.Max(l => textPainter.Width(l, 1))));
        float y = bounds.MidY + size * (0.37f - (lines.Length - 1) * LineHeight / 2);
        foreach (string line in lines)
        {
            float x = centered ? bounds.MidX - textPainter.Width(line, size) / 2 : Margin;
            textPainter.Draw(canvas, line, new(x, y), size, null, SKColors.White, (outlineColor, size * 0.24f));
            y += size * LineHeight;
        }
    }
}
