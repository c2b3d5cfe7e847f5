namespace Platform;

/// <summary>The edges of a rectangle: of a widget, where y points up, or in a texture, where it points down.</summary>
readonly record struct Edges(float Left, float Top, float Right, float Bottom);
