using System.Numerics;
using System.Runtime.InteropServices;
using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>
/// The quads of a frame in their order, in pixels of the screen from the lower left. Quads that follow each other with
/// the same texture and clip are one call to the device.
/// </summary>
sealed class QuadList
{
    internal const int Corners = 4;
    internal const int CallQuads = 16384;

    readonly List<Call> calls = [];
    VertexPositionColorTexture[] corners = new VertexPositionColorTexture[1024 * Corners];

    internal int Count { get; private set; }

    internal ReadOnlySpan<Call> Calls => CollectionsMarshal.AsSpan(calls);

    /// <summary>Four to a quad: upper left, upper right, lower left, lower right. Longer than its content.</summary>
    internal VertexPositionColorTexture[] Vertices => corners;

    /// <summary>Adds a parallelogram by its lower left corner and its two sides; v counts from the top.</summary>
    internal void Add(
        Texture2D picture, in Rect clip, bool repeat, Vector2 corner, Vector2 right, Vector2 up, in Vector4 uv, uint color)
    {
        var open = CollectionsMarshal.AsSpan(calls);
        if (open.Length == 0 || open[^1].Quads == CallQuads || !open[^1].Draws(picture, clip, repeat))
        {
            calls.Add(new Call { Texture = picture, Clip = clip, Repeat = repeat, First = Count });
            open = CollectionsMarshal.AsSpan(calls);
        }
        open[^1].Quads++;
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

    /// <summary>The part of the screen in which the two frames may look different; without size when there is none.</summary>
    internal Rect Difference(QuadList other)
    {
        int most = Math.Min(Count, other.Count);
        int before = 0;
        for (var (a, b) = (new Place(this), new Place(other)); before < most && Same(ref a, ref b, before, before); before++)
        {
        }
        if (before == Count && before == other.Count)
            return default;
        int after = 0;
        var (last, otherLast) = (new Place(this, calls.Count - 1), new Place(other, other.calls.Count - 1));
        while (after < most - before && Same(ref last, ref otherLast, Count - 1 - after, other.Count - 1 - after))
            after++;
        var changed = new Bounds();
        bool sameCount = Count == other.Count;
        var (here, there) = (new Place(this), new Place(other));
        for (int i = before; i < Count - after; i++)
        {
            if (!sameCount)
            {
                changed.Include(ref here, i);
            }
            else if (!Same(ref here, ref there, i, i))
            {
                changed.Include(ref here, i);
                changed.Include(ref there, i);
            }
        }
        for (int i = before; !sameCount && i < other.Count - after; i++)
            changed.Include(ref there, i);
        return changed.Area;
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

        internal readonly bool Draws(Texture2D picture, in Rect clip, bool repeat) =>
            ReferenceEquals(Texture, picture) && Clip == clip && Repeat == repeat;
    }

    /// <summary>Finds the call of a quad quickly when the quads are asked for one after the other.</summary>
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
    }

    struct Bounds()
    {
        Vector2 low = new(float.MaxValue);
        Vector2 high = new(float.MinValue);

        internal readonly Rect Area => high.X > low.X && high.Y > low.Y
            ? new Rect(low.X, low.Y, high.X - low.X, high.Y - low.Y)
            : default;

        /// <summary>Takes in what is seen of a quad.</summary>
        internal void Include(ref Place place, int quad)
        {
            var clip = place.CallOf(quad).Clip;
            var from = new Vector2(float.MaxValue);
            var to = new Vector2(float.MinValue);
            foreach (ref readonly var corner in place.Quad(quad))
            {
                var point = new Vector2(corner.Position.X, corner.Position.Y);
                (from, to) = (Vector2.Min(from, point), Vector2.Max(to, point));
            }
            from = Vector2.Max(from, new Vector2(clip.X, clip.Y));
            to = Vector2.Min(to, new Vector2(clip.X + clip.Width, clip.Y + clip.Height));
            if (from.X < to.X && from.Y < to.Y)
                (low, high) = (Vector2.Min(low, from), Vector2.Max(high, to));
        }
    }
}
