using SkiaSharp;

namespace Velmira.Packer;

/// <summary>Puts card pictures and icons together from a background, an idol or a material, a foreground and a frame.</summary>
/// <param name="folder">The layers: backgrounds, bodies, foregrounds, frames, materials, and the table of what goes with whom.</param>
/// <param name="signs">The interface's sprites: icon frames and charms.</param>
public sealed class CardMaker(string folder, string signs, Lettering letters)
{
    const int Width = 640, Height = 960, BodySide = 1024, IconSide = 256, MaterialSide = 256;
    const float SmallScale = 0.3f;
    const string MaterialGround = "library";

    /// <summary>Icons are shown in cells of 116 units at twice the pixels.</summary>
    const float IconScale = 232f / IconSide;

    static readonly (string Name, SKColor Outline)[] classes =
    [
        ("N", new(0xFF65708A)), ("R", new(0xFF1E7A3A)), ("SR", new(0xFF155FAE)), ("PR", new(0xFFB5155F)), ("PPR", new(0xFF5A1FB0)),
        ("MR", new(0xFFA05A00)), ("SPPR", new(0xFFB0441A)), ("UPPR", new(0xFF0A7A80)), ("GOD", new(0xFF680092)),
    ];

    static readonly (string Name, SKColor Ground)[] charms =
    [
        ("lovely", new(0xFFFFB9D9)), ("pop", new(0xFFFFE4A0)), ("cool", new(0xFFABD5FA)), ("premium", new(0xFFD8BDFB)),
        ("natural", new(0xFFAFE9C9)), ("celeb", new(0xFFFFC9B1)), ("event", new(0xFFA7E9EA)),
    ];

    /// <summary>Where all idols stand in their pictures.</summary>
    static readonly SKPoint soles = new(512, 1000);

    sealed record Look(string Body, string Background, string Frame, string Crop, SKPoint Face);

    readonly Dictionary<string, Look> looks = Table.Read(Path.Combine(folder, "cards.tsv")).ToDictionary(r => r["card"], r =>
        new Look(r["card"], r["background"], r["frame"], r["crop"], new(Number(r, "face_x"), Number(r, "face_y"))));

    /// <summary>The files that a card is made of.</summary>
    public string[] Layers(string of)
    {
        string? ground = looks.GetValueOrDefault(of)?.Background;
        return [ground == null ? FileOf("materials", of) : BodyFile(of), FileOf("backgrounds", ground ?? MaterialGround), FileOf("foregrounds", ground ?? MaterialGround), .. Directory.EnumerateFiles(Path.Combine(folder, "frames"))];
    }

    public string BodyFile(string of) => FileOf("bodies", of);

    /// <summary>How the layers lie on each other.</summary>
    public string Arrangement(string of) => looks.GetValueOrDefault(of)?.ToString() ?? "";

    /// <param name="of">An idol's costume, or a material.</param>
    /// <param name="best">The last step of a card's class has the frame of the highest.</param>
    public SKBitmap Card(string of, bool best, bool small) => Canvas.Draw(Width, Height, small ? SmallScale : 1, c =>
    {
        if (looks.TryGetValue(of, out Look? look)) DrawCard(c, look, best ? "rainbow" : look.Frame, small);
        else DrawMaterial(c, of);
    });

    /// <param name="rarity">1 to 27: nine classes of three steps, which the icon shows.</param>
    public SKBitmap Icon(string of, int rarity, int charm) => Canvas.Draw(IconSide, IconSide, IconScale, c =>
    {
        c.Save();
        c.ClipRoundRect(new SKRoundRect(SKRect.Create(20, 16, 216, 216), 30), antialias: true);
        if (looks.TryGetValue(of, out Look? look))
        {
            DrawAt(c, Part("backgrounds", look.Background), 0.5f, new(64, 80), default);
            DrawAt(c, Part("bodies", of, rim: true), 0.5f, look.Face, new(128, 140));
            c.Restore();
        }
        else
        {
            c.Clear(charms[charm - 1].Ground);
            DrawRays(c, new(128, 150));
            c.Restore();
            c.DrawPicture(Part("materials", of).Picture);
        }
        Decorate(c, rarity, charm);
    });

    public SKBitmap Body(string body) => Canvas.Draw(BodySide, BodySide, 1, c => c.DrawPicture(Part("bodies", body, rim: true).Picture));

    /// <summary>An idol with her rim, the point between her eyes at a given place.</summary>
    public void DrawFace(SKCanvas canvas, string body, float scale, SKPoint at) => DrawAt(canvas, Part("bodies", body, rim: true), scale, looks[body].Face, at);

    /// <summary>An idol from head to foot, standing at a given place.</summary>
    public void DrawFigure(SKCanvas canvas, string body, float scale, SKPoint at)
    {
        DrawShadow(canvas, at, scale);
        DrawAt(canvas, Part("bodies", body, rim: true), scale, soles, at);
    }

    static void DrawShadow(SKCanvas canvas, SKPoint at, float scale)
    {
        using var shadow = new SKPaint { Color = new SKColor(0x2E, 0x06, 0x50, 77), IsAntialias = true };
        canvas.DrawOval(at.X, at.Y, 130 * scale, 18 * scale, shadow);
    }

    void Decorate(SKCanvas canvas, int rarity, int charm)
    {
        (string name, SKColor outline) = classes[(rarity - 1) / 3];
        Drawing frame = Sign($"card_{name.ToLowerInvariant()}"), mark = Sign($"charm_{charms[charm - 1].Name}");
        DrawAt(canvas, frame, (float)IconSide / frame.Width, default, default);
        string text = name + new string('+', (rarity - 1) % 3);
        letters.Draw(canvas, text, new(16, 52), text.Length < 4 ? 44 : 38, null, SKColors.White, (outline, 13));
        DrawAt(canvas, mark, 88f / mark.Width, default, new(-2, 172));
    }

    static void DrawRays(SKCanvas canvas, SKPoint middle)
    {
        const int Rays = 16, Length = 300;
        using var light = new SKPaint { Color = SKColors.White.WithAlpha(77), IsAntialias = true };
        for (int i = 0; i < Rays; i++)
        {
            float angle = i * 2 * MathF.PI / Rays;
            using var ray = new SKPathBuilder();
            ray.MoveTo(middle);
            ray.LineTo(middle.X + Length * MathF.Cos(angle), middle.Y + Length * MathF.Sin(angle));
            ray.LineTo(middle.X + Length * MathF.Cos(angle + 0.2f), middle.Y + Length * MathF.Sin(angle + 0.2f));
            ray.Close();
            using SKPath path = ray.Detach();
            canvas.DrawPath(path, light);
        }
    }

    static void ClipCard(SKCanvas canvas) => canvas.ClipRoundRect(new SKRoundRect(SKRect.Create(1, 1, Width - 2, Height - 2), 39), antialias: true);

    /// <summary>Materials lie before the shelves of the library.</summary>
    void DrawMaterial(SKCanvas canvas, string material)
    {
        canvas.Save();
        ClipCard(canvas);
        canvas.DrawPicture(Part("backgrounds", MaterialGround).Picture);
        canvas.DrawPicture(Part("foregrounds", MaterialGround).Picture);
        using var glow = new SKPaint { Color = SKColors.White.WithAlpha(110), IsAntialias = true };
        canvas.DrawCircle(320, 460, 250, glow);
        canvas.Restore();
        DrawAt(canvas, Part("materials", material), 2, new(MaterialSide / 2, MaterialSide / 2), new(320, 460));
        canvas.DrawPicture(Part("frames", "gold").Picture);
    }

    void DrawCard(SKCanvas canvas, Look look, string frame, bool small)
    {
        canvas.Save();
        ClipCard(canvas);
        canvas.DrawPicture(Part("backgrounds", look.Background).Picture);
        if (frame == "rainbow") canvas.DrawPicture(Part("frames", "shine").Picture);
        string crop = small ? "near" : look.Crop;
        if (crop == "full") DrawFigure(canvas, look.Body, 0.92f, new(320, 906));
        else if (crop == "scene") DrawFace(canvas, look.Body, 0.96f, new(320, 378));
        else DrawFace(canvas, look.Body, 1.08f, new(320, 405));
        if (!small) canvas.DrawPicture(Part("foregrounds", look.Background).Picture);
        canvas.Restore();
        canvas.DrawPicture(Part("frames", frame).Picture);
    }

    /// <summary>Draws a picture scaled, with one of its points at a point of the canvas.</summary>
    static void DrawAt(SKCanvas canvas, Drawing drawing, float scale, SKPoint point, SKPoint at)
    {
        canvas.Save();
        canvas.Translate(at.X - point.X * scale, at.Y - point.Y * scale);
        canvas.Scale(scale);
        canvas.DrawPicture(drawing.Picture);
        canvas.Restore();
    }

    Drawing Sign(string name) => Drawing.Of(Path.Combine(signs, name + ".svg"));

    Drawing Part(string kind, string name, bool rim = false)
    {
        Drawing part = Drawing.Of(FileOf(kind, name), rim);
        (int width, int height) = kind switch { "bodies" => (BodySide, BodySide), "materials" => (MaterialSide, MaterialSide), _ => (Width, Height) };
        return (part.Width, part.Height) == (width, height) ? part
            : throw new ContentError(FileOf(kind, name), $"is {part.Width} x {part.Height}, not {width} x {height}");
    }

    string FileOf(string kind, string name) => Path.Combine(folder, kind, name + ".svg");

    static float Number(Row row, string column) =>
        float.TryParse(row[column], out float number) ? number : throw row.Fault($"{column} \"{row[column]}\" is no number");
}
