using System.Numerics;
using System.Runtime.CompilerServices;
using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>Draws a widget's image: in one piece, as a nine-patch, or only the filled part of a gauge.</summary>
/// <param name="Center">Center of the widget, in screen coordinates.</param>
readonly record struct WidgetImage(Canvas Canvas, Vector2 Center, Vector2 Right, Vector2 Up, uint Color)
{
    /// <param name="visibleBands">The parts that aren't fully transparent, or null to draw the whole image.</param>
    internal void Draw(Widget widget, in Edges uv, Texture2D texture, Edges[]? visibleBands = null)
    {
        // For smaller images, a single quad is faster than several bands.
        const float MinAreaForBands = 200 * 200;

        var box = GetBox(widget);
        var visibleBox = GetVisibleBox(widget, box, minSize: Vector2.Zero);

        if (visibleBands == null || GetScreenArea(box) < MinAreaForBands)
        {
            Add(texture, box, uv, clip: visibleBox);
            return;
        }

        foreach (var band in visibleBands)
            Add(texture, box, uv, clip: Intersect(visibleBox, GetBandBox(band, box)));
    }

    internal void DrawSprite(Sprite sprite, SpriteInfo info, Texture2D texture)
    {
        var pixels = info.PixelRect;
        var uvPerPixel = new Vector2(1f / texture.Width, 1f / texture.Height);
        var topLeft = new Vector2(pixels.X, pixels.Y) * uvPerPixel;
        var bottomRight = topLeft + new Vector2(pixels.Width, pixels.Height) * uvPerPixel;
        var uv = new Edges(topLeft.X, topLeft.Y, bottomRight.X, bottomRight.Y);

        var border = info.Border;
        bool hasBorder = border.Left + border.Right != 0 || border.Bottom + border.Top != 0;
        bool isStretched = sprite.Width != info.Width || sprite.Height != info.Height;
        bool needsNinePatch = hasBorder && (isStretched || !sprite.IsFullyVisible);

        if (needsNinePatch)
            DrawNinePatch(sprite, info, texture, uv);
        else
            Draw(sprite, uv, texture, info.GetBands(sprite.Atlas.Texture));
    }

    void DrawNinePatch(Sprite sprite, SpriteInfo info, Texture2D texture, in Edges uv)
    {
        var uvPerPixel = new Vector2(1f / texture.Width, 1f / texture.Height);
        var lowerLeftBorders = new Vector2(info.Border.Left, info.Border.Bottom);
        var upperRightBorders = new Vector2(info.Border.Right, info.Border.Top);
        var box = GetBox(sprite);

        // If a gauge's fill is too short for both rounded ends, clip the ends instead of squashing them.
        var layoutBox = GetVisibleBox(sprite, box, minSize: lowerLeftBorders + upperRightBorders);
        var visibleBox = GetVisibleBox(sprite, box, minSize: Vector2.Zero);

        // If the whole sprite is smaller than its borders, scale the borders down.
        var layoutSize = new Vector2(layoutBox.Right - layoutBox.Left, layoutBox.Top - layoutBox.Bottom);
        var borderScale = Vector2.Min(Vector2.One, layoutSize / Vector2.Max(lowerLeftBorders + upperRightBorders, Vector2.One));

        float pixelsPerUnit = (float)info.PixelRect.Width / Math.Max(info.Width, 1);
        var lowerLeftSize = lowerLeftBorders * borderScale;
        var upperRightSize = upperRightBorders * borderScale;
        var lowerLeftUvSize = lowerLeftBorders * pixelsPerUnit * uvPerPixel;
        var upperRightUvSize = upperRightBorders * pixelsPerUnit * uvPerPixel;

        // The edges of the three columns and rows: first on the screen, then in the texture.
        Span<float> xs = [layoutBox.Left, layoutBox.Left + lowerLeftSize.X, layoutBox.Right - upperRightSize.X, layoutBox.Right];
        Span<float> ys = [layoutBox.Top, layoutBox.Top - upperRightSize.Y, layoutBox.Bottom + lowerLeftSize.Y, layoutBox.Bottom];
        Span<float> us = [uv.Left, uv.Left + lowerLeftUvSize.X, uv.Right - upperRightUvSize.X, uv.Right];
        Span<float> vs = [uv.Top, uv.Top + upperRightUvSize.Y, uv.Bottom - lowerLeftUvSize.Y, uv.Bottom];

        for (int row = 0; row < 3; row++)
        {
            for (int column = 0; column < 3; column++)
            {
                var patch = new Edges(xs[column], ys[row], xs[column + 1], ys[row + 1]);
                var patchUv = new Edges(us[column], vs[row], us[column + 1], vs[row + 1]);
                Add(texture, patch, patchUv, clip: visibleBox);
            }
        }
    }

    /// <summary>Returns the edges of a widget, relative to its center.</summary>
    static Edges GetBox(Widget widget)
    {
        var half = new Vector2(widget.Width, widget.Height) / 2;
        return new Edges(Left: -half.X, Top: half.Y, Right: half.X, Bottom: -half.Y);
    }

    /// <summary>Returns the area of a box on the screen.</summary>
    float GetScreenArea(Edges box) =>
        (box.Right - box.Left) * (box.Top - box.Bottom) * Right.Length() * Up.Length();

    /// <summary>Returns the filled part of a gauge, or the whole box of any other widget.</summary>
    // Without inlining, returning the edges through memory slows down drawing.
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static Edges GetVisibleBox(Widget widget, Edges box, Vector2 minSize)
    {
        if (widget.IsFullyVisible)
            return box;

        var (fraction, from) = widget.VisiblePart;
        float width = MathF.Max((box.Right - box.Left) * fraction, minSize.X);
        float height = MathF.Max((box.Top - box.Bottom) * fraction, minSize.Y);
        return from switch
        {
            Side.Left => box with { Right = box.Left + width },
            Side.Right => box with { Left = box.Right - width },
            Side.Bottom => box with { Top = box.Bottom + height },
            _ => box with { Bottom = box.Top - height },
        };
    }

    /// <summary>Converts a horizontal strip of the image from fractions (0 to 1) to widget coordinates.</summary>
    static Edges GetBandBox(Edges band, Edges box)
    {
        float width = box.Right - box.Left;
        float height = box.Top - box.Bottom;
        return new Edges(
            Left: box.Left + band.Left * width,
            Top: box.Top - band.Top * height,
            Right: box.Left + band.Right * width,
            Bottom: box.Top - band.Bottom * height);
    }

    static Edges Intersect(Edges a, Edges b) => new(
        Left: MathF.Max(a.Left, b.Left),
        Top: MathF.Min(a.Top, b.Top),
        Right: MathF.Min(a.Right, b.Right),
        Bottom: MathF.Max(a.Bottom, b.Bottom));

    /// <summary>Adds the part of a box that is inside the clip rectangle.</summary>
    void Add(Texture2D texture, Edges box, Edges uv, Edges clip)
    {
        var visible = Intersect(box, clip);
        var size = new Vector2(visible.Right - visible.Left, visible.Top - visible.Bottom);
        if (size.X <= 0 || size.Y <= 0)
            return;

        if (visible != box)
            uv = CropUv(uv, box, visible);
        Canvas.Add(texture, Center + Right * visible.Left + Up * visible.Bottom, Right * size.X, Up * size.Y, uv, Color);
    }

    /// <summary>Returns the texture coordinates of the visible part of a box.</summary>
    // Without inlining, returning the edges through memory slows down drawing.
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static Edges CropUv(Edges uv, Edges box, Edges visible)
    {
        float uPerUnit = (uv.Right - uv.Left) / (box.Right - box.Left);
        float vPerUnit = (uv.Bottom - uv.Top) / (box.Top - box.Bottom);
        return new Edges(
            Left: uv.Left + (visible.Left - box.Left) * uPerUnit,
            Top: uv.Top + (box.Top - visible.Top) * vPerUnit,
            Right: uv.Right - (box.Right - visible.Right) * uPerUnit,
            Bottom: uv.Bottom - (visible.Bottom - box.Bottom) * vPerUnit);
    }
}
