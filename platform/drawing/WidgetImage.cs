using System.Numerics;
using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>Draws a widget's image: in one piece, as a nine-patch, or only the filled part of a gauge.</summary>
/// <param name="Center">Center of the widget, in screen coordinates.</param>
readonly record struct WidgetImage(Canvas Canvas, Vector2 Center, Vector2 Right, Vector2 Up, uint Color)
{
    /// <param name="bands">The parts of the image that aren't fully transparent, or null to draw all of it.</param>
    internal void Draw(Widget widget, Vector4 uv, Texture2D texture, Vector4[]? bands = null)
    {
        var half = new Vector2(widget.Width, widget.Height) / 2;
        AddBands(texture, half, uv, GetVisibleBox(widget, minSize: Vector2.Zero), bands);
    }

    internal void DrawSprite(Sprite sprite, SpriteInfo info, Texture2D texture)
    {
        var pixels = info.PixelRect;
        var uvPerPixel = new Vector2(1f / texture.Width, 1f / texture.Height);
        var from = new Vector2(pixels.X, pixels.Y) * uvPerPixel;
        var to = from + new Vector2(pixels.Width, pixels.Height) * uvPerPixel;
        var border = info.Border;
        bool hasBorder = border.Left + border.Right != 0 || border.Bottom + border.Top != 0;
        bool isNaturalSize = sprite.Width == info.Width && sprite.Height == info.Height;
        if (!hasBorder || (isNaturalSize && sprite.VisiblePart.Length >= 1))
            Draw(sprite, new Vector4(from, to.X, to.Y), texture, info.GetBands(sprite.Atlas.Texture));
        else
            DrawNinePatch(sprite, info, texture, from, to);
    }

    /// <param name="from">Upper left corner of the image in the texture, from 0 to 1.</param>
    /// <param name="to">Lower right corner of the image in the texture, from 0 to 1.</param>
    void DrawNinePatch(Sprite sprite, SpriteInfo info, Texture2D texture, Vector2 from, Vector2 to)
    {
        var uvPerPixel = new Vector2(1f / texture.Width, 1f / texture.Height);
        var lowBorders = new Vector2(info.Border.Left, info.Border.Bottom);
        var highBorders = new Vector2(info.Border.Right, info.Border.Top);
        // The rounded ends of a gauge's fill keep their shape. If the fill is too short for both, they are cut off.
        var box = GetVisibleBox(sprite, minSize: lowBorders + highBorders);
        var visible = GetVisibleBox(sprite, minSize: Vector2.Zero);
        // If the borders don't fit into the box, scale them down.
        var boxSize = new Vector2(box.Z - box.X, box.W - box.Y);
        var borderScale = Vector2.Min(Vector2.One, boxSize / Vector2.Max(lowBorders + highBorders, Vector2.One));
        float pixelsPerUnit = (float)info.PixelRect.Width / Math.Max(info.Width, 1);
        var lowSize = lowBorders * borderScale;
        var highSize = highBorders * borderScale;
        var lowUvSize = lowBorders * pixelsPerUnit * uvPerPixel;
        var highUvSize = highBorders * pixelsPerUnit * uvPerPixel;
        Span<float> xs = [box.X, box.X + lowSize.X, box.Z - highSize.X, box.Z];
        Span<float> ys = [box.W, box.W - highSize.Y, box.Y + lowSize.Y, box.Y];
        Span<float> us = [from.X, from.X + lowUvSize.X, to.X - highUvSize.X, to.X];
        Span<float> vs = [from.Y, from.Y + highUvSize.Y, to.Y - lowUvSize.Y, to.Y];
        for (int y = 0; y < 3; y++)
        {
            for (int x = 0; x < 3; x++)
            {
                Add(texture, new Vector4(xs[x], ys[y + 1], xs[x + 1], ys[y]),
                    new Vector4(us[x], vs[y], us[x + 1], vs[y + 1]), visible);
            }
        }
    }

    /// <summary>
    /// Returns the filled part of a gauge, or the whole box of any other widget, as (left, bottom, right, top).
    /// </summary>
    static Vector4 GetVisibleBox(Widget widget, Vector2 minSize)
    {
        var half = new Vector2(widget.Width, widget.Height) / 2;
        var whole = new Vector4(-half, half.X, half.Y);
        var (fraction, from) = widget.VisiblePart;
        if (fraction >= 1)
            return whole;
        float width = MathF.Max((whole.Z - whole.X) * fraction, minSize.X);
        float height = MathF.Max((whole.W - whole.Y) * fraction, minSize.Y);
        return from switch
        {
            Side.Left => whole with { Z = whole.X + width },
            Side.Right => whole with { X = whole.Z - width },
            Side.Bottom => whole with { W = whole.Y + height },
            _ => whole with { Y = whole.W - height },
        };
    }

    /// <summary>Adds the image without its fully transparent parts.</summary>
    void AddBands(Texture2D texture, Vector2 half, Vector4 uv, Vector4 visible, Vector4[]? bands)
    {
        // Smaller images are drawn faster in one piece.
        const float MinArea = 200 * 200;
        var box = new Vector4(-half, half.X, half.Y);
        if (bands == null || 4 * half.X * half.Y * Right.Length() * Up.Length() < MinArea)
        {
            Add(texture, box, uv, visible);
            return;
        }
        foreach (var band in bands)
        {
            float left = box.X + (band.X * 2 * half.X);
            float bottom = box.W - (band.W * 2 * half.Y);
            float right = box.X + (band.Z * 2 * half.X);
            float top = box.W - (band.Y * 2 * half.Y);
            var visibleBand = new Vector4(
                MathF.Max(visible.X, left), MathF.Max(visible.Y, bottom), MathF.Min(visible.Z, right), MathF.Min(visible.W, top));
            Add(texture, box, uv, visibleBand);
        }
    }

    /// <summary>Adds the visible part of a box. Boxes are given as (left, bottom, right, top).</summary>
    void Add(Texture2D texture, Vector4 box, Vector4 uv, Vector4 visible)
    {
        float left = MathF.Max(box.X, visible.X);
        float bottom = MathF.Max(box.Y, visible.Y);
        float right = MathF.Min(box.Z, visible.Z);
        float top = MathF.Min(box.W, visible.W);
        if (right <= left || top <= bottom)
            return;
        bool isCropped = left != box.X || right != box.Z || bottom != box.Y || top != box.W;
        if (isCropped)
        {
            float uPerUnit = (uv.Z - uv.X) / (box.Z - box.X);
            float vPerUnit = (uv.W - uv.Y) / (box.W - box.Y);
            uv = new Vector4(
                uv.X + (left - box.X) * uPerUnit, uv.Y + (box.W - top) * vPerUnit,
                uv.Z - (box.Z - right) * uPerUnit, uv.W - (bottom - box.Y) * vPerUnit);
        }
        Canvas.Add(texture, Center + Right * left + Up * bottom, Right * (right - left), Up * (top - bottom), uv, Color);
    }
}
