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

    /// <summary>Widgets and colliders of the scene being processed that haven't been assigned to cameras yet.</summary>
    static readonly List<UnassignedEntry> UnassignedEntries = [];

    static bool isOrderOutdated = true;
    static bool isAppearanceOutdated = true;

    internal static ReadOnlySpan<DrawEntry<Widget>> Widgets => CollectionsMarshal.AsSpan(WidgetList);

    internal static ReadOnlySpan<DrawEntry<Collider>> Colliders => CollectionsMarshal.AsSpan(ColliderList);

    /// <summary>All visible cameras in drawing order.</summary>
    internal static List<UiCamera> Cameras => CameraList;

    /// <summary>Call this after changing the scene tree, or the visibility, layer or depth of anything in it.</summary>
    internal static void InvalidateOrder() => isOrderOutdated = true;

    /// <summary>
    /// Call this after changing an alpha value or the pressed state of a sprite, which also affect child objects.
    /// </summary>
    internal static void InvalidateAppearance() => isAppearanceOutdated = true;

    /// <summary>Returns the alpha that an object's widgets inherit from parent objects and panels.</summary>
    internal static float GetAlpha(int nodeIndex) => Nodes[nodeIndex].Alpha;

    /// <summary>Returns how far an object is moved down as part of a pressed button, in units.</summary>
    internal static float GetPressOffset(int nodeIndex) => Nodes[nodeIndex].PressOffset;

    internal static void Refresh()
    {
        if (isOrderOutdated)
        {
            isOrderOutdated = false;
            isAppearanceOutdated = true;
            BuildOrder();
        }

        if (isAppearanceOutdated)
        {
            isAppearanceOutdated = false;
            UpdateAppearance();
        }
    }

    static void BuildOrder()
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
                AddObject(root, parentIndex: -1, parentPanel: null, isParentFading: false);
            foreach (var camera in SceneCameras)
                InsertByDepth(camera);
            foreach (var entry in UnassignedEntries)
                AssignToCameras(entry);
        }

        for (int i = 0; i < CameraList.Count; i++)
            CameraList[i].Rank = i;

        WidgetList.Sort(DrawEntry<Widget>.Order);
        ColliderList.Sort(DrawEntry<Collider>.Order);
    }

    /// <summary>Inserts a camera into the list, which is in ascending order of depth.</summary>
    static void InsertByDepth(UiCamera camera)
    {
        int index = CameraList.Count;
        while (index > 0 && CameraList[index - 1].Depth > camera.Depth)
            index--;
        CameraList.Insert(index, camera);
    }

    /// <summary>Adds an object and its children to the lists, unless they are invisible.</summary>
    static void AddObject(SceneObject sceneObject, int parentIndex, Panel? parentPanel, bool isParentFading)
    {
        // Hidden objects are still drawn while they or their parents fade out.
        bool fadesWithParent = isParentFading && sceneObject.Active;
        bool isFading = !sceneObject.IsShown && (sceneObject.Afterimage is not null || fadesWithParent);
        if (!sceneObject.IsShown && !isFading)
            return;

        int nodeIndex = Nodes.Count;
        var ownPanel = FindPanel(sceneObject);
        if (ownPanel is not null)
            ownPanel.ParentPanel = parentPanel;
        var closestPanel = ownPanel ?? parentPanel;

        Widget? firstWidget = null;
        foreach (var component in sceneObject.Components)
        {
            switch (component)
            {
                case Widget widget:
                    // The alpha of a disabled widget still applies to child objects.
                    firstWidget ??= widget;
                    if (widget.Enabled)
                        UnassignedEntries.Add(new UnassignedEntry(widget, nodeIndex, closestPanel));
                    break;

                case Collider { Enabled: true }:
                    UnassignedEntries.Add(new UnassignedEntry(component, nodeIndex, closestPanel));
                    break;

                case UiCamera { Enabled: true } camera:
                    SceneCameras.Add(camera);
                    break;
                default:
                    break;
            }
        }

        Nodes.Add(new Node { ParentIndex = parentIndex, Panel = ownPanel, Widget = firstWidget, Afterimage = sceneObject.Afterimage });

        foreach (var child in sceneObject.ChildList)
            AddObject(child, nodeIndex, closestPanel, isFading);
    }

    /// <summary>Returns the enabled panel on an object, or null.</summary>
    static Panel? FindPanel(SceneObject sceneObject)
    {
        foreach (var component in sceneObject.Components)
        {
            if (component is Panel { Enabled: true } panel)
                return panel;
        }

        return null;
    }

    /// <summary>Adds a widget or collider to the drawing order of each camera that draws its layer.</summary>
    static void AssignToCameras(UnassignedEntry entry)
    {
        string layer = entry.Component.Self.Layer;
        foreach (var camera in SceneCameras)
        {
            if (camera.Sees != layer)
                continue;

            if (entry.Component is Widget widget)
            {
                widget.SourceTexture?.Prepare();
                WidgetList.Add(new DrawEntry<Widget>(widget, camera, entry.Panel, entry.NodeIndex, widget.Depth));
            }
            else if (entry.Component is Collider collider)
            {
                ColliderList.Add(new DrawEntry<Collider>(collider, camera, entry.Panel, entry.NodeIndex, collider.Depth));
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
            float pressOffset = 0;
            if (node.ParentIndex >= 0)
            {
                ref var parent = ref nodes[node.ParentIndex];
                alpha = parent.Alpha;
                if (parent.Widget is not null)
                    alpha *= parent.Widget.Alpha;

                pressOffset = parent.PressOffset;
                if (parent.Widget is Sprite { Pressed: true })
                    pressOffset += Button.PressOffset;
            }

            if (node.Panel is not null)
                alpha *= node.Panel.Alpha;
            if (node.Afterimage is not null)
                alpha *= node.Afterimage.Alpha;

            node.Alpha = alpha;
            node.PressOffset = pressOffset;
        }
    }

    struct Node
    {
        internal int ParentIndex;
        internal Panel? Panel;
        internal Widget? Widget;
        internal Afterimage? Afterimage;
        internal float Alpha;
        internal float PressOffset;
    }

    readonly record struct UnassignedEntry(Component Component, int NodeIndex, Panel? Panel);
}
