using System.Numerics;

namespace Platform;

/// <summary>A picture in an atlas, measured in units.</summary>
public sealed class SpriteInfo
{
    Vector4[]? bands;

    public string Name { get; internal init; }

    public int Width { get; internal init; }

    public int Height { get; internal init; }

    /// <summary>The place in the atlas texture, in pixels from the top left.</summary>
    internal (int X, int Y, int Width, int Height) PixelRect { get; init; }

    /// <summary>The parts that keep their size when the sprite is stretched, in units.</summary>
    internal (int Left, int Right, int Bottom, int Top) Border { get; init; }

    /// <summary>Where it shows something; see <see cref="Coverage"/>.</summary>
    internal Vector4[]? GetBands(Texture atlas) =>
        bands ??= atlas.Coverage?.GetBands(PixelRect.X, PixelRect.Y, PixelRect.Width, PixelRect.Height);
}
