namespace Platform;

/// <summary>A flat image drawn with a material.</summary>
public sealed class Mesh : Widget
{
    public Material Material { get; set; } = new();

    internal override Texture? SourceTexture => Material?.Texture;

    private protected override (int Width, int Height) NaturalSize =>
        Material?.Texture == null ? (0, 0) : (Material.Texture.Width, Material.Texture.Height);
}
