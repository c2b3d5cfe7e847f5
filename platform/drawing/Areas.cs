using System.Numerics;

namespace Platform;

/// <summary>
/// A few boxes that hold all that was added, and little else: what moves above and below need not take along what rests
/// between.
/// </summary>
sealed class Areas
{
    const int Most = 6;

    /// <summary>Pixels that cost no more than one box more would.</summary>
    const float Slack = 64 * 64;

    readonly (Vector2 Low, Vector2 High)[] boxes = new (Vector2, Vector2)[Most];

    internal int Count { get; private set; }

    internal Rect this[int index]
    {
        get
        {
            var (low, high) = boxes[index];
            return new Rect(low.X, low.Y, high.X - low.X, high.Y - low.Y);
        }
    }

    internal void Clear() => Count = 0;

    internal void Add(Vector2 low, Vector2 high)
    {
        if (low.X >= high.X || low.Y >= high.Y)
            return;
        // A box that grew may now lie close to another one.
        while (Count > 0 && FindNearest(low, high) is var (nearest, waste) && (waste <= Slack || Count == Most))
        {
            (low, high) = (Vector2.Min(low, boxes[nearest].Low), Vector2.Max(high, boxes[nearest].High));
            boxes[nearest] = boxes[--Count];
        }
        boxes[Count++] = (low, high);
    }

    /// <summary>The box that can take in another one with the fewest pixels that belong to neither.</summary>
    (int Index, float Waste) FindNearest(Vector2 low, Vector2 high)
    {
        var best = (Index: 0, Waste: float.MaxValue);
        for (int i = 0; i < Count; i++)
        {
            var box = boxes[i];
            float waste = Size(Vector2.Min(low, box.Low), Vector2.Max(high, box.High)) - Size(low, high) - Size(box.Low, box.High);
            if (waste < best.Waste)
                best = (i, waste);
        }
        return best;
    }

    static float Size(Vector2 low, Vector2 high) => (high.X - low.X) * (high.Y - low.Y);
}
