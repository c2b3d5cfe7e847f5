using Microsoft.Xna.Framework.Graphics;
using Rectangle = Microsoft.Xna.Framework.Rectangle;

namespace Platform;

/// <summary>
/// Uploads textures to the graphics device: one per frame in advance, or immediately if they are needed for drawing.
/// </summary>
static class TextureUploader
{
    /// <summary>Buffer for copying pixels out of native memory, because textures accept only arrays.</summary>
    static readonly byte[] StagingBuffer = new byte[512 * 1024];

    static readonly Queue<Texture> Pending = [];
    static readonly List<WeakReference<Texture>> UploadedTextures = [];

    internal static bool IsBusy => Pending.Count > 0;

    /// <summary>Queues a texture for upload, so that it is ready when it is first drawn.</summary>
    internal static void Enqueue(Texture texture) => Pending.Enqueue(texture);

    /// <summary>
    /// Uploads the next texture that has been decoded. Called once per frame, because uploading several large textures
    /// at once would cause a stutter.
    /// </summary>
    internal static void UploadNext(GraphicsDevice device)
    {
        while (Pending.TryPeek(out var texture) && !texture.IsDecoding)
        {
            Pending.Dequeue();
            if (texture.IsDecoded)
            {
                GetOrUpload(texture, device);
                return;
            }
        }
    }

    /// <summary>Returns the texture on the graphics device. Uploads it if necessary.</summary>
    internal static Texture2D GetOrUpload(Texture texture, GraphicsDevice device)
    {
        texture.LastDrawnFrame = Screen.Drawn;
        if (texture.GpuTexture is Texture2D { IsDisposed: false } existing)
            return existing;

        var uploaded = new Texture2D(device, texture.PixelWidth, texture.PixelHeight, mipmap: true, SurfaceFormat.Color);
        using var levels = texture.TakeMipmaps();

        for (int level = 0; level < levels.Count; level++)
            CopyPixels(levels[level], level, levels.GetSize(level), uploaded);

        texture.GpuTexture = uploaded;
        UploadedTextures.Add(new WeakReference<Texture>(texture));
        return uploaded;
    }

    /// <summary>
    /// Frees the graphics memory of textures that haven't been drawn in the last <paramref name="frames"/> frames.
    /// </summary>
    internal static void UnloadUnused(int frames)
    {
        int oldestFrameToKeep = Screen.Drawn - frames;
        foreach (var reference in UploadedTextures)
        {
            if (reference.TryGetTarget(out var texture) && texture.LastDrawnFrame < oldestFrameToKeep)
                texture.Unload();
        }

        UploadedTextures.RemoveAll(static reference => !reference.TryGetTarget(out var texture) || texture.GpuTexture == null);
    }

    static void CopyPixels(ReadOnlySpan<byte> pixels, int level, (int Width, int Height) size, Texture2D target)
    {
        int bytesPerRow = pixels.Length / size.Height;
        int maxRows = StagingBuffer.Length / bytesPerRow;

        for (int y = 0; y < size.Height; y += maxRows)
        {
            int rows = Math.Min(maxRows, size.Height - y);
            pixels.Slice(y * bytesPerRow, rows * bytesPerRow).CopyTo(StagingBuffer);
            target.SetData(level, new Rectangle(0, y, size.Width, rows), StagingBuffer, 0, rows * bytesPerRow);
        }
    }
}
