using System.Numerics;

namespace Platform;

/// <summary>
/// Collects the changed areas of the screen as a few boxes. A single box would also include everything between two
/// distant changes.
/// </summary>
sealed class DirtyRects
{
    const int MaxBoxes = 6;

    /// <summary>Boxes are merged if the result contains at most this much unchanged area, in square units.</summary>
    const float MaxWaste = 64 * 64;

    readonly (Vector2 Low, Vector2 High)[] boxes = new (Vector2, Vector2)[MaxBoxes];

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

        // Each merge enlarges the new box, which may bring it close enough to another one, so keep merging.
        while (Count > 0)
        {
            var (cheapest, waste) = FindCheapestMerge(low, high);
            bool canStaySeparate = waste > MaxWaste && Count < MaxBoxes;
            if (canStaySeparate)
                break;

            low = Vector2.Min(low, boxes[cheapest].Low);
            high = Vector2.Max(high, boxes[cheapest].High);
            RemoveAt(cheapest);
        }

        boxes[Count++] = (low, high);
    }

    /// <summary>Removes a box by moving the last one to its index.</summary>
    void RemoveAt(int index)
    {
        Count--;
        boxes[index] = boxes[Count];
    }

    /// <summary>Finds the box that adds the least unchanged area when merged with the given one.</summary>
    (int Index, float Waste) FindCheapestMerge(Vector2 low, Vector2 high)
    {
        var best = (Index: 0, Waste: float.MaxValue);

        for (int i = 0; i < Count; i++)
        {
            var box = boxes[i];
            float mergedArea = GetArea(Vector2.Min(low, box.Low), Vector2.Max(high, box.High));
            float waste = mergedArea - GetArea(low, high) - GetArea(box.Low, box.High);

            if (waste < best.Waste)
                best = (i, waste);
        }

        return best;
    }

    static float GetArea(Vector2 low, Vector2 high) => (high.X - low.X) * (high.Y - low.Y);
}
