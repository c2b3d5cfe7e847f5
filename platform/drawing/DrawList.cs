using System.Runtime.InteropServices;

namespace Platform;

/// <summary>
/// All visible widgets and colliders in drawing order: by camera, panel, widget depth and position in the scene tree.
/// The order is cached until something that affects it changes.
/// </summary>
static class DrawList
{
    static readonly List<Node> Nodes = [];
    static readonly List<Layered<Widget>> WidgetList = [];
    static readonly List<Layered<Collider>> ColliderList = [];
    static readonly List<UiCamera> CameraList = [];
    static readonly List<UiCamera> SceneCameras = [];
    static readonly List<Found> FoundList = [];
    static readonly Comparison<UiCamera> CameraOrder = static (a, b) =>
        a.Depth != b.Depth ? a.Depth.CompareTo(b.Depth) : a.Rank.CompareTo(b.Rank);

    static bool changed = true;
    static bool shadesChanged = true;

    internal static ReadOnlySpan<Layered<Widget>> Widgets => CollectionsMarshal.AsSpan(WidgetList);

    internal static ReadOnlySpan<Layered<Collider>> Colliders => CollectionsMarshal.AsSpan(ColliderList);

    /// <summary>In drawing order.</summary>
    internal static List<UiCamera> Cameras => CameraList;

    /// <summary>Call this after changing the scene tree, or the visibility, layer or depth of anything in it.</summary>
    internal static void Changed() => changed = true;

    /// <summary>
    /// Call this after changing an alpha value or the pressed state of a sprite. Both also affect child objects.
    /// </summary>
    internal static void ShadesChanged() => shadesChanged = true;

    /// <summary>Returns the alpha that the widgets of an object inherit from parent objects and panels.</summary>
    internal static float AlphaOf(int node) => Nodes[node].Alpha;

    /// <summary>Returns how far an object is moved down because it is part of a pressed button.</summary>
    internal static float SinkOf(int node) => Nodes[node].Sink;

    internal static void Refresh()
    {
        if (changed)
        {
            changed = false;
            shadesChanged = true;
            Build();
        }
        if (shadesChanged)
        {
            shadesChanged = false;
            Shade();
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
            FoundList.Clear();
            foreach (var root in scene.RootList)
                Visit(root, -1, null);
            foreach (var camera in SceneCameras)
            {
                camera.Rank = CameraList.Count;
                CameraList.Add(camera);
            }
            foreach (var found in FoundList)
                Assign(found);
        }
        CameraList.Sort(CameraOrder);
        for (int i = 0; i < CameraList.Count; i++)
            CameraList[i].Rank = i;
        WidgetList.Sort(Layered<Widget>.Order);
        ColliderList.Sort(Layered<Collider>.Order);
    }

    static void Visit(SceneObject item, int parent, Panel? panel, bool fades = false)
    {
        if (!item.Shown && item.Afterimage is null && !(fades && item.Active))
            return;
        fades = !item.Shown;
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
                found.Outer = panel;
                own = found;
            }
            else if (component is UiCamera camera)
            {
                SceneCameras.Add(camera);
            }
            else if (component is Widget or Collider)
            {
                first ??= component as Widget;
                FoundList.Add(new Found(component, node, null));
            }
        }
        if (own is not null)
            panel = own;
        for (int i = FoundList.Count - 1; i >= 0 && FoundList[i].Node == node; i--)
            FoundList[i] = FoundList[i] with { Panel = panel };
        Nodes.Add(new Node { Parent = parent, Panel = own, Widget = first, Afterimage = item.Afterimage });
        foreach (var child in item.ChildList)
            Visit(child, node, panel, fades);
    }

    static void Assign(Found found)
    {
        string layer = found.Component.Self.Layer;
        foreach (var camera in SceneCameras)
        {
            if (camera.Sees != layer)
                continue;
            if (found.Component is Widget widget)
            {
                widget.Source?.Prepare();
                WidgetList.Add(new Layered<Widget>(widget, camera, found.Panel, found.Node, widget.Depth));
            }
            else if (found.Component is Collider collider)
            {
                ColliderList.Add(new Layered<Collider>(collider, camera, found.Panel, found.Node, collider.Depth));
            }
        }
    }

    /// <summary>Passes alpha values and the movement of pressed buttons on to child objects.</summary>
    static void Shade()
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
                sink = parent.Sink + (parent.Widget is Sprite { Pressed: true } ? Button.Sink : 0);
            }
            node.Alpha = alpha * (node.Panel is null ? 1 : node.Panel.Alpha) * (node.Afterimage?.Alpha ?? 1);
            node.Sink = sink;
        }
    }

    struct Node
    {
        internal int Parent;
        internal Panel? Panel;
        internal Widget? Widget;
        internal Afterimage? Afterimage;
        internal float Alpha;
        internal float Sink;
    }

    readonly record struct Found(Component Component, int Node, Panel? Panel);
}
