using System.Numerics;
using System.Runtime.InteropServices;

namespace Platform;

/// <summary>A picture. Its size is known at once; its pixels are decoded on another thread as soon as something shows it.</summary>
public sealed class Texture : EngineObject
{
    readonly string name;
    readonly Png? file;
    readonly Cover? cover;
    Task<Mipmaps>? decoding;
    Vector4[]? bands;

    Texture(string name, byte[] bytes, bool owned, Cover? cover = null)
    {
        (this.name, Owned, this.cover) = (name, owned, cover);
        file = Png.Open(bytes);
        if (file == null)
            Log.Line($"{name} is no PNG picture.");
        PixelWidth = file?.Width ?? 1;
        PixelHeight = file?.Height ?? 1;
        int scale = name.EndsWith("@2x.png", StringComparison.Ordinal) ? 2 : 1;
        Width = Math.Max(PixelWidth / scale, 1);
        Height = Math.Max(PixelHeight / scale, 1);
    }

    /// <summary>The file's width, or half of it when its name marks it as twice as sharp.</summary>
    public int Width { get; }

    public int Height { get; }

    /// <summary>Made by code and freed by it; pictures of the content are shared and free themselves.</summary>
    public bool Owned { get; }

    internal int PixelWidth { get; }

    internal int PixelHeight { get; }

    /// <summary>Nothing shines through any pixel. Known once it is decoded.</summary>
    internal bool IsOpaque { get; private set; }

    /// <summary>Known once it is decoded, unless the picture is opaque.</summary>
    internal Coverage? Coverage { get; private set; }

    /// <summary>The bands that show something of the whole picture.</summary>
    internal Vector4[]? Bands => bands ??= Coverage?.GetBands(0, 0, PixelWidth, PixelHeight);

    /// <summary>What the drawing keeps of the texture on the graphics device; freed with the texture.</summary>
    internal IDisposable? Uploaded { get; set; }

    /// <summary>The number of the picture of the whole screen in which it was drawn last.</summary>
    internal int LastDrawnFrame { get; set; }

    internal bool IsDecoding => decoding is { IsCompleted: false };

    /// <summary>Its pixels wait to be taken.</summary>
    internal bool IsDecoded => decoding is { IsCompleted: true };

    /// <summary>A new picture from the bytes of an image file; 1 x 1 when they are none.</summary>
    /// <param name="cover">What always lies over it: nothing is left below, so that both can fade as one picture.</param>
    public static Texture FromImage(byte[] file, Cover? cover = null)
    {
        var texture = new Texture("A picture made by code", file, owned: true, cover);
        texture.Prepare();
        return texture;
    }

    /// <summary>Frees an owned picture.</summary>
    public void End()
    {
        if (Owned)
            Free();
    }

    /// <summary>Frees the texture whoever owns it.</summary>
    internal void Free()
    {
        IsDestroyed = true;
        // The collector does not see how much memory the pixels take, and would leave them for long.
        decoding?.ContinueWith(static done => done.Result.Dispose(), TaskContinuationOptions.OnlyOnRanToCompletion);
        decoding = null;
        Unload();
    }

    /// <summary>Takes it off the graphics device until it is drawn again.</summary>
    internal void Unload()
    {
        Uploaded?.Dispose();
        Uploaded = null;
    }

    /// <summary>Begins to decode what will be drawn soon.</summary>
    internal void Prepare()
    {
        if (decoding != null || Uploaded != null || IsDestroyed || file == null || !Device.HasWindow)
            return;
        decoding = Task.Run(Decode);
        Uploads.Enqueue(this);
    }

    internal static Texture FromContent(string name, byte[] file) => new(name, file, owned: false);

    /// <summary>
    /// The pixels for the graphics device and their smaller copies, from the top left, the colours multiplied by alpha.
    /// They are not kept: upload them once and free them. A damaged file gives a clear picture and a line in the log.
    /// </summary>
    internal Mipmaps TakeMipmaps()
    {
        try
        {
            if (file != null)
                return decoding?.GetAwaiter().GetResult() ?? Decode();
        }
        catch (Exception e) when (e is IOException or InvalidDataException or ArgumentException)
        {
            Log.Line($"{name} is damaged: {e.Message}");
        }
        finally
        {
            decoding = null;
        }
        return new Mipmaps(PixelWidth, PixelHeight);
    }

    Mipmaps Decode()
    {
        var mipmaps = new Mipmaps(PixelWidth, PixelHeight);
        file!.Decode(mipmaps[0]);
        if (cover?.Picture.file is { } coverFile)
            EraseCovered(mipmaps[0], coverFile, cover.X, cover.Y);
        IsOpaque = HasOnlyOpaquePixels(mipmaps[0]);
        Coverage = IsOpaque ? null : new Coverage(mipmaps[0], PixelWidth, PixelHeight);
        mipmaps.Generate();
        return mipmaps;
    }

    /// <summary>Leaves a rim below the edge of what lies above, so that no gap shows between them at any size.</summary>
    void EraseCovered(Span<byte> pixels, Png coverFile, int left, int top)
    {
        const int Edge = 4;
        byte[] coverPixels = new byte[coverFile.Width * coverFile.Height * 4];
        coverFile.Decode(coverPixels);
        var colors = MemoryMarshal.Cast<byte, uint>(pixels);
        for (int y = Math.Max(Edge, -top); y < Math.Min(coverFile.Height - Edge, PixelHeight - top); y++)
        {
            for (int x = Math.Max(Edge, -left); x < Math.Min(coverFile.Width - Edge, PixelWidth - left); x++)
            {
                if (Covers(x - Edge, y - Edge) && Covers(x + Edge, y - Edge) && Covers(x - Edge, y + Edge) && Covers(x + Edge, y + Edge))
                    colors[((top + y) * PixelWidth) + left + x] = 0;
            }
        }

        bool Covers(int x, int y) => coverPixels[(((y * coverFile.Width) + x) * 4) + 3] == byte.MaxValue;
    }

    static bool HasOnlyOpaquePixels(ReadOnlySpan<byte> pixels)
    {
        foreach (uint pixel in MemoryMarshal.Cast<byte, uint>(pixels))
        {
            if (pixel >> 24 != byte.MaxValue)
                return false;
        }
        return true;
    }

    /// <param name="X">Its left edge, in pixels from that of the picture below.</param>
    /// <param name="Y">Its upper edge.</param>
    public sealed record Cover(Texture Picture, int X, int Y);
}
