using System.Numerics;

namespace Platform;

/// <summary>An object in the scene tree, with components and child objects.</summary>
public sealed partial class SceneObject : EngineObject
{
    static readonly List<SceneObject> NoObjects = [];

    Vector3 position;
    Vector3 angles;
    Vector3 scale = Vector3.One;
    Matrix3x2 worldMatrix = Matrix3x2.Identity;
    bool isWorldMatrixOutdated = true;
    string? layer;
    Scene? scene;
    bool isBeingDestroyed;
    List<SceneObject>? children;

    /// <summary>Creates an empty object at the root of the active scene.</summary>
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

    /// <summary>Name of the layer. Each camera draws one layer. Defaults to the parent's layer.</summary>
    public string Layer
    {
        get => layer ?? Parent?.Layer ?? "";
        set
        {
            layer = value;
            DrawList.InvalidateOrder();
        }
    }

    /// <summary>Whether the object itself is active. An inactive parent still hides it.</summary>
    public bool Active { get; private set; } = true;

    /// <summary>Whether the object and all its parents are active.</summary>
    public bool IsShown { get; private set; }

    /// <summary>The component that is fading out this object after it was hidden, or null.</summary>
    internal Afterimage? Afterimage { get; set; }

    public Vector3 Position
    {
        get => position;
        set
        {
            if (position != value)
            {
                position = value;
                InvalidateWorldMatrix();
            }
        }
    }

    /// <summary>Rotation in degrees. Positive z is counterclockwise.</summary>
    public Vector3 Angles
    {
        get => angles;
        set
        {
            if (angles != value)
            {
                angles = value;
                InvalidateWorldMatrix();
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
                InvalidateWorldMatrix();
            }
        }
    }

    public Vector3 WorldPosition
    {
        get => new(WorldMatrix.Translation, position.Z + (Parent?.WorldPosition.Z ?? 0));
        set
        {
            if (Parent is null)
            {
                Position = value;
                return;
            }

            // If the parent's scale is 0, every local position has the same world position, so keep the current one.
            if (Matrix3x2.Invert(Parent.WorldMatrix, out var inverse))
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

    public SceneObject[] Children => ChildList.ToArray();

    public int ChildCount => ChildList.Count;

    /// <summary>Index among all siblings, including hidden ones.</summary>
    public int Index
    {
        get
        {
            var siblings = Parent is null ? scene?.RootList : Parent.ChildList;
            return siblings?.IndexOf(this) ?? 0;
        }
    }

    /// <summary>Transforms local coordinates to scene coordinates.</summary>
    internal Matrix3x2 WorldMatrix
    {
        get
        {
            if (isWorldMatrixOutdated)
            {
                worldMatrix = Parent is null ? GetLocalMatrix() : GetLocalMatrix() * Parent.WorldMatrix;
                isWorldMatrixOutdated = false;
            }

            return worldMatrix;
        }
    }

    bool ShouldShow => Active && scene != null && (Parent is null || Parent.IsShown);

    internal List<SceneObject> ChildList => children ?? NoObjects;

    internal List<Component> Components { get; } = [];

    /// <summary>The scene that the object belongs to, or null for templates and destroyed objects.</summary>
    internal Scene? Scene => scene;

    /// <summary>The object's path from the root, used in messages.</summary>
    internal string Path => Parent is null ? Name : $"{Parent.Path}/{Name}";

    public SceneObject Child(int index) => index >= 0 && index < ChildCount ? ChildList[index] : null!;

    /// <summary>Creates a copy of this object or template at the root of the active scene.</summary>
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
        UpdateVisibility();
    }

    /// <summary>
    /// Makes this object the last child of <paramref name="parent"/>, or a root of the active scene if the parent is
    /// null.
    /// </summary>
    public void SetParent(SceneObject? parent, bool keepWorld = false)
    {
        if (isBeingDestroyed || parent?.isBeingDestroyed == true)
        {
            // Adding an object to a destroyed parent destroys the object, too.
            End();
            return;
        }

        var worldPosition = WorldPosition;
        var worldAngles = WorldAngles;
        var worldScale = GetWorldScale();
        ChangeParent(parent);

        if (keepWorld)
        {
            WorldAngles = worldAngles;
            var parentScale = Parent?.GetWorldScale() ?? Vector3.One;
            Scale = DivideSafely(worldScale, parentScale);
            WorldPosition = worldPosition;
        }

        UpdateVisibility();
        DrawList.InvalidateOrder();
    }

    /// <summary>Makes the whole tree that contains this object persistent, so that it survives scene changes.</summary>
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
    /// Destroys the object and its children. They are hidden immediately, but compare equal to null only after this
    /// frame.
    /// </summary>
    public void End()
    {
        if (IsDestroyed || scene == null)
            return;

        Detach();
        SetScene(null);
        MarkAsBeingDestroyed();
        World.Remove(this);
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
        World.NotifyVisibilityChanged([component]);
        DrawList.InvalidateOrder();
        return component;
    }

    /// <summary>
    /// Creates an object that doesn't belong to a scene yet. Call <see cref="AddToScene"/> to show it.
    /// </summary>
    internal static SceneObject CreateDetached(string name) => new(name, null);

    /// <summary>Creates a detached object with the same properties, but without components and children.</summary>
    internal static SceneObject CreateDetachedLike(SceneObject source) => new(source.Name, null)
    {
        Tag = source.Tag,
        layer = source.layer,
        Active = source.Active,
        position = source.position,
        angles = source.angles,
        scale = source.scale,
    };

    internal void AddToSceneWithoutActivating(Scene target)
    {
        target.RootList.Add(this);
        SetScene(target);
    }

    internal void AddToScene(Scene target)
    {
        AddToSceneWithoutActivating(target);
        World.Activate([this]);
        DrawList.InvalidateOrder();
    }

    internal void AddChildWhileDetached(SceneObject child)
    {
        child.Parent = this;
        (children ??= []).Add(child);
    }

    /// <summary>Sets <see cref="Active"/> on a detached object, which has nothing to show or hide yet.</summary>
    internal void SetInitialActive(bool on) => Active = on;

    internal void Attach(Component component)
    {
        component.Self = this;
        Components.Add(component);
    }

    /// <summary>
    /// Updates <see cref="IsShown"/> of this object and its children. Fills <paramref name="changed"/> with the
    /// components of all objects that were shown or hidden.
    /// </summary>
    internal void UpdateIsShown(List<Component> changed)
    {
        if (ShouldShow == IsShown)
            return;

        IsShown = !IsShown;
        changed.AddRange(Components);
        foreach (var child in ChildList)
            child.UpdateIsShown(changed);
    }

    internal Vector3 GetWorldScale() => Parent is null ? scale : scale * Parent.GetWorldScale();

    /// <summary>Returns <c>a / b</c>. Coordinates that would be divided by 0 stay unchanged.</summary>
    static Vector3 DivideSafely(Vector3 a, Vector3 b) =>
        a / new Vector3(b.X == 0 ? 1 : b.X, b.Y == 0 ? 1 : b.Y, b.Z == 0 ? 1 : b.Z);

    void UpdateVisibility()
    {
        if (ShouldShow == IsShown)
            return;

        var changed = World.RentList();
        UpdateIsShown(changed);
        World.NotifyVisibilityChanged(changed);
        World.ReturnList(changed);
        DrawList.InvalidateOrder();
    }

    void ChangeParent(SceneObject? parent)
    {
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

        InvalidateWorldMatrix();
    }

    void MarkAsBeingDestroyed()
    {
        isBeingDestroyed = true;
        IsShown = false;
        foreach (var child in ChildList)
            child.MarkAsBeingDestroyed();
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

    void InvalidateWorldMatrix()
    {
        if (isWorldMatrixOutdated)
            return;
        isWorldMatrixOutdated = true;
        foreach (var child in ChildList)
            child.InvalidateWorldMatrix();
    }

    Matrix3x2 GetLocalMatrix()
    {
        var matrix = Matrix3x2.CreateScale(scale.X, scale.Y);
        if (angles != Vector3.Zero)
        {
            const float Degree = MathF.PI / 180;
            matrix *= Matrix3x2.CreateRotation(angles.Z * Degree);

            // Objects are flat, so rotating them about x or y only makes them narrower or mirrors them.
            var foreshortening = new Vector2(MathF.Cos(angles.Y * Degree), MathF.Cos(angles.X * Degree));
            matrix *= Matrix3x2.CreateScale(foreshortening);
        }

        matrix.Translation = new Vector2(position.X, position.Y);
        return matrix;
    }
}
