namespace Velmira;

/// <summary>Finds the shared system objects. Creates them from their templates on first use.</summary>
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

    /// <summary>
    /// Full path of the preferred template for the sound player. If it doesn't exist, <see cref="PRE_SOUND"/> is used.
    /// </summary>
    public static string PRE_SOUND_MANA = "BundlePrefab/SoundManager";

    // Cached because they are used every frame.
    static kx_SystemFade? fade;
    static kx_ManageFps? fps;

    /// <summary>
    /// Returns the shared component of this type. Creates it from its template if necessary. Null if there is no
    /// template.
    /// </summary>
    public static T GetInstance<T>(string path) where T : Component
    {
        var found = SceneObject.Find<T>();
        if (found != null)
            return found;
        var instance = Create(path, path);
        return instance == null ? null! : instance.Get<T>();
    }

    /// <summary>
    /// Returns the parent of shared objects that are drawn on the screen, such as the fade. It survives scene changes.
    /// </summary>
    public static SceneObject GetRootSystem2D()
    {
        var root = SceneObject.Find(ROOT_SYSTEM_2D);
        if (root != null)
            return root;

        root = Create(GetTemplatePath(ROOT_SYSTEM_2D), ROOT_SYSTEM_2D);
        if (root != null)
            root.Keep();
        return root!;
    }

    public static kx_SystemFade GetFade()
    {
        if (fade == null)
            fade = GetSystemComponent<kx_SystemFade>(PRE_FADE);
        return fade;
    }

    public static kx_ManageFps GetFps()
    {
        if (fps == null)
            fps = GetSystemComponent<kx_ManageFps>(PRE_FPS);
        return fps;
    }

    public static kx_SystemPad GetPad() => GetInstance<kx_SystemPad>(GetTemplatePath(PRE_PAD));

    public static kx_SystemSound GetSound()
    {
        var sound = GetInstance<kx_SystemSound>(PRE_SOUND_MANA);
        return sound != null ? sound : GetInstance<kx_SystemSound>(GetTemplatePath(PRE_SOUND));
    }

    /// <summary>Returns the duration of a frame in units of 1/60 second.</summary>
    public static float GetUpdateFrame()
    {
        var manager = GetFps();
        return manager == null ? 1 : manager.GetUpdateFrame();
    }

    /// <summary>Fades to black. Returns false if there is no fade object.</summary>
    public static bool Fade()
    {
        var systemFade = GetFade();
        if (systemFade == null)
            return false;
        systemFade.Fade(systemFade.FadeColorDefault, systemFade.FadeFrameDefault);
        return true;
    }

    /// <summary>Fades the screen in. Returns false if there is no fade object.</summary>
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

    /// <summary>
    /// Returns the direct child with the given name. If there is none and <paramref name="reflexive"/> is true,
    /// searches the other descendants.
    /// </summary>
    public static SceneObject FindChild(SceneObject root, string child_name, bool reflexive) =>
        FindChild(root, child_name, reflexive, static (name, childName) => name == childName)!;

    /// <summary>
    /// Like <see cref="FindChild(SceneObject, string, bool)"/>, but also accepts names that only contain the given
    /// text.
    /// </summary>
    public static SceneObject FindChildContains(SceneObject root, string child_name, bool reflexive) =>
        FindChild(root, child_name, reflexive, static (name, text) => name.Contains(text))!;

    /// <summary>
    /// Returns the direct parent if it has the given name. If <paramref name="reflexive"/> is true, searches all
    /// ancestors.
    /// </summary>
    public static SceneObject FindParent(SceneObject root, string parent_name, bool reflexive)
    {
        for (var parent = root.Parent; parent != null; parent = parent.Parent)
        {
            if (parent.Name == parent_name)
                return parent;
            if (!reflexive)
                break;
        }

        return null!;
    }

    public static SceneObject GetParentHighest(SceneObject obj)
    {
        while (obj.Parent != null)
            obj = obj.Parent;
        return obj;
    }

    public static void SetRootOffset(SceneObject obj) => SetRootOffset(obj, GetParentHighest(obj));

    /// <summary>Moves the object to the root's position, but keeps its z coordinate.</summary>
    public static void SetRootOffset(SceneObject obj, SceneObject root) =>
        obj.WorldPosition = root.WorldPosition with { Z = obj.WorldPosition.Z };

    static SceneObject? FindChild(SceneObject root, string childName, bool isRecursive, Func<string, string, bool> isMatch)
    {
        for (int i = 0; i < root.ChildCount; i++)
        {
            if (isMatch(root.Child(i).Name, childName))
                return root.Child(i);
        }

        if (!isRecursive)
            return null;

        for (int i = 0; i < root.ChildCount; i++)
        {
            var found = FindChild(root.Child(i), childName, isRecursive, isMatch);
            if (found != null)
                return found;
        }

        return null;
    }

    /// <summary>
    /// Returns the shared component of this type. If there is none, creates it under the system root, where it is drawn
    /// in front of all screens and survives scene changes.
    /// </summary>
    static T GetSystemComponent<T>(string template) where T : Component
    {
        var found = SceneObject.Find<T>();
        if (found != null)
            return found;

        var root = GetRootSystem2D();
        found = GetInstance<T>(GetTemplatePath(template));
        if (found != null && root != null)
            found.Self.SetParent(root);
        return found!;
    }

    static string GetTemplatePath(string template) => $"{RES_ROOT}/{template}";

    static SceneObject? Create(string path, string name)
    {
        var template = Resources.Load<SceneObject>(path);
        if (template == null)
            return null;

        var instance = template.Clone();
        instance.Name = name;
        return instance;
    }
}
