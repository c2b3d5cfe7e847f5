namespace Platform;

/// <summary>What a <see cref="Mesh"/> is covered with.</summary>
public sealed class Material
{
    public Texture Texture { get; set; }

    public Color Color { get; set; } = new(1, 1, 1);
}
