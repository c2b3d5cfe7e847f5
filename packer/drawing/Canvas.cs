using SkiaSharp;

namespace Velmira.Packer;

/// <summary>Renders drawings to bitmaps and saves them as PNG.</summary>
public static class Canvas
{
    public static SKBitmap Draw(int width, int height, float scale, Action<SKCanvas> draw)
    {
        var bitmap = new SKBitmap(new SKImageInfo((int)MathF.Round(width * scale), (int)MathF.Round(height * scale), SKColorType.Rgba8888, SKAlphaType.Premul));
        using var canvas = new SKCanvas(bitmap);
        canvas.Clear(SKColors.Transparent);
        canvas.Scale(scale);
        draw(canvas);
        return bitmap;
    }

    public static SKBitmap Draw(SvgImage drawing, float scale) => Draw(drawing.Width, drawing.Height, scale, c => drawing.Draw(c));

    public static void Save(SKBitmap bitmap, string file) => File.WriteAllBytes(file, EncodePng(bitmap));

    public static byte[] EncodePng(SKBitmap bitmap)
    {
        using SKPixmap pixels = bitmap.PeekPixels();
        // PNG filters are made for photos. Drawings compress better without them.
        using SKData? data = pixels.Encode(new SKPngEncoderOptions(SKPngEncoderFilterFlags.None, 9));
        return data?.ToArray() ?? throw new IOException("Could not encode a picture as PNG.");
    }
}
