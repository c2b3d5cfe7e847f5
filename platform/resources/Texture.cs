using System.Runtime.InteropServices;

namespace Platform;

/// <summary>
/// An image. Its size is available immediately. The pixels are decoded on another thread when they are first needed.
/// </summary>
public sealed class Texture : EngineObject
{
    readonly string name;
    readonly Png? file;
    readonly Cover? cover;
    Task<Mipmaps>? decodingTask;
    Edges[]? visibleBands;

    Texture(string name, byte[] bytes, bool isOwned, Cover? cover = null)
    {
        this.name = name;
        this.cover = cover;
        Owned = isOwned;

        file = Png.Open(bytes);
        if (file == null)
            Log.Line($"{name} isn't a supported PNG image.");

        PixelWidth = file?.Width ?? 1;
        PixelHeight = file?.Height ?? 1;
        int scale = name.EndsWith("@2x.png", StringComparison.Ordinal) ? 2 : 1;
        Width = Math.Max(PixelWidth / scale, 1);
        Height = Math.Max(PixelHeight / scale, 1);
    }

    /// <summary>Width in units. Files marked with "@2x" have two pixels per unit.</summary>
    public int Width { get; }

    public int Height { get; }

    /// <summary>
    /// Whether the texture was created by code, which must then free it. Textures from the content are shared and freed
    /// automatically.
    /// </summary>
    public bool Owned { get; }

    internal int PixelWidth { get; }

    internal int PixelHeight { get; }

    /// <summary>Whether all pixels are opaque. Set after decoding.</summary>
    internal bool IsOpaque { get; private set; }

    /// <summary>The parts that aren't fully transparent. Set after decoding, unless the texture is opaque.</summary>
    internal Coverage? Coverage { get; private set; }

    /// <summary>The parts of the whole image that aren't fully transparent, or null if they aren't known.</summary>
    internal Edges[]? VisibleBands => visibleBands ??= Coverage?.GetBands(0, 0, PixelWidth, PixelHeight);

    /// <summary>The texture on the graphics device, or null. Freed together with this object.</summary>
    internal IDisposable? GpuTexture { get; set; }

    /// <summary>Value of <see cref="Screen.Drawn"/> when the texture was last drawn.</summary>
    internal int LastDrawnFrame { get; set; }

    internal bool IsDecoding => decodingTask is { IsCompleted: false };

    /// <summary>Whether the pixels are ready for <see cref="TakeMipmaps"/>.</summary>
    internal bool IsDecoded => decodingTask is { IsCompleted: true };

    /// <summary>Creates a texture from a PNG file. If the data isn't a supported image, the size is 1 × 1.</summary>
    /// <param name="cover">
    /// An image that is always drawn over part of this one. The covered part is erased, so that it doesn't show through
    /// when both fade out.
    /// </param>
    public static Texture FromImage(byte[] file, Cover? cover = null)
    {
        var texture = new Texture("A picture created by code", file, isOwned: true, cover);
        texture.Prepare();
        return texture;
    }

    /// <summary>Frees the texture, unless it is a shared one from the content.</summary>
    public void End()
    {
        if (Owned)
            Free();
    }

    /// <summary>Frees the texture, even if it is a shared one from the content.</summary>
    internal void Free()
    {
        IsDestroyed = true;
        // The GC doesn't see the native memory of the pixels, so free it explicitly.
        decodingTask?.ContinueWith(static done => done.Result.Dispose(), TaskContinuationOptions.OnlyOnRanToCompletion);
        decodingTask = null;
        Unload();
    }

    /// <summary>Removes the texture from the graphics device. It is uploaded again when it is next drawn.</summary>
    internal void Unload()
    {
        GpuTexture?.Dispose();
        GpuTexture = null;
    }

    /// <summary>
    /// Starts decoding the texture and queues it for upload, so that it is ready when it is first drawn.
    /// </summary>
    internal void Prepare()
    {
        if (decodingTask != null || GpuTexture != null || IsDestroyed || file == null || !Device.HasWindow)
            return;
        decodingTask = Task.Run(CreateMipmaps);
        TextureUploader.Enqueue(this);
    }

    internal static Texture FromContent(string name, byte[] file) => new(name, file, isOwned: false);

    /// <summary>
    /// Returns the pixels with premultiplied alpha and all mipmap levels. The caller must dispose them. If the file is
    /// corrupted, logs the error and returns transparent pixels.
    /// </summary>
    internal Mipmaps TakeMipmaps()
    {
        try
        {
            if (file != null)
                return decodingTask == null ? CreateMipmaps() : decodingTask.GetAwaiter().GetResult();
        }
        catch (Exception e) when (e is IOException or InvalidDataException or ArgumentException)
        {
            Log.Line($"{name} is corrupted: {e.Message}");
        }
        finally
        {
            decodingTask = null;
        }

        return new Mipmaps(PixelWidth, PixelHeight);
    }

    Mipmaps CreateMipmaps()
    {
        var mipmaps = new Mipmaps(PixelWidth, PixelHeight);
        var pixels = mipmaps[0];
        file!.Decode(pixels);

        if (cover?.Picture.file is { } coverFile)
            EraseCoveredPixels(pixels, coverFile, cover.X, cover.Y);

        FindTransparentParts(pixels);
        mipmaps.Generate();
        return mipmaps;
    }

    /// <summary>Sets <see cref="IsOpaque"/> and <see cref="Coverage"/>.</summary>
    void FindTransparentParts(ReadOnlySpan<byte> pixels)
    {
        IsOpaque = HasOnlyOpaquePixels(pixels);
        Coverage = IsOpaque ? null : new Coverage(pixels, PixelWidth, PixelHeight);
    }

    /// <summary>
    /// Makes the covered part transparent, except for a narrow edge. Without the edge, a gap could appear when the
    /// images are scaled.
    /// </summary>
    void EraseCoveredPixels(Span<byte> pixels, Png coverFile, int left, int top)
    {
        const int Edge = 4;
        byte[] coverPixels = new byte[coverFile.Width * coverFile.Height * 4];
        coverFile.Decode(coverPixels);

        var colors = MemoryMarshal.Cast<byte, uint>(pixels);

        // The part of the cover that is over this image, without the cover's edge.
        int startX = Math.Max(Edge, -left);
        int startY = Math.Max(Edge, -top);
        int endX = Math.Min(coverFile.Width - Edge, PixelWidth - left);
        int endY = Math.Min(coverFile.Height - Edge, PixelHeight - top);

        for (int y = startY; y < endY; y++)
        {
            for (int x = startX; x < endX; x++)
            {
                bool isSurroundedByCover = Covers(x - Edge, y - Edge) && Covers(x + Edge, y - Edge)
                    && Covers(x - Edge, y + Edge) && Covers(x + Edge, y + Edge);
                if (isSurroundedByCover)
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

    /// <summary>An image that covers part of another one.</summary>
    /// <param name="X">Left edge, in pixels from the left edge of the covered texture.</param>
    /// <param name="Y">Top edge, in pixels from the top edge of the covered texture.</param>
    public sealed record Cover(Texture Picture, int X, int Y);
}
