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
        AddBands(texture, half, uv, GetFill(widget, half, Vector2.Zero).Cut, bands);
    }

    internal void Draw(Sprite sprite, SpriteInfo info, Texture2D texture)
    {
        var pixels = info.PixelRect;
        var unit = new Vector2(1f / texture.Width, 1f / texture.Height);
        var from = new Vector2(pixels.X, pixels.Y) * unit;
        var to = from + new Vector2(pixels.Width, pixels.Height) * unit;
        var half = new Vector2(sprite.Width, sprite.Height) / 2;
        var border = info.Border;
        var low = new Vector2(border.Left, border.Bottom);
        var high = new Vector2(border.Right, border.Top);
        bool whole = sprite.VisiblePart.Length >= 1;
        if (low + high == Vector2.Zero || (whole && sprite.Width == info.Width && sprite.Height == info.Height))
        {
            AddBands(texture, half, new Vector4(from, to.X, to.Y), GetFill(sprite, half, Vector2.Zero).Cut, info.GetBands(sprite.Atlas.Texture));
            return;
        }
        // If the borders don't fit into the box, scale them down.
        var (box, cut) = GetFill(sprite, half, low + high);
        var room = new Vector2(box.Z - box.X, box.W - box.Y);
        var squeeze = Vector2.Min(Vector2.One, room / Vector2.Max(low + high, Vector2.One));
        float scale = (float)pixels.Width / Math.Max(info.Width, 1);
        Span<float> xs = [box.X, box.X + low.X * squeeze.X, box.Z - high.X * squeeze.X, box.Z];
        Span<float> ys = [box.W, box.W - high.Y * squeeze.Y, box.Y + low.Y * squeeze.Y, box.Y];
        Span<float> us = [from.X, from.X + low.X * scale * unit.X, to.X - high.X * scale * unit.X, to.X];
        Span<float> vs = [from.Y, from.Y + high.Y * scale * unit.Y, to.Y - low.Y * scale * unit.Y, to.Y];
        for (int y = 0; y < 3; y++)
        {
            for (int x = 0; x < 3; x++)
            {
                Add(texture, new Vector4(xs[x], ys[y + 1], xs[x + 1], ys[y]),
                    new Vector4(us[x], vs[y], us[x + 1], vs[y + 1]), cut);
            }
        }
    }

    /// <summary>
    /// Returns the box of a gauge's fill and the visible part of that box, each as (left, bottom, right, top). The box
    /// is never smaller than the rounded ends of the image, which are cut off instead of squeezed.
    /// </summary>
    static (Vector4 Box, Vector4 Cut) GetFill(Widget widget, Vector2 half, Vector2 minSize)
    {
        var whole = new Vector4(-half, half.X, half.Y);
        var (part, from) = widget.VisiblePart;
        if (part >= 1)
            return (whole, whole);
        return (Shorten(whole, from, part, minSize), Shorten(whole, from, part, Vector2.Zero));
    }

    static Vector4 Shorten(Vector4 whole, Side from, float fraction, Vector2 minSize)
    {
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

    void AddBands(Texture2D texture, Vector2 half, Vector4 uv, Vector4 visible, Vector4[]? bands)
    {
        const float WorthIt = 200 * 200;
        var box = new Vector4(-half, half.X, half.Y);
        if (bands == null || 4 * half.X * half.Y * Right.Length() * Up.Length() < WorthIt)
        {
            Add(texture, box, uv, visible);
            return;
        }
        foreach (var band in bands)
        {
            var seen = new Vector4(
                box.X + (band.X * 2 * half.X), box.W - (band.W * 2 * half.Y), box.X + (band.Z * 2 * half.X), box.W - (band.Y * 2 * half.Y));
            Add(texture, box, uv, new Vector4(
                MathF.Max(visible.X, seen.X), MathF.Max(visible.Y, seen.Y), MathF.Min(visible.Z, seen.Z), MathF.Min(visible.W, seen.W)));
        }
    }

    void Add(Texture2D texture, Vector4 box, Vector4 uv, Vector4 visible)
    {
        float left = MathF.Max(box.X, visible.X);
        float bottom = MathF.Max(box.Y, visible.Y);
        float right = MathF.Min(box.Z, visible.Z);
        float top = MathF.Min(box.W, visible.W);
        if (right <= left || top <= bottom)
            return;
        if (left != box.X || right != box.Z || bottom != box.Y || top != box.W)
        {
            float perX = (uv.Z - uv.X) / (box.Z - box.X);
            float perY = (uv.W - uv.Y) / (box.W - box.Y);
            uv = new Vector4(
                uv.X + (left - box.X) * perX, uv.Y + (box.W - top) * perY,
                uv.Z - (box.Z - right) * perX, uv.W - (bottom - box.Y) * perY);
        }
        Canvas.Add(texture, Center + Right * left + Up * bottom, Right * (right - left), Up * (top - bottom), uv, Color);
    }
}
