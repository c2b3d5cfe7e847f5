using SkiaSharp;

namespace Velmira.Packer;

/// <summary>Draws banners, titles, gallery images and record jackets: a background with idols and text.</summary>
public sealed class TitlePainter(string backgroundFolder, CardPainter cards, TextPainter textPainter)
{
    const float BannerScale = 2, Margin = 26, MaxFontSize = 46, LineHeight = 1.2f;
    const int TitleWidth = 560, TitleHeight = 120;

    static readonly SKColor OutlineColor = new(0xFF680092);

    public string[] GetLayerFiles(string background, string idols)
    {
        IEnumerable<string> bodies = SplitNames(idols).Select(cards.GetBodyFile);
        return background == "" ? [.. bodies] : [GetBackgroundFile(background), .. bodies];
    }

    /// <param name="background">
    /// Name of the background, or "" to draw only the text or a single idol. Wide backgrounds become banners, with the
    /// text on the left.
    /// </param>
    /// <param name="idols">The idols from left to right, separated by spaces.</param>
    /// <param name="scale">Below 1 for thumbnails. Ignored for banners and images without a background.</param>
    public SKBitmap Render(string background, string idols, string text, float scale = 1)
    {
        bool isSingleIdol = background == "" && text == "";
        if (isSingleIdol) return cards.RenderBody(idols);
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
        const int FrameWidth = 6, CornerRadius = 15;
        // Height of the part of an idol's image that is visible on the banner.
        const float VisibleBodyHeight = 520;
        // Relative to the distance between two faces.
        const float RightShift = 0.42f, TextMargin = 0.1f;
        float faceDistance = background.Height * 0.66f, faceScale = background.Height / VisibleBodyHeight;

        canvas.Save();
        var frame = SKRect.Create(FrameWidth, FrameWidth, background.Width - 2 * FrameWidth, background.Height - 2 * FrameWidth);
        canvas.ClipRoundRect(new SKRoundRect(frame, CornerRadius), antialias: true);

        for (int i = 0; i < bodies.Length; i++)
        {
            int placeFromRight = bodies.Length - i;
            float x = background.Width - faceDistance * (placeFromRight - RightShift);
            cards.DrawFace(canvas, bodies[i], faceScale, new(x, background.Height / 2f));
        }

        canvas.Restore();

        float textWidth = background.Width;
        if (bodies.Length > 0) textWidth = background.Width - faceDistance * (bodies.Length + TextMargin);
        DrawText(canvas, text, SKRect.Create(textWidth, background.Height), centered: false);
    }

    /// <summary>
    /// Draws the idols side by side in the center, above the text. They are scaled down if the image isn't tall enough.
    /// </summary>
    void DrawPicture(SKCanvas canvas, SvgImage background, string[] bodies, string text)
    {
        const float FigureScale = 0.5f, FigureHeight = 490, FigureDistance = 180;
        // Relative to the height of the image.
        const float Floor = 0.93f, FloorAboveText = 0.8f, FloorOfShrunkFigures = 0.775f, TextTop = 0.76f, TextHeight = 0.2f;

        bool hasText = text != "";
        float feetY = background.Height * (hasText ? FloorAboveText : Floor);
        float shrinkFactor = 1;
        bool areFiguresTooTall = hasText && feetY < FigureHeight;
        if (areFiguresTooTall)
        {
            feetY = background.Height * FloorOfShrunkFigures;
            shrinkFactor = feetY / FigureHeight;
        }

        for (int i = 0; i < bodies.Length; i++)
        {
            float x = background.Width / 2f + FigureDistance * shrinkFactor * (i - (bodies.Length - 1) / 2f);
            cards.DrawFigure(canvas, bodies[i], FigureScale * shrinkFactor, new(x, feetY));
        }

        if (!hasText) return;

        SKRect textBounds = SKRect.Create(0, background.Height * TextTop, background.Width, background.Height * TextHeight);
        DrawText(canvas, text, textBounds, centered: true);
    }

    void DrawText(SKCanvas canvas, string text, SKRect bounds, bool centered)
    {
        const float VerticalPadding = 15;
        // Relative to the font size. The offset is the distance from the middle of a line down to its baseline.
        const float BaselineOffset = 0.37f, OutlineWidth = 0.24f;

        string[] lines = text.Split("\\n");
        float sizeForHeight = (bounds.Height - 2 * VerticalPadding) / lines.Length / LineHeight;
        float sizeForWidth = (bounds.Width - 2 * Margin) / lines.Max(l => textPainter.MeasureWidth(l, 1));
        float size = MathF.Min(MaxFontSize, MathF.Min(sizeForHeight, sizeForWidth));

        float y = bounds.MidY + size * (BaselineOffset - (lines.Length - 1) * LineHeight / 2);
        foreach (string line in lines)
        {
            float x = centered ? bounds.MidX - textPainter.MeasureWidth(line, size) / 2 : bounds.Left + Margin;
            textPainter.Draw(canvas, line, new(x, y), size, SKColors.White, (OutlineColor, size * OutlineWidth));
            y += size * LineHeight;
        }
    }
}
