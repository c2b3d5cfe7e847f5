using Microsoft.Xna.Framework.Graphics;
using Rectangle = Microsoft.Xna.Framework.Rectangle;

namespace Platform;

/// <summary>Brings textures to the graphics device: one a frame ahead of their time, and at once what is drawn already.</summary>
static class Uploads
{
    /// <summary>Pixels pass through here on their way to the device, which takes only arrays.</summary>
    static readonly byte[] Passage = new byte[512 * 1024];

    static readonly Queue<Texture> Coming = [];
    static readonly List<WeakReference<Texture>> Uploaded = [];

    internal static bool IsBusy => Coming.Count > 0;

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
        texture.SeenIn = Screen.Drawn;
        if (texture.Uploaded is Texture2D { IsDisposed: false } known)
            return known;
        var made = new Texture2D(device, texture.PixelWidth, texture.PixelHeight, mipmap: true, SurfaceFormat.Color);
        using var levels = texture.TakeLevels();
        for (int level = 0; level < levels.Count; level++)
            Send(levels[level], level, levels.SizeOf(level), made);
        texture.Uploaded = made;
        Uploaded.Add(new WeakReference<Texture>(texture));
        return made;
    }

    /// <summary>Frees the device of what was in none of the last pictures of the screen.</summary>
    internal static void PutAway(int unseen)
    {
        foreach (var reference in Uploaded)
        {
            if (reference.TryGetTarget(out var texture) && texture.SeenIn < Screen.Drawn - unseen)
                texture.PutAway();
        }
        Uploaded.RemoveAll(static reference => !reference.TryGetTarget(out var texture) || texture.Uploaded == null);
    }

    static void Send(ReadOnlySpan<byte> pixels, int level, (int Width, int Height) size, Texture2D target)
    {
        int row = pixels.Length / size.Height;
        int most = Passage.Length / row;
        for (int y = 0; y < size.Height; y += most)
        {
            int rows = Math.Min(most, size.Height - y);
            pixels.Slice(y * row, rows * row).CopyTo(Passage);
            target.SetData(level, new Rectangle(0, y, size.Width, rows), Passage, 0, rows * row);
        }
    }
}
