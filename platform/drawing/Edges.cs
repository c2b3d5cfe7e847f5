namespace Platform;

/// <summary>The edges of a rectangle. The y axis points up in widgets and down in textures.</summary>
readonly record struct Edges(float Left, float Top, float Right, float Bottom);
