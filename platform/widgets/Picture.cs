namespace Platform;

/// <summary>Shows a texture or a part of it.</summary>
public sealed class Picture : Widget
{
    Texture? texture;

    public Texture? Texture
    {
        get => texture;
        set
        {
            texture = value;
            if (Self?.Scene != null)
                texture?.Prepare();
        }
    }

    /// <summary>
    /// The part to show, as fractions of the texture from the lower left. The texture repeats outside 0 to 1, and a
    /// negative size mirrors it.
    /// </summary>
    public Rect Uv { get; set; } = new(0, 0, 1, 1);

    internal override Texture? SourceTexture => texture;

    private protected override (int Width, int Height) NaturalSize =>
        Texture == null ? (0, 0) : (Texture.Width, Texture.Height);
}
