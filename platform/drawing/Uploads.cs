using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>Brings textures to the graphics device: one a frame ahead of their time, and at once what is drawn already.</summary>
static class Uploads
{
    static readonly Queue<Texture> Coming = [];

    /// <summary>The texture will be drawn soon, and is being decoded.</summary>
    internal static void Expect(Texture texture) => Coming.Enqueue(texture);

    /// <summary>Once a frame: a large picture takes too long to let several come at once.</summary>
    internal static void TakeNext(GraphicsDevice device)
    {
        while (Coming.TryPeek(out var texture) && !texture.IsDecoding)
        {
            Coming.Dequeue();
            if (!texture.IsDecoded)
                continue;
            Get(texture, device);
            return;
        }
    }

    internal static Texture2D Get(Texture texture, GraphicsDevice device)
    {
        if (texture.Uploaded is Texture2D { IsDisposed: false } known)
            return known;
        var made = new Texture2D(device, texture.PixelWidth, texture.PixelHeight, mipmap: true, SurfaceFormat.Color);
        byte[][] levels = texture.TakeLevels();
        for (int level = 0; level < levels.Length; level++)
            made.SetData(level, null, levels[level], 0, levels[level].Length);
        texture.Uploaded = made;
        return made;
    }
}
