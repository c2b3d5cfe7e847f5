using SkiaSharp;

namespace Velmira.Packer;

/// <summary>Draws banners, titles, gallery images and record jackets: a background with idols and text.</summary>
public sealed class TitlePainter(string backgroundFolder, CardPainter cards, TextPainter textPainter)
{
    const float BannerScale = 2, Margin = 26, MaxFontSize = 46, LineHeight = 1.2f;
    const int TitleWidth = 560, TitleHeight = 120;

    static readonly SKColor outlineColor = new(0xFF680092);

    public string[] GetLayerFiles(string background, string idols)
    {
        IEnumerable<string> bodies = SplitNames(idols).Select(cards.GetBodyFile);
        return background == "" ? [.. bodies] : [GetBackgroundFile(background), .. bodies];
    }

    /// <param name="background">
    /// Wide backgrounds become banners, with the text on the left. If empty, only the text or a single idol is drawn.
    /// </param>
    /// <param name="idols">The idols from left to right, separated by spaces.</param>
    /// <param name="scale">Below 1 for thumbnails. Ignored for banners and images without a background.</param>
    public SKBitmap Render(string background, string idols, string text, float scale = 1)
    {
        if (background == "" && text == "") return cards.RenderBody(idols);
        if (background == "") return RenderText(text);
        SvgImage image = SvgImage.Load(GetBackgroundFile(background));
        string[] bodies = SplitNames(idols);
        bool isBanner = image.Width > 2 * image.Height;
        return Canvas.Draw(image.Width, image.Height, isBanner ? BannerScale : scale, c =>
        {
            image.Draw(c);
            if (isBanner) DrawBanner(c, image, bodies, text);
            else DrawPicture(c, image, bodies, text);
        });
    }

    SKBitmap RenderText(string text) =>
        Canvas.Draw(TitleWidth, TitleHeight, BannerScale, c => DrawText(c, text, SKRect.Create(TitleWidth, TitleHeight), centered: true));

    string GetBackgroundFile(string background) => Path.Combine(backgroundFolder, background + ".svg");

    static string[] SplitNames(string idols) => idols.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    void DrawBanner(SKCanvas canvas, SvgImage background, string[] bodies, string text)
    {
        canvas.Save();
        canvas.ClipRoundRect(new SKRoundRect(SKRect.Create(6, 6, background.Width - 12, background.Height - 12), 15), antialias: true);
        float step = background.Height * 0.66f;
        for (int i = 0; i < bodies.Length; i++)
        {
            float x = background.Width - step * (bodies.Length - i - 0.42f), y = background.Height * 0.5f;
            cards.DrawFace(canvas, bodies[i], background.Height / 520f, new(x, y));
        }
        canvas.Restore();

        float textWidth = background.Width;
        if (bodies.Length > 0) textWidth = background.Width - step * (bodies.Length + 0.1f);
        DrawText(canvas, text, SKRect.Create(textWidth, background.Height), centered: false);
    }

    /// <summary>
    /// Draws the idols side by side in the center, above the text. They are scaled down if the image isn't high enough.
    /// </summary>
    void DrawPicture(SKCanvas canvas, SvgImage background, string[] bodies, string text)
    {
        const float FigureScale = 0.5f, FigureHeight = 490, Step = 180;
        // Relative to the height of the image.
        const float Floor = 0.93f, FloorAboveText = 0.8f, LowFloorAboveText = 0.775f, TextTop = 0.76f, TextHeight = 0.2f;
        float feetY = background.Height * (text == "" ? Floor : FloorAboveText);
        float size = 1;
        if (text != "" && feetY < FigureHeight)
        {
            feetY = background.Height * LowFloorAboveText;
            size = feetY / FigureHeight;
        }
        for (int i = 0; i < bodies.Length; i++)
        {
            float x = background.Width / 2f + Step * size * (i - (bodies.Length - 1) / 2f);
            cards.DrawFigure(canvas, bodies[i], FigureScale * size, new(x, feetY));
        }
        if (text == "") return;
        SKRect textBounds = SKRect.Create(0, background.Height * TextTop, background.Width, background.Height * TextHeight);
        DrawText(canvas, text, textBounds, centered: true);
    }

    void DrawText(SKCanvas canvas, string text, SKRect bounds, bool centered)
    {
        string[] lines = text.Split("\\n");
        float sizeForHeight = (bounds.Height - 30) / lines.Length / LineHeight;
        float sizeForWidth = (bounds.Width - 2 * Margin) / lines.Max(l => textPainter.MeasureWidth(l, 1));
        float size = MathF.Min(MaxFontSize, MathF.Min(sizeForHeight, sizeForWidth));
        float y = bounds.MidY + size * (0.37f - (lines.Length - 1) * LineHeight / 2);
        foreach (string line in lines)
        {
            float x = centered ? bounds.MidX - textPainter.MeasureWidth(line, size) / 2 : Margin;
            textPainter.Draw(canvas, line, new(x, y), size, SKColors.White, (outlineColor, size * 0.24f));
            y += size * LineHeight;
        }
    }
}
