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
    internal const int VerticesPerQuad = 4;
    internal const int MaxQuadsPerCall = 16384;

    readonly List<DrawCall> calls = [];
    VertexPositionColorTexture[] vertices = new VertexPositionColorTexture[1024 * VerticesPerQuad];

    internal int Count { get; private set; }

    internal ReadOnlySpan<DrawCall> Calls => CollectionsMarshal.AsSpan(calls);

    /// <summary>
    /// Four vertices per quad: upper left, upper right, lower left, lower right. The end of the array may be unused.
    /// </summary>
    internal VertexPositionColorTexture[] Vertices => vertices;

    /// <summary>Adds a parallelogram with the given lower left corner and sides.</summary>
    /// <param name="uv">The part of the texture to draw, in texture coordinates (0 to 1).</param>
    internal void Add(
        Texture2D texture, in Rect clip, bool repeat, Vector2 corner, Vector2 right, Vector2 up, in Edges uv, uint color)
    {
        var callSpan = CollectionsMarshal.AsSpan(calls);
        bool fitsLastCall = callSpan.Length > 0
            && callSpan[^1].QuadCount < MaxQuadsPerCall && callSpan[^1].Matches(texture, clip, repeat);
        if (!fitsLastCall)
        {
            calls.Add(new DrawCall { Texture = texture, Clip = clip, Repeat = repeat, FirstQuad = Count, Min = corner, Max = corner });
            callSpan = CollectionsMarshal.AsSpan(calls);
        }

        callSpan[^1].AddQuad(corner, right, up);

        if ((Count + 1) * VerticesPerQuad > vertices.Length)
            Array.Resize(ref vertices, vertices.Length * 2);

        var quad = vertices.AsSpan(Count * VerticesPerQuad, VerticesPerQuad);
        Count++;
        SetVertex(ref quad[0], corner + up, uv.Left, uv.Top, color);
        SetVertex(ref quad[1], corner + up + right, uv.Right, uv.Top, color);
        SetVertex(ref quad[2], corner, uv.Left, uv.Bottom, color);
        SetVertex(ref quad[3], corner + right, uv.Right, uv.Bottom, color);
    }

    internal void Clear()
    {
        calls.Clear();
        Count = 0;
    }

    /// <summary>Compares two frames and adds the areas that may look different to <paramref name="changed"/>.</summary>
    internal void AddChanges(QuadList other, DirtyRects changed)
    {
        var quads = new QuadReader(this);
        var otherQuads = new QuadReader(other);
        int index = 0;
        int otherIndex = 0;

        while (index < Count && otherIndex < other.Count)
        {
            if (AreEqual(ref quads, ref otherQuads, index, otherIndex))
            {
                index++;
                otherIndex++;
                continue;
            }

            var (skipped, otherSkipped) = FindNextMatch(ref quads, ref otherQuads, index, otherIndex, Count, other.Count);
            quads.AddVisibleAreas(changed, index, index + skipped);
            otherQuads.AddVisibleAreas(changed, otherIndex, otherIndex + otherSkipped);

            index += skipped;
            otherIndex += otherSkipped;
        }

        quads.AddVisibleAreas(changed, index, Count);
        otherQuads.AddVisibleAreas(changed, otherIndex, other.Count);
    }

    /// <summary>
    /// Returns how many quads to skip in each of the two frames until they match again. Detects added, removed and
    /// changed quads.
    /// </summary>
    static (int Skipped, int OtherSkipped) FindNextMatch(
        ref QuadReader quads, ref QuadReader otherQuads, int index, int otherIndex, int count, int otherCount)
    {
        const int MaxSkipped = 32;
        for (int n = 1; n <= MaxSkipped; n++)
        {
            bool canSkip = index + n < count;
            bool canSkipOther = otherIndex + n < otherCount;

            // Some quads have changed.
            if (canSkip && canSkipOther && AreEqual(ref quads, ref otherQuads, index + n, otherIndex + n))
                return (n, n);

            // One of the frames has additional quads.
            if (canSkip && AreEqual(ref quads, ref otherQuads, index + n, otherIndex))
                return (n, 0);
            if (canSkipOther && AreEqual(ref quads, ref otherQuads, index, otherIndex + n))
                return (0, n);
        }

        return (Math.Min(MaxSkipped, count - index), Math.Min(MaxSkipped, otherCount - otherIndex));
    }

    static bool AreEqual(ref QuadReader a, ref QuadReader b, int indexA, int indexB)
    {
        ref readonly var call = ref b.GetCall(indexB);
        return a.GetCall(indexA).Matches(call.Texture, call.Clip, call.Repeat)
            && MemoryMarshal.AsBytes(a.GetVertices(indexA)).SequenceEqual(MemoryMarshal.AsBytes(b.GetVertices(indexB)));
    }

    static void SetVertex(ref VertexPositionColorTexture vertex, Vector2 position, float u, float v, uint color)
    {
        vertex.Position.X = position.X;
        vertex.Position.Y = position.Y;
        vertex.Color.PackedValue = color;
        vertex.TextureCoordinate.X = u;
        vertex.TextureCoordinate.Y = v;
    }

    internal struct DrawCall
    {
        internal Texture2D Texture;
        internal Rect Clip;
        internal bool Repeat;
        internal int FirstQuad;
        internal int QuadCount;
        internal Vector2 Min;
        internal Vector2 Max;

        /// <summary>Bounding box of all quads in the call.</summary>
        internal readonly Rect Bounds => new(Min.X, Min.Y, Max.X - Min.X, Max.Y - Min.Y);

        internal void AddQuad(Vector2 corner, Vector2 right, Vector2 up)
        {
            QuadCount++;
            var other = corner + right + up;
            Min = Vector2.Min(Min, Vector2.Min(Vector2.Min(corner, other), Vector2.Min(corner + right, corner + up)));
            Max = Vector2.Max(Max, Vector2.Max(Vector2.Max(corner, other), Vector2.Max(corner + right, corner + up)));
        }

        internal readonly bool Matches(Texture2D texture, in Rect clip, bool repeat) =>
            ReferenceEquals(Texture, texture) && Clip == clip && Repeat == repeat;
    }

    /// <summary>
    /// Reads the quads of a list by index. Remembers the draw call of the previous quad, so reading in order is fast.
    /// </summary>
    struct QuadReader(QuadList list, int callIndex = 0)
    {
        /// <summary>Returns the draw call that contains a quad.</summary>
        internal ref readonly DrawCall GetCall(int quad)
        {
            var all = list.Calls;
            while (quad < all[callIndex].FirstQuad)
                callIndex--;
            while (quad >= all[callIndex].FirstQuad + all[callIndex].QuadCount)
                callIndex++;

            return ref all[callIndex];
        }

        internal readonly ReadOnlySpan<VertexPositionColorTexture> GetVertices(int quad) =>
            list.vertices.AsSpan(quad * VerticesPerQuad, VerticesPerQuad);

        /// <summary>Adds the visible parts of several quads to the areas.</summary>
        /// <param name="end">Index after the last quad.</param>
        internal void AddVisibleAreas(DirtyRects areas, int first, int end)
        {
            for (int quad = first; quad < end; quad++)
                AddVisibleArea(areas, quad);
        }

        void AddVisibleArea(DirtyRects areas, int quad)
        {
            var clip = GetCall(quad).Clip;
            var min = new Vector2(float.MaxValue);
            var max = new Vector2(float.MinValue);

            foreach (ref readonly var corner in GetVertices(quad))
            {
                var point = new Vector2(corner.Position.X, corner.Position.Y);
                min = Vector2.Min(min, point);
                max = Vector2.Max(max, point);
            }

            var clipMin = new Vector2(clip.X, clip.Y);
            var clipMax = new Vector2(clip.X + clip.Width, clip.Y + clip.Height);
            areas.Add(Vector2.Max(min, clipMin), Vector2.Min(max, clipMax));
        }
    }
}
