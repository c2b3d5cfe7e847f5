using System.Numerics;
using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>Where a glyph lies in a texture, and where it goes relative to the baseline; in pixels, y down.</summary>
readonly record struct StoredGlyph(Texture2D Texture, Vector4 Uv, int Left, int Top, int Width, int Height);
