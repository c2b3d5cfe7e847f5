using System.Runtime.InteropServices;

namespace Platform;

/// <summary>
/// All visible widgets and colliders in drawing order: by camera, panel, widget depth and position in the scene tree.
/// The order is cached until something that affects it changes.
/// </summary>
static class DrawList
{
    static readonly List<Node> Nodes = [];
    static readonly List<DrawEntry<Widget>> WidgetList = [];
    static readonly List<DrawEntry<Collider>> ColliderList = [];
    static readonly List<UiCamera> CameraList = [];
    static readonly List<UiCamera> SceneCameras = [];

    /// <summary>Widgets and colliders of the current scene that haven't been assigned to cameras yet.</summary>
    static readonly List<UnassignedEntry> UnassignedEntries = [];

    static readonly Comparison<UiCamera> CameraOrder = static (a, b) =>
        a.Depth != b.Depth ? a.Depth.CompareTo(b.Depth) : a.Rank.CompareTo(b.Rank);

    static bool orderChanged = true;
    static bool appearanceChanged = true;

    internal static ReadOnlySpan<DrawEntry<Widget>> Widgets => CollectionsMarshal.AsSpan(WidgetList);

    internal static ReadOnlySpan<DrawEntry<Collider>> Colliders => CollectionsMarshal.AsSpan(ColliderList);

    /// <summary>All visible cameras in drawing order.</summary>
    internal static List<UiCamera> Cameras => CameraList;

    /// <summary>Call this after changing the scene tree, or the visibility, layer or depth of anything in it.</summary>
    internal static void InvalidateOrder() => orderChanged = true;

    /// <summary>
    /// Call this after changing an alpha value or the pressed state of a sprite, which also affect child objects.
    /// </summary>
    internal static void InvalidateAppearance() => appearanceChanged = true;

    /// <summary>Returns the alpha that an object's widgets inherit from parent objects and panels.</summary>
    internal static float GetAlpha(int node) => Nodes[node].Alpha;

    /// <summary>Returns how far an object is moved down because it is part of a pressed button.</summary>
    internal static float GetPressOffset(int node) => Nodes[node].PressOffset;

    internal static void Refresh()
    {
        if (orderChanged)
        {
            orderChanged = false;
            appearanceChanged = true;
            Build();
        }
        if (appearanceChanged)
        {
            appearanceChanged = false;
            UpdateAppearance();
        }
    }

    static void Build()
    {
        Nodes.Clear();
        WidgetList.Clear();
        ColliderList.Clear();
        CameraList.Clear();
        foreach (var scene in Scenes.Loaded)
        {
            SceneCameras.Clear();
            UnassignedEntries.Clear();
            foreach (var root in scene.RootList)
                Visit(root, -1, null);
            foreach (var camera in SceneCameras)
            {
                camera.Rank = CameraList.Count;
                CameraList.Add(camera);
            }
            foreach (var found in UnassignedEntries)
                Assign(found);
        }
        CameraList.Sort(CameraOrder);
        for (int i = 0; i < CameraList.Count; i++)
            CameraList[i].Rank = i;
        WidgetList.Sort(DrawEntry<Widget>.Order);
        ColliderList.Sort(DrawEntry<Collider>.Order);
    }

    static void Visit(SceneObject item, int parent, Panel? panel, bool parentFades = false)
    {
        if (!item.IsShown && item.Afterimage is null && !(parentFades && item.Active))
            return;
        parentFades = !item.IsShown;
        int node = Nodes.Count;
        Widget? first = null;
        Panel? own = null;
        foreach (var component in item.Components)
        {
            if (!component.Enabled)
            {
                first ??= component as Widget;
            }
            else if (component is Panel found)
            {
                found.ParentPanel = panel;
                own = found;
            }
            else if (component is UiCamera camera)
            {
                SceneCameras.Add(camera);
            }
            else if (component is Widget or Collider)
            {
                first ??= component as Widget;
                UnassignedEntries.Add(new UnassignedEntry(component, node, null));
            }
        }
        if (own is not null)
            panel = own;
        for (int i = UnassignedEntries.Count - 1; i >= 0 && UnassignedEntries[i].Node == node; i--)
            UnassignedEntries[i] = UnassignedEntries[i] with { Panel = panel };
        Nodes.Add(new Node { Parent = parent, Panel = own, Widget = first, Afterimage = item.Afterimage });
        foreach (var child in item.ChildList)
            Visit(child, node, panel, parentFades);
    }

    static void Assign(UnassignedEntry entry)
    {
        string layer = entry.Component.Self.Layer;
        foreach (var camera in SceneCameras)
        {
            if (camera.Sees != layer)
                continue;
            if (entry.Component is Widget widget)
            {
                widget.Source?.Prepare();
                WidgetList.Add(new DrawEntry<Widget>(widget, camera, entry.Panel, entry.Node, widget.Depth));
            }
            else if (entry.Component is Collider collider)
            {
                ColliderList.Add(new DrawEntry<Collider>(collider, camera, entry.Panel, entry.Node, collider.Depth));
            }
        }
    }

    /// <summary>Calculates the alpha and press offset that each object inherits.</summary>
    static void UpdateAppearance()
    {
        var nodes = CollectionsMarshal.AsSpan(Nodes);
        foreach (ref var node in nodes)
        {
            float alpha = 1;
            float sink = 0;
            if (node.Parent >= 0)
            {
                ref var parent = ref nodes[node.Parent];
                alpha = parent.Alpha * (parent.Widget is null ? 1 : parent.Widget.Alpha);
                sink = parent.PressOffset + (parent.Widget is Sprite { Pressed: true } ? Button.PressOffset : 0);
            }
            node.Alpha = alpha * (node.Panel is null ? 1 : node.Panel.Alpha) * (node.Afterimage?.Alpha ?? 1);
            node.PressOffset = sink;
        }
    }

    struct Node
    {
        internal int Parent;
        internal Panel? Panel;
        internal Widget? Widget;
        internal Afterimage? Afterimage;
        internal float Alpha;
        internal float PressOffset;
    }

    readonly record struct UnassignedEntry(Component Component, int Node, Panel? Panel);
}
