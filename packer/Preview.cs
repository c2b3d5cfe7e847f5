using SkiaSharp;
using static Velmira.Packer.SourceFolder;

namespace Velmira.Packer;

/// <summary>Draws overviews of costumes and backgrounds, without building the game's content.</summary>
public sealed class Preview
{
    const int Gap = 24;

    static readonly SKColor BackgroundColor = new(0xFFB9A5D6), LineColor = new(0xFF680092);

    readonly SourceFolder sources;
    readonly string outputFolder;
    readonly TextPainter textPainter;
    readonly CardPainter cards;

    public Preview(string contentFolder, string artifacts)
    {
        sources = new(contentFolder);
        outputFolder = Path.Combine(artifacts, "preview");
        textPainter = new(Fonts.Fetch(Path.Combine(artifacts, "fonts"))[Content.DefaultFontWeight]);
        cards = new(sources.At("pictures/cards"), sources.At("pictures/Atlas/Common"), textPainter);
    }

    /// <summary>Draws everything that the build creates from a costume.</summary>
    public void DrawCostume(string costume)
    {
        const int BodySize = 1024, CardWidth = 640, SmallCardWidth = 192, SmallCardHeight = 288, BannerWidth = 520;
        const int CardX = Gap + BodySize + Gap, SmallCardX = CardX + CardWidth + Gap;
        const string BannerBackground = "banner_event_01";

        if (cards.GetLayoutText(costume) == "") throw new ContentError(sources.At("pictures/cards/cards.tsv"), $"add a row for {costume}");
        var banners = new TitlePainter(sources.At("pictures/grounds"), cards, textPainter);

        Save(costume, SmallCardX + BannerWidth + Gap, Gap + BodySize + Gap, canvas =>
        {
            DrawBody(canvas, costume);
            Draw(canvas, cards.RenderCard(costume, hasBestFrame: false, small: false), CardX, Gap);
            Draw(canvas, cards.RenderCard(costume, hasBestFrame: false, small: true), SmallCardX, Gap);
            // The class and the charm only change the icon's decoration.
            Draw(canvas, cards.RenderIcon(costume, rarity: 1, charm: 1), SmallCardX + SmallCardWidth + Gap, Gap);
            Draw(canvas, banners.Render(BannerBackground, costume, text: ""), SmallCardX, Gap + SmallCardHeight + Gap, scale: 0.5f);
        });
    }

    /// <summary>Draws all costumes and backgrounds with their names, in one file for each folder.</summary>
    public void DrawOverviews()
    {
        DrawOverview("pictures/cards/bodies", f => cards.RenderBody(Name(f)));
        DrawOverview("pictures/cards/backgrounds", RenderBackground);
        DrawOverview("pictures/grounds", RenderBackground);

        static SKBitmap RenderBackground(string file) => Canvas.Draw(SvgImage.Load(file), scale: 1);
    }

    void DrawOverview(string folder, Func<string, SKBitmap> render)
    {
        const int Columns = 8, CellWidth = 280, CellHeight = 240, FontSize = 20, RowHeight = CellHeight + FontSize + Gap;
        string[] files = sources.Files(folder, "*.svg");
        SKBitmap[] pictures = [.. files.AsParallel().AsOrdered().Select(render)];
        int rows = (files.Length + Columns - 1) / Columns;

        Save(Path.GetFileName(folder), Gap + Columns * (CellWidth + Gap), Gap + rows * RowHeight, canvas =>
        {
            foreach ((int i, SKBitmap picture) in pictures.Index())
            {
                int x = Gap + i % Columns * (CellWidth + Gap), y = Gap + i / Columns * RowHeight;
                float scale = MathF.Min((float)CellWidth / picture.Width, (float)CellHeight / picture.Height);
                textPainter.Draw(canvas, Name(files[i]), new(x, y + picture.Height * scale + FontSize), FontSize, LineColor);
                Draw(canvas, picture, x, y, scale);
            }
        });
    }

    /// <summary>
    /// Draws the full-body picture with the frame of its card, and what matters on the home screen: the part that is
    /// visible when the player zooms in, and the positions of the other idols' eyes.
    /// </summary>
    void DrawBody(SKCanvas canvas, string costume)
    {
        const int FontSize = 20;
        using var line = new SKPaint { Color = LineColor, Style = SKPaintStyle.Stroke, StrokeWidth = 2 };
        using var transparency = new SKPaint { Color = SKColors.White.WithAlpha(110) };

        canvas.Save();
        canvas.Translate(Gap, Gap);
        Draw(canvas, cards.RenderBody(costume), 0, 0);
        canvas.SaveLayer(transparency);
        cards.DrawFrameOverBody(canvas, costume);
        canvas.Restore();

        // Calculated from Scenes/Home.xml and tables/characters.tsv. The home screen centers the idol's head.
        canvas.Translate(cards.GetFacePosition(costume).X, 0);
        DrawArea("home screen, zoomed in", new(-256, 0, 256, 862));
        DrawArea("other idol's eyes", new(-400, 100, -222, 250));
        DrawArea("other idol's eyes", new(222, 100, 400, 250));
        canvas.Restore();

        void DrawArea(string name, SKRect area)
        {
            canvas.DrawRect(area, line);
            textPainter.Draw(canvas, name, new(area.Left + 5, area.Bottom - 7), FontSize, LineColor, (SKColors.White, 5));
        }
    }

    /// <summary>Draws a picture and frees its memory.</summary>
    static void Draw(SKCanvas canvas, SKBitmap picture, float x, float y, float scale = 1)
    {
        using SKImage image = SKImage.FromBitmap(picture);
        var target = SKRect.Create(x, y, picture.Width * scale, picture.Height * scale);
        canvas.DrawImage(image, target, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        picture.Dispose();
    }

    void Save(string name, int width, int height, Action<SKCanvas> draw)
    {
        Directory.CreateDirectory(outputFolder);
        string file = Path.Combine(outputFolder, name + ".png");
        using SKBitmap sheet = Canvas.Draw(width, height, 1, canvas =>
        {
            canvas.Clear(BackgroundColor);
            draw(canvas);
        });

        Canvas.Save(sheet, file);
        Console.WriteLine(file);
    }
}
