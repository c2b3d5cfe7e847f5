namespace Platform;

/// <summary>A flat picture with a material of its own.</summary>
public sealed class Mesh : Widget
{
    public Material Material { get; set; } = new();
}
