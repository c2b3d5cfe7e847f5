using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>
/// A glyph in a texture. Left, Top, Width and Height are in pixels relative to the baseline, with y pointing down.
/// </summary>
readonly record struct CachedGlyph(Texture2D Texture, Edges Uv, int Left, int Top, int Width, int Height);
