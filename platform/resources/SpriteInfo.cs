namespace Platform;

/// <summary>An image in an atlas. Sizes are in scene units, not pixels.</summary>
public sealed class SpriteInfo
{
    Edges[]? visibleBands;

    public string Name { get; internal init; }

    public int Width { get; internal init; }

    public int Height { get; internal init; }

    /// <summary>Position and size in the atlas texture, in pixels from the top left.</summary>
    internal (int X, int Y, int Width, int Height) PixelRect { get; init; }

    /// <summary>Widths of the borders that keep their size when the sprite is stretched, in units.</summary>
    internal (int Left, int Right, int Bottom, int Top) Border { get; init; }

    /// <summary>
    /// Returns the result of <see cref="Coverage.GetBands"/>, or null if the texture is opaque or not decoded yet.
    /// </summary>
    internal Edges[]? GetBands(Texture atlas) =>
        visibleBands ??= atlas.Coverage?.GetBands(PixelRect.X, PixelRect.Y, PixelRect.Width, PixelRect.Height);
}
