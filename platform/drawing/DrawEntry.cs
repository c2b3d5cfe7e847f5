namespace Platform;

/// <summary>A widget or collider with everything that determines its position in the drawing order.</summary>
/// <param name="Camera">The camera that draws it.</param>
/// <param name="Panel">The panel on its object, or on the nearest parent that has one. Null if there is none.</param>
/// <param name="NodeIndex">Index of its object in the <see cref="DrawList"/>.</param>
readonly record struct DrawEntry<T>(T Component, UiCamera Camera, Panel? Panel, int NodeIndex, int Depth)
    where T : Component
{
    internal static readonly Comparison<DrawEntry<T>> Order = static (a, b) =>
    {
        int order = a.Camera.Rank.CompareTo(b.Camera.Rank);
        if (order == 0)
            order = GetPanelDepth(a).CompareTo(GetPanelDepth(b));
        if (order == 0)
            order = a.Depth.CompareTo(b.Depth);
        if (order == 0)
            order = a.NodeIndex.CompareTo(b.NodeIndex);
        return order;
    };

    static int GetPanelDepth(DrawEntry<T> entry) => entry.Panel is null ? 0 : entry.Panel.Depth;
}
