using System.Xml.Linq;
using SkiaSharp;
using static Velmira.Packer.SourceFolder;

namespace Velmira.Packer;

/// <summary>Draws overviews of costumes, backgrounds and the pictures of stories, without building the game's content.</summary>
public sealed class Preview
{
    const int Gap = 24;

    const string StoryPictures = "pictures/delivery/Novel@1x";

    static readonly SKColor BackgroundColor = new(0xFFB9A5D6), LineColor = new(0xFF680092);

    /// <summary>The colors of the light in stories, see <c>NovelStage</c> in the game.</summary>
    static readonly (string Name, SKColor Tint)[] Lights =
        [("", SKColors.White), ("evening", new(0xFFFFF5F0)), ("night", new(0xFF858FDB)), ("dark", new(0xFF5C5775))];

    /// <summary>A picture in an overview, with the name below it.</summary>
    sealed record Item(string Name, Func<SKBitmap> Render);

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

    /// <summary>Draws all costumes and backgrounds with their names, and the places and faces of stories.</summary>
    public void DrawOverviews()
    {
        DrawOverview("bodies", FindPictures("pictures/cards/bodies", f => cards.RenderBody(Name(f))));
        DrawOverview("backgrounds", FindPictures("pictures/cards/backgrounds", RenderBackground));
        DrawOverview("grounds", FindPictures("pictures/grounds", RenderBackground));
        DrawOverview("faces", FindFaces());
        DrawOverview("places", FindPlaces(), cellHeight: 480);

        static SKBitmap RenderBackground(string file) => Canvas.Draw(SvgImage.Load(file), scale: 1);
    }

    IEnumerable<Item> FindPictures(string folder, Func<string, SKBitmap> render) =>
        sources.Files(folder, "*.svg").Select(file => new Item(Name(file), () => render(file)));

    /// <summary>Returns each place in each light.</summary>
    IEnumerable<Item> FindPlaces() =>
        from file in sources.Files(StoryPictures, "*.svg")
        let isFace = char.IsAsciiDigit(Name(file)[0])
        where !isFace
        from light in Lights
        select new Item($"{Name(file)} {light.Name}", () => RenderPlace(file, light));

    SKBitmap RenderPlace(string file, (string Name, SKColor Tint) light)
    {
        SvgImage place = SvgImage.Load(file);
        return Canvas.Draw(place.Width, place.Height, 0.5f, canvas =>
        {
            using SKColorFilter filter = SKColorFilter.CreateBlendMode(light.Tint, SKBlendMode.Modulate);
            using var paint = new SKPaint { ColorFilter = filter };
            canvas.SaveLayer(paint);
            place.Draw(canvas);
            canvas.Restore();
            if (light.Name != "evening") return;

            SvgImage glow = SvgImage.Load(sources.At("pictures/Picture/Novel/bg_evening.svg"));
            canvas.Scale((float)place.Width / glow.Width, (float)place.Height / glow.Height);
            glow.Draw(canvas);
        });
    }

    /// <summary>Returns each idol's faces on her figure, as in stories.</summary>
    IEnumerable<Item> FindFaces()
    {
        foreach (XElement person in XDocument.Load(sources.At("Resources/Novel/Cast.xml")).Root!.Elements("Use"))
        {
            XElement idol = person.Element("NovelPerson")!;
            // Mascots have a complete picture for each face.
            if ((string?)idol.Attribute("Body") is not { } texture) continue;

            string body = texture.Replace("CHA_full_", "");
            int[] position = [.. ((string)person.Element("At")!.Attribute("Pos")!).Split(' ').Select(int.Parse)];
            // The position counts from the idol's feet, and upward.
            SKPoint center = CardPainter.FeetPosition + new SKPoint(position[0], -position[1]);
            foreach (string file in sources.Files(StoryPictures, $"{(string)idol.Attribute("Face")!}_??.svg"))
                yield return new(Name(file), () => RenderFace(file, body, center));
        }
    }

    /// <param name="center">The center of the face, in pixels of the full-body picture.</param>
    SKBitmap RenderFace(string file, string body, SKPoint center)
    {
        // The idol's head, with some space for a large hat.
        const int Left = 162, Width = 700, Height = 600;
        SvgImage face = SvgImage.Load(file);
        return Canvas.Draw(Width, Height, 0.5f, canvas =>
        {
            canvas.Translate(-Left, 0);
            Draw(canvas, cards.RenderBody(body), 0, 0);
            canvas.Translate(center.X - face.Width / 2, center.Y - face.Height / 2);
            face.Draw(canvas);
        });
    }

    void DrawOverview(string name, IEnumerable<Item> items, int cellHeight = 240)
    {
        const int Columns = 8, CellWidth = 280, FontSize = 20;
        (string Name, SKBitmap Picture)[] pictures = [.. items.AsParallel().AsOrdered().Select(item => (item.Name, item.Render()))];
        int rows = (pictures.Length + Columns - 1) / Columns, rowHeight = cellHeight + FontSize + Gap;

        Save(name, Gap + Columns * (CellWidth + Gap), Gap + rows * rowHeight, canvas =>
        {
            foreach ((int i, (string label, SKBitmap picture)) in pictures.Index())
            {
                int x = Gap + i % Columns * (CellWidth + Gap), y = Gap + i / Columns * rowHeight;
                float scale = MathF.Min((float)CellWidth / picture.Width, (float)cellHeight / picture.Height);
                textPainter.Draw(canvas, label, new(x, y + picture.Height * scale + FontSize), FontSize, LineColor);
                Draw(canvas, picture, x, y, scale);
            }
        });
    }

    /// <summary>
    /// Draws the full-body picture with the frame of its card, and what matters on the home screen: the part that is
    /// visible when the player zooms in, and the positions of the other idols' faces.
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

        // Calculated from Scenes/Home.xml and tables/characters.tsv. The home screen centers the idol's head. The areas of
        // the other faces also include those in Scenes/RhythmAction.xml and Resources/Pazzle/Cutins.xml.
        canvas.Translate(cards.GetFacePosition(costume).X, 0);
        DrawArea("home screen, zoomed in", new(-256, 0, 256, 862));
        DrawArea("other idol's face", new(-400, 60, -222, 260));
        DrawArea("other idol's face", new(222, 60, 400, 260));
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
