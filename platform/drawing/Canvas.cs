using System.Numerics;
using Microsoft.Xna.Framework.Graphics;
using Matrix = Microsoft.Xna.Framework.Matrix;
using Rectangle = Microsoft.Xna.Framework.Rectangle;

namespace Platform;

/// <summary>
/// Collects the quads of a frame, in pixels of the screen from the lower left, and draws them in one go.
/// Quads that follow each other with the same texture and clip are one call to the device.
/// </summary>
internal sealed class Canvas
{
    private const int Corners = 4;
    private const int CallQuads = 16384;

    /// <summary>Keeps pictures crisp that are shown at half of their size or a little less.</summary>
    private static readonly SamplerState Sampler = MakeSampler(TextureAddressMode.Clamp);

    private static readonly SamplerState RepeatSampler = MakeSampler(TextureAddressMode.Wrap);

    private static readonly RasterizerState Clipping = new() { CullMode = CullMode.None, ScissorTestEnable = true };

    private readonly GraphicsDevice device;
    private readonly SpriteEffect effect;
    private readonly IndexBuffer indices;
    private readonly List<Call> calls = [];
    private VertexPositionColorTexture[] corners = new VertexPositionColorTexture[4096 * Corners];
    private DynamicVertexBuffer buffer;
    private int count;
    private Texture2D? texture;
    private Rect clip;
    private Rect lastClip;

    internal Canvas(GraphicsDevice device)
    {
        this.device = device;
        effect = new SpriteEffect(device);
        buffer = MakeBuffer();
        var order = new ushort[CallQuads * 6];
        for (int i = 0; i < CallQuads; i++)
        {
            (order[i * 6], order[i * 6 + 1], order[i * 6 + 2]) =
                ((ushort)(i * Corners), (ushort)(i * Corners + 1), (ushort)(i * Corners + 2));
            (order[i * 6 + 3], order[i * 6 + 4], order[i * 6 + 5]) =
                ((ushort)(i * Corners + 2), (ushort)(i * Corners + 1), (ushort)(i * Corners + 3));
        }
        indices = new IndexBuffer(device, IndexElementSize.SixteenBits, order.Length, BufferUsage.WriteOnly);
        indices.SetData(order);
    }

    /// <summary>Nothing is drawn outside; in pixels of the screen.</summary>
    internal Rect Clip
    {
        get => clip;
        set => clip = value;
    }

    /// <summary>Whether a picture begins again beyond its edges, or its last pixels go on.</summary>
    internal bool Repeat { get; set; }

    /// <summary>Adds a parallelogram by its lower left corner and its two sides; v counts from the top.</summary>
    internal void Add(Texture2D picture, Vector2 corner, Vector2 right, Vector2 up, in Vector4 uv, uint color)
    {
        if (!ReferenceEquals(picture, texture) || clip != lastClip || calls.Count == 0
            || calls[^1].Repeat != Repeat || calls[^1].Quads == CallQuads)
        {
            (texture, lastClip) = (picture, clip);
            calls.Add(new Call { Texture = picture, Clip = clip, Repeat = Repeat, First = count });
        }
        System.Runtime.InteropServices.CollectionsMarshal.AsSpan(calls)[^1].Quads++;
        if ((count + 1) * Corners > corners.Length)
        {
            Array.Resize(ref corners, corners.Length * 2);
        }
        var quad = corners.AsSpan(count * Corners, Corners);
        count++;
        Set(ref quad[0], corner + up, uv.X, uv.Y, color);
        Set(ref quad[1], corner + up + right, uv.Z, uv.Y, color);
        Set(ref quad[2], corner, uv.X, uv.W, color);
        Set(ref quad[3], corner + right, uv.Z, uv.W, color);
    }

    /// <summary>Draws all that was added into a part of the target.</summary>
    internal void Flush(Rectangle picture)
    {
        float scale = (float)picture.Width / Screen.Width;
        if (count > 0)
        {
            if (buffer.VertexCount < corners.Length)
            {
                buffer.Dispose();
                buffer = MakeBuffer();
            }
            buffer.SetData(corners, 0, count * Corners, SetDataOptions.Discard);
            device.Viewport = new Microsoft.Xna.Framework.Graphics.Viewport(picture);
            device.BlendState = BlendState.AlphaBlend;
            device.DepthStencilState = DepthStencilState.None;
            device.RasterizerState = Clipping;
            device.SetVertexBuffer(buffer);
            device.Indices = indices;
            effect.TransformMatrix = Matrix.CreateScale(scale, -scale, 1) * Matrix.CreateTranslation(0, picture.Height, 0);
            effect.CurrentTechnique.Passes[0].Apply();
            foreach (var call in calls)
            {
                Draw(call, picture, scale);
            }
        }
        calls.Clear();
        count = 0;
        texture = null;
    }

    private void Draw(in Call call, Rectangle picture, float scale)
    {
        int left = (int)MathF.Round(call.Clip.X * scale);
        int right = (int)MathF.Round((call.Clip.X + call.Clip.Width) * scale);
        int bottom = picture.Height - (int)MathF.Round(call.Clip.Y * scale);
        int top = picture.Height - (int)MathF.Round((call.Clip.Y + call.Clip.Height) * scale);
        var seen = Rectangle.Intersect(
            new Rectangle(picture.X + left, picture.Y + top, right - left, bottom - top), picture);
        if (seen.Width <= 0 || seen.Height <= 0)
        {
            return;
        }
        device.ScissorRectangle = seen;
        device.Textures[0] = call.Texture;
        device.SamplerStates[0] = call.Repeat ? RepeatSampler : Sampler;
        device.DrawIndexedPrimitives(PrimitiveType.TriangleList, call.First * Corners, 0, call.Quads * 2);
    }

    private static void Set(ref VertexPositionColorTexture corner, Vector2 place, float u, float v, uint color)
    {
        corner.Position.X = place.X;
        corner.Position.Y = place.Y;
        corner.Color.PackedValue = color;
        corner.TextureCoordinate.X = u;
        corner.TextureCoordinate.Y = v;
    }

    private static SamplerState MakeSampler(TextureAddressMode beyondEdges) => new()
    {
        Filter = TextureFilter.LinearMipPoint,
        AddressU = beyondEdges,
        AddressV = beyondEdges,
        MipMapLevelOfDetailBias = -0.6f,
    };

    private DynamicVertexBuffer MakeBuffer() =>
        new(device, VertexPositionColorTexture.VertexDeclaration, corners.Length, BufferUsage.WriteOnly);

    private struct Call
    {
        internal Texture2D Texture;
        internal Rect Clip;
        internal bool Repeat;
        internal int First;
        internal int Quads;
    }
}
