using System.Numerics;
using System.Runtime.InteropServices;
using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>
/// The quads of a frame in drawing order, in screen coordinates with the origin at the lower left. Consecutive quads
/// with the same texture and clip rectangle share a draw call.
/// </summary>
sealed class QuadList
{
    internal const int Corners = 4;
    internal const int CallQuads = 16384;

    readonly List<Call> calls = [];
    VertexPositionColorTexture[] corners = new VertexPositionColorTexture[1024 * Corners];

    internal int Count { get; private set; }

    internal ReadOnlySpan<Call> Calls => CollectionsMarshal.AsSpan(calls);

    /// <summary>
    /// Four vertices per quad: upper left, upper right, lower left, lower right. The end of the array may be unused.
    /// </summary>
    internal VertexPositionColorTexture[] Vertices => corners;

    /// <summary>Adds a parallelogram from its lower left corner and two sides. v = 0 is the top of the texture.</summary>
    internal void Add(
        Texture2D picture, in Rect clip, bool repeat, Vector2 corner, Vector2 right, Vector2 up, in Vector4 uv, uint color)
    {
        var open = CollectionsMarshal.AsSpan(calls);
        if (open.Length == 0 || open[^1].Quads == CallQuads || !open[^1].Draws(picture, clip, repeat))
        {
            calls.Add(new Call { Texture = picture, Clip = clip, Repeat = repeat, First = Count, Low = corner, High = corner });
            open = CollectionsMarshal.AsSpan(calls);
        }
        open[^1].Take(corner, right, up);
        if ((Count + 1) * Corners > corners.Length)
            Array.Resize(ref corners, corners.Length * 2);
        var quad = corners.AsSpan(Count * Corners, Corners);
        Count++;
        Set(ref quad[0], corner + up, uv.X, uv.Y, color);
        Set(ref quad[1], corner + up + right, uv.Z, uv.Y, color);
        Set(ref quad[2], corner, uv.X, uv.W, color);
        Set(ref quad[3], corner + right, uv.Z, uv.W, color);
    }

    internal void Clear()
    {
        calls.Clear();
        Count = 0;
    }

    /// <summary>Compares two frames and adds the areas that may look different to <paramref name="changed"/>.</summary>
    internal void Difference(QuadList other, Areas changed)
    {
        var (here, there) = (new Place(this), new Place(other));
        int i = 0, j = 0;
        while (i < Count && j < other.Count)
        {
            if (Same(ref here, ref there, i, j))
            {
                i++;
                j++;
                continue;
            }
            var (skipped, otherSkipped) = FindNext(ref here, ref there, i, j, Count, other.Count);
            for (; skipped > 0; skipped--)
                here.AddTo(changed, i++);
            for (; otherSkipped > 0; otherSkipped--)
                there.AddTo(changed, j++);
        }
        while (i < Count)
            here.AddTo(changed, i++);
        while (j < other.Count)
            there.AddTo(changed, j++);
    }

    /// <summary>
    /// Returns how many quads to skip in each frame until both match again, after quads were added, removed or changed.
    /// </summary>
    static (int Here, int There) FindNext(ref Place here, ref Place there, int i, int j, int end, int otherEnd)
    {
        const int Reach = 32;
        for (int n = 1; n <= Reach; n++)
        {
            bool within = i + n < end, otherWithin = j + n < otherEnd;
            if (within && otherWithin && Same(ref here, ref there, i + n, j + n))
                return (n, n);
            if (within && Same(ref here, ref there, i + n, j))
                return (n, 0);
            if (otherWithin && Same(ref here, ref there, i, j + n))
                return (0, n);
        }
        return (Math.Min(Reach, end - i), Math.Min(Reach, otherEnd - j));
    }

    static bool Same(ref Place a, ref Place b, int quadOfA, int quadOfB)
    {
        ref readonly var call = ref b.CallOf(quadOfB);
        return a.CallOf(quadOfA).Draws(call.Texture, call.Clip, call.Repeat)
            && MemoryMarshal.AsBytes(a.Quad(quadOfA)).SequenceEqual(MemoryMarshal.AsBytes(b.Quad(quadOfB)));
    }

    static void Set(ref VertexPositionColorTexture corner, Vector2 place, float u, float v, uint color)
    {
        corner.Position.X = place.X;
        corner.Position.Y = place.Y;
        corner.Color.PackedValue = color;
        corner.TextureCoordinate.X = u;
        corner.TextureCoordinate.Y = v;
    }

    internal struct Call
    {
        internal Texture2D Texture;
        internal Rect Clip;
        internal bool Repeat;
        internal int First;
        internal int Quads;
        internal Vector2 Low;
        internal Vector2 High;

        /// <summary>Bounding box of all quads in the call.</summary>
        internal readonly Rect Seen => new(Low.X, Low.Y, High.X - Low.X, High.Y - Low.Y);

        internal void Take(Vector2 corner, Vector2 right, Vector2 up)
        {
            Quads++;
            var other = corner + right + up;
            Low = Vector2.Min(Low, Vector2.Min(Vector2.Min(corner, other), Vector2.Min(corner + right, corner + up)));
            High = Vector2.Max(High, Vector2.Max(Vector2.Max(corner, other), Vector2.Max(corner + right, corner + up)));
        }

        internal readonly bool Draws(Texture2D picture, in Rect clip, bool repeat) =>
            ReferenceEquals(Texture, picture) && Clip == clip && Repeat == repeat;
    }

    /// <summary>
    /// Finds the draw call of a quad, starting at the previous result. This is fast if quads are requested in order.
    /// </summary>
    struct Place(QuadList list, int call = 0)
    {
        internal ref readonly Call CallOf(int quad)
        {
            var all = list.Calls;
            while (quad < all[call].First)
                call--;
            while (quad >= all[call].First + all[call].Quads)
                call++;
            return ref all[call];
        }

        internal readonly ReadOnlySpan<VertexPositionColorTexture> Quad(int quad) =>
            list.corners.AsSpan(quad * Corners, Corners);

        /// <summary>Adds the visible part of a quad to the areas.</summary>
        internal void AddTo(Areas areas, int quad)
        {
            var clip = CallOf(quad).Clip;
            var low = new Vector2(float.MaxValue);
            var high = new Vector2(float.MinValue);
            foreach (ref readonly var corner in Quad(quad))
            {
                var point = new Vector2(corner.Position.X, corner.Position.Y);
                (low, high) = (Vector2.Min(low, point), Vector2.Max(high, point));
            }
            areas.Add(Vector2.Max(low, new Vector2(clip.X, clip.Y)), Vector2.Min(high, new Vector2(clip.X + clip.Width, clip.Y + clip.Height)));
        }
    }
}
