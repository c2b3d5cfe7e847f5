using System.Numerics;
using Microsoft.Xna.Framework.Graphics;
using Matrix = Microsoft.Xna.Framework.Matrix;
using Rectangle = Microsoft.Xna.Framework.Rectangle;

namespace Platform;

/// <summary>Collects the quads of a frame and redraws the areas that differ from the previous frame.</summary>
sealed class Canvas
{
    static readonly SamplerState ClampSampler = CreateSampler(TextureAddressMode.Clamp);

    static readonly SamplerState RepeatSampler = CreateSampler(TextureAddressMode.Wrap);

    static readonly RasterizerState ClippingRasterizer = new() { CullMode = CullMode.None, ScissorTestEnable = true };

    readonly GraphicsDevice device;
    readonly SpriteEffect effect;
    readonly IndexBuffer indexBuffer;
    QuadList quads = new();
    QuadList previousQuads = new();
    readonly DirtyRects dirtyRects = new();
    readonly List<Rectangle> dirtyPixelRects = [];
    DynamicVertexBuffer vertexBuffer;

    internal Canvas(GraphicsDevice device)
    {
        this.device = device;
        effect = new SpriteEffect(device);
        vertexBuffer = CreateVertexBuffer();
        indexBuffer = CreateIndexBuffer(device);
    }

    /// <summary>Clip rectangle for the quads added from now on, in screen coordinates.</summary>
    internal Rect Clip { get; set; }

    /// <summary>Whether textures repeat beyond their edges. Otherwise they are clamped.</summary>
    internal bool Repeat { get; set; }

    /// <summary>Adds a parallelogram with the given lower left corner and sides.</summary>
    /// <param name="uv">The part of the texture to draw, in texture coordinates (0 to 1).</param>
    internal void Add(Texture2D texture, Vector2 corner, Vector2 right, Vector2 up, in Edges uv, uint color) =>
        quads.Add(texture, Clip, Repeat, corner, right, up, uv, color);

    /// <summary>
    /// Returns the areas that have changed since the previous frame, in pixels of a render target of the given size.
    /// </summary>
    internal List<Rectangle> FindChanges(int width, int height)
    {
        dirtyRects.Clear();
        quads.AddChanges(previousQuads, dirtyRects);

        dirtyPixelRects.Clear();
        for (int i = 0; i < dirtyRects.Count; i++)
            dirtyPixelRects.Add(ToPixels(dirtyRects[i], width, height, margin: 1));
        return dirtyPixelRects;
    }

    /// <summary>Ends the frame, keeping its quads for comparison with the next one.</summary>
    internal void EndFrame()
    {
        (quads, previousQuads) = (previousQuads, quads);
        quads.Clear();
    }

    /// <summary>Discards the quads added so far.</summary>
    internal void Clear() => quads.Clear();

    /// <summary>Redraws the given areas of a render target. The areas and the size are in pixels.</summary>
    internal void Draw(ReadOnlySpan<Rectangle> areas, int width, int height)
    {
        if (vertexBuffer.VertexCount < quads.Vertices.Length)
        {
            vertexBuffer.Dispose();
            vertexBuffer = CreateVertexBuffer();
        }

        vertexBuffer.SetData(quads.Vertices, 0, quads.Count * QuadList.VerticesPerQuad, SetDataOptions.Discard);

        float scale = (float)width / Screen.Width;
        device.Viewport = new Microsoft.Xna.Framework.Graphics.Viewport(0, 0, width, height);
        device.BlendState = BlendState.AlphaBlend;
        device.DepthStencilState = DepthStencilState.None;
        device.RasterizerState = ClippingRasterizer;

        device.SetVertexBuffer(vertexBuffer);
        device.Indices = indexBuffer;

        effect.TransformMatrix = Matrix.CreateScale(scale, -scale, 1) * Matrix.CreateTranslation(0, height, 0);
        effect.CurrentTechnique.Passes[0].Apply();

        foreach (var area in areas)
            DrawArea(area, width, height);
    }

    void DrawArea(Rectangle area, int width, int height)
    {
        foreach (ref readonly var call in quads.Calls)
        {
            var visible = Rectangle.Intersect(ToPixels(call.Bounds, width, height, margin: 1), area);
            visible = Rectangle.Intersect(ToPixels(call.Clip, width, height), visible);
            if (visible.Width <= 0 || visible.Height <= 0)
                continue;

            device.ScissorRectangle = visible;
            device.Textures[0] = call.Texture;
            device.SamplerStates[0] = call.Repeat ? RepeatSampler : ClampSampler;

            const int TrianglesPerQuad = 2;
            device.DrawIndexedPrimitives(
                PrimitiveType.TriangleList,
                baseVertex: call.FirstQuad * QuadList.VerticesPerQuad,
                startIndex: 0,
                primitiveCount: call.QuadCount * TrianglesPerQuad);
        }
    }

    /// <summary>Converts an area of the screen to pixels of a render target, where y points down.</summary>
    /// <param name="margin">Extra pixels on each side, for edges that cover only part of a pixel.</param>
    static Rectangle ToPixels(in Rect area, int width, int height, int margin = 0)
    {
        float scale = (float)width / Screen.Width;
        int left = (int)MathF.Round(area.X * scale) - margin;
        int right = (int)MathF.Round((area.X + area.Width) * scale) + margin;
        int bottom = height - (int)MathF.Round(area.Y * scale) + margin;
        int top = height - (int)MathF.Round((area.Y + area.Height) * scale) - margin;
        return Rectangle.Intersect(new Rectangle(left, top, right - left, bottom - top), new Rectangle(0, 0, width, height));
    }

    /// <summary>Creates the vertex indices of the two triangles in each quad.</summary>
    static IndexBuffer CreateIndexBuffer(GraphicsDevice device)
    {
        ReadOnlySpan<int> corners = [0, 1, 2, 2, 1, 3];
        var order = new ushort[QuadList.MaxQuadsPerCall * corners.Length];
        for (int i = 0; i < order.Length; i++)
        {
            int quad = i / corners.Length;
            order[i] = (ushort)(quad * QuadList.VerticesPerQuad + corners[i % corners.Length]);
        }

        var indices = new IndexBuffer(device, IndexElementSize.SixteenBits, order.Length, BufferUsage.WriteOnly);
        indices.SetData(order);
        return indices;
    }

    static SamplerState CreateSampler(TextureAddressMode addressMode) => new()
    {
        Filter = TextureFilter.LinearMipPoint,
        AddressU = addressMode,
        AddressV = addressMode,
        // Textures are usually drawn at about half their size. The bias keeps them sharp at that size.
        MipMapLevelOfDetailBias = -0.6f,
    };

    DynamicVertexBuffer CreateVertexBuffer() =>
        new(device, VertexPositionColorTexture.VertexDeclaration, quads.Vertices.Length, BufferUsage.WriteOnly);
}
