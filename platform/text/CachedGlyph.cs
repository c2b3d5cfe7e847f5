using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>
/// A glyph in a texture. Sizes are in pixels. Left and Top are relative to the pen position on the baseline, with y
/// pointing down.
/// </summary>
readonly record struct CachedGlyph(Texture2D Texture, Edges Uv, int Left, int Top, int Width, int Height);
