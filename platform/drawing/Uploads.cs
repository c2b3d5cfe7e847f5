using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>Brings textures to the graphics device when they are first drawn.</summary>
static class Uploads
{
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
