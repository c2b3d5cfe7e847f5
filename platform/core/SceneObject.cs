using System.Numerics;

namespace Platform;

/// <summary>A named place in the tree of a scene that carries components and further objects.</summary>
public sealed partial class SceneObject : EngineObject
{
    static readonly List<SceneObject> NoObjects = [];

    Vector3 position;
    Vector3 angles;
    Vector3 scale = Vector3.One;
    Matrix3x2 world = Matrix3x2.Identity;
    bool isWorldOutdated = true;
    string? layer;
    Scene? scene;
    bool isEnding;
    List<SceneObject>? children;

    /// <summary>An empty object at the root of the active scene.</summary>
    public SceneObject(string name)
        : this(name, Scenes.Current)
    {
        IsShown = true;
    }

    SceneObject(string name, Scene? scene)
    {
        Name = name;
        this.scene = scene;
        scene?.RootList.Add(this);
    }

    public string Name { get; set; }

    public string Tag { get; set; } = "";

    /// <summary>The camera layer; without an own one that of the parent.</summary>
    public string Layer
    {
        get => layer ?? Parent?.Layer ?? "";
        set
        {
            layer = value;
            DrawList.InvalidateOrder();
        }
    }

    /// <summary>The object's own switch.</summary>
    public bool Active { get; private set; } = true;

    /// <summary>Whether its own switch and those of all its parents are on.</summary>
    public bool IsShown { get; private set; }

    /// <summary>What is still seen of it after it was switched off, or null.</summary>
    internal Afterimage? Afterimage { get; set; }

    public Vector3 Position
    {
        get => position;
        set
        {
            if (position != value)
            {
                position = value;
                InvalidateWorld();
            }
        }
    }

    /// <summary>Turns in degrees, z counter-clockwise.</summary>
    public Vector3 Angles
    {
        get => angles;
        set
        {
            if (angles != value)
            {
                angles = value;
                InvalidateWorld();
            }
        }
    }

    public Vector3 Scale
    {
        get => scale;
        set
        {
            if (scale != value)
            {
                scale = value;
                InvalidateWorld();
            }
        }
    }

    public Vector3 WorldPosition
    {
        get => new(World.Translation, position.Z + (Parent?.WorldPosition.Z ?? 0));
        set
        {
            if (Parent is null)
            {
                Position = value;
                return;
            }
            // Below a parent that is shrunk to nothing every place is the same.
            if (Matrix3x2.Invert(Parent.World, out var inverse))
            {
                Position = new Vector3(
                    Vector2.Transform(new Vector2(value.X, value.Y), inverse), value.Z - Parent.WorldPosition.Z);
            }
        }
    }

    public Vector3 WorldAngles
    {
        get => angles + (Parent?.WorldAngles ?? Vector3.Zero);
        set => Angles = value - (Parent?.WorldAngles ?? Vector3.Zero);
    }

    public SceneObject Parent { get; private set; }

    /// <summary>A copy of the list of children.</summary>
    public SceneObject[] Children => ChildList.ToArray();

    public int ChildCount => ChildList.Count;

    /// <summary>The place among the siblings, hidden ones counted too.</summary>
    public int Index => Parent is null ? scene?.RootList.IndexOf(this) ?? 0 : Parent.ChildList.IndexOf(this);

    /// <summary>From the object's own units to those of the scene.</summary>
    internal Matrix3x2 World
    {
        get
        {
            if (isWorldOutdated)
            {
                world = Parent is null ? GetLocalMatrix() : GetLocalMatrix() * Parent.World;
                isWorldOutdated = false;
            }
            return world;
        }
    }

    bool ShouldShow => Active && scene != null && (Parent is null || Parent.IsShown);

    internal List<SceneObject> ChildList => children ?? NoObjects;

    internal List<Component> Components { get; } = [];

    /// <summary>Null for a stored template.</summary>
    internal Scene? Scene => scene;

    /// <summary>The names from the root to this object, for messages.</summary>
    internal string Path => Parent is null ? Name : $"{Parent.Path}/{Name}";

    public SceneObject Child(int index) => index >= 0 && index < ChildCount ? ChildList[index] : null!;

    /// <summary>A copy of the object, or a new object from a stored template, at the root of the active scene.</summary>
    public SceneObject Clone()
    {
        var copy = ObjectCopier.Copy(this);
        copy.AddToScene(Scenes.Current);
        return copy;
    }

    public void SetActive(bool on)
    {
        if (Active == on)
            return;
        Active = on;
        RefreshShown();
    }

    /// <summary>Makes the object the last child of another; null makes it a root of the active scene.</summary>
    public void SetParent(SceneObject? parent, bool keepWorld = false)
    {
        if (isEnding || parent?.isEnding == true)
        {
            // What is given to an ended parent ends with it.
            End();
            return;
        }
        var (worldPosition, worldAngles, worldScale) = (WorldPosition, WorldAngles, GetWorldScale());
        Detach();
        if (parent == null)
        {
            Parent = null!;
            SetScene(Scenes.Current);
            Scenes.Current.RootList.Add(this);
        }
        else
        {
            Parent = parent;
            (parent.children ??= []).Add(this);
            SetScene(parent.scene);
        }
        InvalidateWorld();
        if (keepWorld)
        {
            WorldAngles = worldAngles;
            var parentScale = Parent?.GetWorldScale() ?? Vector3.One;
            Scale = new Vector3(DivideSafely(worldScale.X, parentScale.X), DivideSafely(worldScale.Y, parentScale.Y), DivideSafely(worldScale.Z, parentScale.Z));
            WorldPosition = worldPosition;
        }
        RefreshShown();
        DrawList.InvalidateOrder();
    }

    /// <summary>Lets the topmost parent and all below it survive scene loads.</summary>
    public void Keep()
    {
        var root = this;
        while (root.Parent is not null)
            root = root.Parent;
        if (root.scene == Scenes.Persistent || root.scene == null)
            return;
        root.scene.RootList.Remove(root);
        Scenes.Persistent.RootList.Add(root);
        root.SetScene(Scenes.Persistent);
        DrawList.InvalidateOrder();
    }

    /// <summary>
    /// Takes the object and all below it out of the world at once. The hooks run at the end of the frame and
    /// still find everything alive; only then does it equal null.
    /// </summary>
    public void End()
    {
        if (IsDestroyed || scene == null)
            return;
        Detach();
        SetScene(null);
        MarkEnding();
        Platform.World.Remove(this);
        DrawList.InvalidateOrder();
    }

    internal Component? Get(Type type)
    {
        foreach (var component in Components)
        {
            if (type.IsInstanceOfType(component))
                return component;
        }
        return null;
    }

    public T Get<T>()
    {
        foreach (var component in Components)
        {
            if (component is T found && !component.IsDestroyed)
                return found;
        }
        return default!;
    }

    public T Add<T>()
        where T : Component, new()
    {
        var component = new T();
        Attach(component);
        Platform.World.NotifyShownChanged([component]);
        DrawList.InvalidateOrder();
        return component;
    }

    /// <summary>An object that belongs to no scene yet: it is shown and created with <see cref="AddToScene"/>.</summary>
    internal static SceneObject CreateDetached(string name) => new(name, null);

    /// <summary>The same without components and children.</summary>
    internal static SceneObject CreateDetachedLike(SceneObject source) => new(source.Name, null)
    {
        Tag = source.Tag,
        layer = source.layer,
        Active = source.Active,
        position = source.position,
        angles = source.angles,
        scale = source.scale,
    };

    /// <summary>Puts a built object and all below it at the root of a scene without creating it yet.</summary>
    internal void AddToSceneInactive(Scene target)
    {
        target.RootList.Add(this);
        SetScene(target);
    }

    internal void AddToScene(Scene target)
    {
        AddToSceneInactive(target);
        Platform.World.Wake([this]);
        DrawList.InvalidateOrder();
    }

    /// <summary>Adds a child while building; nothing is created or shown.</summary>
    internal void AddDetachedChild(SceneObject child)
    {
        child.Parent = this;
        (children ??= []).Add(child);
    }

    internal void SetInitialActive(bool on) => Active = on;

    internal void Attach(Component component)
    {
        component.Self = this;
        Components.Add(component);
    }

    /// <summary>Works out anew who is shown and collects the components of all objects that changed.</summary>
    internal void UpdateShown(List<Component> changed)
    {
        if (ShouldShow == IsShown)
            return;
        IsShown = !IsShown;
        changed.AddRange(Components);
        foreach (var child in ChildList)
            child.UpdateShown(changed);
    }

    internal Vector3 GetWorldScale() => Parent is null ? scale : scale * Parent.GetWorldScale();

    static float DivideSafely(float a, float b) => b == 0 ? a : a / b;

    void RefreshShown()
    {
        if (ShouldShow != IsShown)
        {
            var changed = Platform.World.RentList();
            UpdateShown(changed);
            Platform.World.NotifyShownChanged(changed);
            Platform.World.ReturnList(changed);
            DrawList.InvalidateOrder();
        }
    }

    void MarkEnding()
    {
        isEnding = true;
        IsShown = false;
        foreach (var child in ChildList)
            child.MarkEnding();
    }

    void Detach()
    {
        if (Parent is not null)
            Parent.ChildList.Remove(this);
        else
            scene?.RootList.Remove(this);
    }

    void SetScene(Scene? target)
    {
        scene = target;
        foreach (var child in ChildList)
            child.SetScene(target);
    }

    void InvalidateWorld()
    {
        if (isWorldOutdated)
            return;
        isWorldOutdated = true;
        foreach (var child in ChildList)
            child.InvalidateWorld();
    }

    /// <summary>Turns about x and y squeeze and flip the flat picture.</summary>
    Matrix3x2 GetLocalMatrix()
    {
        var matrix = Matrix3x2.CreateScale(scale.X, scale.Y);
        if (angles != Vector3.Zero)
        {
            const float Degree = MathF.PI / 180;
            matrix *= Matrix3x2.CreateRotation(angles.Z * Degree);
            matrix *= Matrix3x2.CreateScale(MathF.Cos(angles.Y * Degree), MathF.Cos(angles.X * Degree));
        }
        matrix.Translation = new Vector2(position.X, position.Y);
        return matrix;
    }
}
