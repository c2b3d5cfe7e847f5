using SkiaSharp;

namespace Velmira.Packer;

/// <summary>
/// Draws cards and card icons from layers: a background, an idol or material, a foreground and a frame.
/// </summary>
/// <param name="folder">Folder with the layers and cards.tsv, which defines the layout of each card.</param>
/// <param name="spriteFolder">Folder with the icon frames and charms of the user interface.</param>
public sealed class CardPainter(string folder, string spriteFolder, TextPainter textPainter)
{
    const int Width = 640, Height = 960, BodySize = 1024, IconSize = 256, MaterialSize = 256;
    const float SmallScale = 0.3f;
    const string MaterialBackground = "library";

    /// <summary>Scales icons to fit their cells, which are 116 units wide and drawn at 2x.</summary>
    const float IconScale = 232f / IconSize;

    static readonly (string Name, SKColor Outline)[] Classes =
    [
        ("N", new(0xFF65708A)), ("R", new(0xFF1E7A3A)), ("SR", new(0xFF155FAE)), ("PR", new(0xFFB5155F)), ("PPR", new(0xFF5A1FB0)),
        ("MR", new(0xFFA05A00)), ("SPPR", new(0xFFB0441A)), ("UPPR", new(0xFF0A7A80)), ("GOD", new(0xFF680092)),
    ];

    static readonly (string Name, SKColor Background)[] Charms =
    [
        ("lovely", new(0xFFFFB9D9)), ("pop", new(0xFFFFE4A0)), ("cool", new(0xFFABD5FA)), ("premium", new(0xFFD8BDFB)),
        ("natural", new(0xFFAFE9C9)), ("celeb", new(0xFFFFC9B1)), ("event", new(0xFFA7E9EA)),
    ];

    /// <summary>Position of the idols' feet in their images.</summary>
    public static readonly SKPoint FeetPosition = new(512, 1000);

    sealed record CardLayout(string Body, string Background, string Frame, string Crop, SKPoint Face);

    readonly Dictionary<string, CardLayout> layouts = Table.Read(Path.Combine(folder, "cards.tsv")).ToDictionary(r => r["card"], r =>
        new CardLayout(r["card"], r["background"], r["frame"], r["crop"], new(ParseNumber(r, "face_x"), ParseNumber(r, "face_y"))));

    public string[] GetLayerFiles(string subject)
    {
        bool isIdol = layouts.TryGetValue(subject, out CardLayout? layout);
        string subjectFile = isIdol ? GetBodyFile(subject) : GetFile("materials", subject);
        string background = isIdol ? layout!.Background : MaterialBackground;

        // The order is part of the job's key, so it must be the same on all machines.
        IEnumerable<string> frames = Directory.GetFiles(Path.Combine(folder, "frames")).Order(StringComparer.Ordinal);
        return [subjectFile, GetFile("backgrounds", background), GetFile("foregrounds", background), .. frames];
    }

    public string GetBodyFile(string subject) => GetFile("bodies", subject);

    /// <summary>Returns the point between the idol's eyes in her full-body image.</summary>
    public SKPoint GetFacePosition(string body) => layouts[body].Face;

    /// <summary>Returns the layout of a card as text. If it changes, the card must be rendered again.</summary>
    public string GetLayoutText(string subject) => layouts.GetValueOrDefault(subject)?.ToString() ?? "";

    /// <param name="subject">An idol's costume or a material.</param>
    /// <param name="hasBestFrame">Whether to use the rainbow frame instead of the card's own.</param>
    public SKBitmap RenderCard(string subject, bool hasBestFrame, bool small) => Canvas.Draw(Width, Height, small ? SmallScale : 1, c =>
    {
        if (layouts.TryGetValue(subject, out CardLayout? layout)) DrawCard(c, layout, hasBestFrame ? "rainbow" : layout.Frame, small);
        else DrawMaterial(c, subject);
    });

    /// <param name="rarity">From 1 to 27. Each of the nine classes has three rarities.</param>
    public SKBitmap RenderIcon(string subject, int rarity, int charm) => Canvas.Draw(IconSize, IconSize, IconScale, c =>
    {
        if (layouts.TryGetValue(subject, out CardLayout? layout)) DrawIdolIcon(c, layout);
        else DrawMaterialIcon(c, subject, Charms[charm - 1].Background);
        DrawIconFrame(c, rarity, charm);
    });

    public SKBitmap RenderBody(string body) => Canvas.Draw(BodySize, BodySize, 1, c => GetBody(body).Draw(c));

    /// <summary>Draws an idol with a white outline. The point between her eyes is at the given position.</summary>
    public void DrawFace(SKCanvas canvas, string body, float scale, SKPoint position) =>
        DrawAt(canvas, GetBody(body), scale, layouts[body].Face, position);

    /// <summary>Draws an idol from head to toe, standing at the given position.</summary>
    public void DrawFigure(SKCanvas canvas, string body, float scale, SKPoint position)
    {
        DrawShadow(canvas, position, scale);
        DrawAt(canvas, GetBody(body), scale, FeetPosition, position);
    }

    /// <summary>Draws the frame of the large card where it covers the full-body image.</summary>
    public void DrawFrameOverBody(SKCanvas canvas, string body)
    {
        CardLayout layout = layouts[body];
        (float scale, SKPoint anchor, SKPoint position) = GetPlacement(layout, small: false);
        DrawAt(canvas, GetLayer("frames", layout.Frame), 1 / scale, anchor: position, position: anchor);
    }

    static void DrawShadow(SKCanvas canvas, SKPoint position, float scale)
    {
        using var shadow = new SKPaint { Color = new SKColor(0x2E, 0x06, 0x50, 77), IsAntialias = true };
        canvas.DrawOval(position.X, position.Y, 130 * scale, 18 * scale, shadow);
    }

    void DrawIdolIcon(SKCanvas canvas, CardLayout layout)
    {
        const float Scale = 0.5f;
        canvas.Save();
        ClipIcon(canvas);
        DrawAt(canvas, GetLayer("backgrounds", layout.Background), Scale, anchor: new(64, 80), position: SKPoint.Empty);
        DrawAt(canvas, GetBody(layout.Body), Scale, anchor: layout.Face, position: new(128, 140));
        canvas.Restore();
    }

    void DrawMaterialIcon(SKCanvas canvas, string material, SKColor background)
    {
        canvas.Save();
        ClipIcon(canvas);
        canvas.Clear(background);
        DrawRays(canvas, center: new(128, 150));
        canvas.Restore();
        GetLayer("materials", material).Draw(canvas);
    }

    static void ClipIcon(SKCanvas canvas) => canvas.ClipRoundRect(new SKRoundRect(SKRect.Create(20, 16, 216, 216), 30), antialias: true);

    void DrawIconFrame(SKCanvas canvas, int rarity, int charm)
    {
        const int RaritiesPerClass = 3;
        const float OutlineWidth = 13, CharmWidth = 88;

        (string className, SKColor outlineColor) = Classes[(rarity - 1) / RaritiesPerClass];
        int plusCount = (rarity - 1) % RaritiesPerClass;
        string rarityName = className + new string('+', plusCount);
        float fontSize = rarityName.Length < 4 ? 44 : 38;

        SvgImage frame = GetSprite($"card_{className.ToLowerInvariant()}"), charmSprite = GetSprite($"charm_{Charms[charm - 1].Name}");
        DrawAt(canvas, frame, (float)IconSize / frame.Width, anchor: SKPoint.Empty, position: SKPoint.Empty);
        textPainter.Draw(canvas, rarityName, position: new(16, 52), fontSize, SKColors.White, (outlineColor, OutlineWidth));
        DrawAt(canvas, charmSprite, CharmWidth / charmSprite.Width, anchor: SKPoint.Empty, position: new(-2, 172));
    }

    static void DrawRays(SKCanvas canvas, SKPoint center)
    {
        const int Rays = 16, Length = 300;
        // In radians.
        const float RayAngle = 0.2f;
        using var light = new SKPaint { Color = SKColors.White.WithAlpha(77), IsAntialias = true };

        for (int i = 0; i < Rays; i++)
        {
            float angle = i * 2 * MathF.PI / Rays;
            using var ray = new SKPathBuilder();
            ray.MoveTo(center);
            ray.LineTo(center.X + Length * MathF.Cos(angle), center.Y + Length * MathF.Sin(angle));
            ray.LineTo(center.X + Length * MathF.Cos(angle + RayAngle), center.Y + Length * MathF.Sin(angle + RayAngle));
            ray.Close();

            using SKPath path = ray.Detach();
            canvas.DrawPath(path, light);
        }
    }

    static void ClipCard(SKCanvas canvas) => canvas.ClipRoundRect(new SKRoundRect(SKRect.Create(1, 1, Width - 2, Height - 2), 39), antialias: true);

    /// <summary>Draws a material card. The background is always the library.</summary>
    void DrawMaterial(SKCanvas canvas, string material)
    {
        const float GlowRadius = 250, MaterialScale = 2;
        SKPoint glowCenter = new(320, 460), materialCenter = new(MaterialSize / 2, MaterialSize / 2);

        canvas.Save();
        ClipCard(canvas);
        GetLayer("backgrounds", MaterialBackground).Draw(canvas);
        GetLayer("foregrounds", MaterialBackground).Draw(canvas);
        using var glow = new SKPaint { Color = SKColors.White.WithAlpha(110), IsAntialias = true };
        canvas.DrawCircle(glowCenter, GlowRadius, glow);
        canvas.Restore();

        DrawAt(canvas, GetLayer("materials", material), MaterialScale, anchor: materialCenter, position: glowCenter);
        GetLayer("frames", "gold").Draw(canvas);
    }

    void DrawCard(SKCanvas canvas, CardLayout layout, string frame, bool small)
    {
        canvas.Save();
        ClipCard(canvas);
        GetLayer("backgrounds", layout.Background).Draw(canvas);
        if (frame == "rainbow") GetLayer("frames", "shine").Draw(canvas);

        (float scale, SKPoint anchor, SKPoint position) = GetPlacement(layout, small);
        if (anchor == FeetPosition) DrawShadow(canvas, position, scale);
        DrawAt(canvas, GetBody(layout.Body), scale, anchor, position);

        if (!small) GetLayer("foregrounds", layout.Background).Draw(canvas);
        canvas.Restore();
        GetLayer("frames", frame).Draw(canvas);
    }

    /// <summary>Returns the idol's scale, and the point of her image that is at the given position on the card.</summary>
    static (float Scale, SKPoint Anchor, SKPoint Position) GetPlacement(CardLayout layout, bool small) => (small ? "near" : layout.Crop) switch
    {
        "full" => (0.92f, FeetPosition, new(320, 906)),
        "scene" => (0.96f, layout.Face, new(320, 378)),
        _ => (1.08f, layout.Face, new(320, 405)),
    };

    /// <summary>Draws a scaled image so that its anchor is at the given position.</summary>
    static void DrawAt(SKCanvas canvas, SvgImage drawing, float scale, SKPoint anchor, SKPoint position)
    {
        canvas.Save();
        canvas.Translate(position.X - anchor.X * scale, position.Y - anchor.Y * scale);
        canvas.Scale(scale);
        drawing.Draw(canvas);
        canvas.Restore();
    }

    SvgImage GetSprite(string name) => SvgImage.Load(Path.Combine(spriteFolder, name + ".svg"));

    /// <summary>Returns a full-body image. Only idols get an outline. The mascot has her own.</summary>
    SvgImage GetBody(string name) => GetLayer("bodies", name, withOutline: layouts.ContainsKey(name));

    SvgImage GetLayer(string kind, string name, bool withOutline = false)
    {
        SvgImage layer = SvgImage.Load(GetFile(kind, name), withOutline);
        (int width, int height) = kind switch
        {
            "bodies" => (BodySize, BodySize),
            "materials" => (MaterialSize, MaterialSize),
            _ => (Width, Height),
        };

        if ((layer.Width, layer.Height) != (width, height))
            throw new ContentError(GetFile(kind, name), $"the size must be {width} x {height}, not {layer.Width} x {layer.Height}");
        return layer;
    }

    string GetFile(string kind, string name) => Path.Combine(folder, kind, name + ".svg");

    static float ParseNumber(Row row, string column) =>
        float.TryParse(row[column], out float number) ? number : throw row.Error($"{column}: \"{row[column]}\" is not a number");
}
