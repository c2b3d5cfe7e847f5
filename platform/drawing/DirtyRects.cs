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
    const float MaxWastedArea = 64 * 64;

    readonly (Vector2 Min, Vector2 Max)[] boxes = new (Vector2, Vector2)[MaxBoxes];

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

    internal void Add(Vector2 min, Vector2 max)
    {
        if (min.X >= max.X || min.Y >= max.Y)
            return;

        // Each merge enlarges the new box, which may bring it close enough to another one, so keep merging.
        while (Count > 0)
        {
            var (cheapest, waste) = FindCheapestMerge(min, max);
            bool canStaySeparate = waste > MaxWastedArea && Count < MaxBoxes;
            if (canStaySeparate)
                break;

            min = Vector2.Min(min, boxes[cheapest].Min);
            max = Vector2.Max(max, boxes[cheapest].Max);
            RemoveAt(cheapest);
        }

        boxes[Count++] = (min, max);
    }

    /// <summary>Removes a box by moving the last one to its index.</summary>
    void RemoveAt(int index)
    {
        Count--;
        boxes[index] = boxes[Count];
    }

    /// <summary>Finds the box that adds the least unchanged area when merged with the given one.</summary>
    (int Index, float WastedArea) FindCheapestMerge(Vector2 min, Vector2 max)
    {
        var best = (Index: 0, Waste: float.MaxValue);

        for (int i = 0; i < Count; i++)
        {
            var box = boxes[i];
            float mergedArea = GetArea(Vector2.Min(min, box.Min), Vector2.Max(max, box.Max));
            float waste = mergedArea - GetArea(min, max) - GetArea(box.Min, box.Max);

            if (waste < best.Waste)
                best = (i, waste);
        }

        return best;
    }

    static float GetArea(Vector2 min, Vector2 max) => (max.X - min.X) * (max.Y - min.Y);
}
