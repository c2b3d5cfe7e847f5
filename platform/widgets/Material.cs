namespace Platform;

/// <summary>Texture and color of a <see cref="Mesh"/>.</summary>
public sealed class Material
{
    public Texture Texture { get; set; }

    public Color Color { get; set; } = new(1, 1, 1);
}
