namespace Velmira;

/// <summary>Finds the shared system objects, and makes each from its template when it is first asked for.</summary>
public static class kx_uo
{
    public static string ROOT_MAIN_2D = "Root2D";
    public static string ROOT_MAIN_3D = "Root3D";
    public static string ROOT_SYSTEM_2D = "RootSystem2D";
    public static string ROOT_SPRITE_2D = "RootSprite2D";

    /// <summary>Folder of the system templates.</summary>
    public static string RES_ROOT = "KXR";
    public static string PRE_PAD = "PrePad";
    public static string PRE_FADE = "PreFade";
    public static string PRE_SOUND = "PreSound";
    public static string PRE_FPS = "PreFps";

    /// <summary>Whole path of the sound player that is tried before <see cref="PRE_SOUND"/>.</summary>
    public static string PRE_SOUND_MANA = "BundlePrefab/SoundManager";

    // Asked for in every frame, so not searched for each time.
    static kx_SystemFade? fade;
    static kx_ManageFps? fps;

    /// <summary>The one component of this type; null when neither it nor its template exists.</summary>
    public static T GetInstance<T>(string path) where T : Component
    {
        var found = SceneObject.Find<T>();
        if (found != null)
            return found;
        var instance = Create(path, path);
        return instance == null ? null! : instance.Get<T>();
    }

    /// <summary>Carries the shared screen objects over all scene changes.</summary>
    public static SceneObject GetRootSystem2D()
    {
        var root = SceneObject.Find(ROOT_SYSTEM_2D);
        if (root != null)
            return root;
        root = Create(GetSystemPath(ROOT_SYSTEM_2D), ROOT_SYSTEM_2D);
        if (root != null)
            root.Keep();
        return root!;
    }

    public static kx_SystemFade GetFade() => fade != null ? fade : fade = GetSystemComponent<kx_SystemFade>(PRE_FADE);

    public static kx_ManageFps GetFps() => fps != null ? fps : fps = GetSystemComponent<kx_ManageFps>(PRE_FPS);

    public static kx_SystemPad GetPad() => GetInstance<kx_SystemPad>(GetSystemPath(PRE_PAD));

    public static kx_SystemSound GetSound()
    {
        var sound = GetInstance<kx_SystemSound>(PRE_SOUND_MANA);
        return sound != null ? sound : GetInstance<kx_SystemSound>(GetSystemPath(PRE_SOUND));
    }

    /// <summary>By this every step that is meant for 1/60 second is multiplied.</summary>
    public static float GetUpdateFrame()
    {
        var manager = GetFps();
        return manager == null ? 1 : manager.GetUpdateFrame();
    }

    /// <summary>Covers the screen with black; false without a fade object.</summary>
    public static bool Fade()
    {
        var systemFade = GetFade();
        if (systemFade == null)
            return false;
        systemFade.Fade(systemFade.FadeColorDefault, systemFade.FadeFrameDefault);
        return true;
    }

    /// <summary>Clears the screen; false without a fade object.</summary>
    public static bool FadeIn()
    {
        var systemFade = GetFade();
        if (systemFade == null)
            return false;
        systemFade.FadeIn();
        return true;
    }

    public static bool IsFade() => GetFade() != null && GetFade().IsBusy();

    public static bool IsFadeDraw() => GetFade() != null && GetFade().IsDraw();

    public static SceneObject GetObject(string name) => SceneObject.Find(name);

    public static SceneObject GetObject(string root_name, string child_name, bool reflexive)
    {
        var root = GetObject(root_name);
        return root == null ? null! : FindChild(root, child_name, reflexive);
    }

    /// <summary>A direct child by its whole name; with <paramref name="reflexive"/> then one further below.</summary>
    public static SceneObject FindChild(SceneObject root, string child_name, bool reflexive) =>
        FindChild(root, child_name, reflexive, static (name, wanted) => name == wanted);

    /// <summary>As <see cref="FindChild(SceneObject, string, bool)"/>, by a part of the name.</summary>
    public static SceneObject FindChildContains(SceneObject root, string child_name, bool reflexive) =>
        FindChild(root, child_name, reflexive, static (name, wanted) => name.Contains(wanted));

    public static SceneObject FindParent(SceneObject root, string parent_name, bool reflexive)
    {
        var parent = root.Parent;
        while (reflexive && parent != null && parent.Name != parent_name)
            parent = parent.Parent;
        return parent != null && parent.Name == parent_name ? parent : null!;
    }

    public static SceneObject GetParentHighest(SceneObject obj)
    {
        while (obj.Parent != null)
            obj = obj.Parent;
        return obj;
    }

    public static void SetRootOffset(SceneObject obj) => SetRootOffset(obj, GetParentHighest(obj));

    /// <summary>Puts the object where the root is, at its own depth.</summary>
    public static void SetRootOffset(SceneObject obj, SceneObject root) =>
        obj.WorldPosition = root.WorldPosition with { Z = obj.WorldPosition.Z };

    static SceneObject FindChild(SceneObject root, string wanted, bool reflexive, Func<string, string, bool> match)
    {
        for (int i = 0; i < root.ChildCount; i++)
        {
            if (match(root.Child(i).Name, wanted))
                return root.Child(i);
        }
        for (int i = 0; reflexive && i < root.ChildCount; i++)
        {
            var found = FindChild(root.Child(i), wanted, true, match);
            if (found != null)
                return found;
        }
        return null!;
    }

    /// <summary>Below the system root an object is drawn above the screens and outlives them.</summary>
    static T GetSystemComponent<T>(string template) where T : Component
    {
        var found = SceneObject.Find<T>();
        if (found != null)
            return found;
        var root = GetRootSystem2D();
        found = GetInstance<T>(GetSystemPath(template));
        if (found != null && root != null)
            found.Self.SetParent(root);
        return found!;
    }

    static string GetSystemPath(string template) => $"{RES_ROOT}/{template}";

    static SceneObject Create(string path, string name)
    {
        var template = Resources.Load<SceneObject>(path);
        if (template == null)
            return null!;
        var instance = template.Clone();
        instance.Name = name;
        return instance;
    }
}
