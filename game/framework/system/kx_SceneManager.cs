namespace Velmira;

/// <summary>
/// Changes scenes after a fade-out. Keeps a list of scene names, so that the player can go back. Requests are rejected
/// while a scene change is in progress.
/// </summary>
public class kx_SceneManager : Component
{
    /// <summary>The initial contents of the scene list.</summary>
    public string[] StageList = ["Game"];

    readonly List<string> m_list = [];
    readonly List<kx_SceneDataAdditive> m_add_list = [];
    int m_scene_index = -1;
    int m_load_scene = -1, m_load_scene_prev = -1;

    /// <summary>Number of scenes to remove from the end of the list after the requested scene is loaded.</summary>
    int m_loaded_pop;

    string m_scene_prev = "";
    bool m_is_load_frame, m_add_load_check;
    Action? m_scene_end_callback, m_scene_load_callback;
    kx_ManageFps m_fps;

    protected override void OnCreate()
    {
        Self.Keep();
        m_fps = kx_uo.GetFps();
    }

    protected override void OnStart() => m_list.AddRange(StageList);

    protected override void OnFrame()
    {
        if (m_is_load_frame)
            m_is_load_frame = false;
        else if (m_load_scene >= 0 && !kx_uo.IsFade())
            LoadRequestedScene();
        CollectAdditiveRoots();
    }

    /// <summary>
    /// Loads a scene from the list, with or without a fade-out. Like all Load methods, returns false if the request is
    /// rejected.
    /// </summary>
    public bool LoadScene(int index, bool fade_out)
    {
        if (IsBusy() || index < 0 || index >= m_list.Count)
            return false;

        if (fade_out)
        {
            kx_uo.Fade();
            m_load_scene = index;
        }
        else
        {
            Load(index);
        }

        return true;
    }

    public bool ReloadScene() => LoadScene(m_scene_index, fade_out: true);

    public bool LoadSceneNext() => LoadScene(m_scene_index + 1, fade_out: true);

    /// <summary>
    /// Goes back by <paramref name="n"/> scenes and removes them from the list. With 0, goes back by one and removes
    /// nothing.
    /// </summary>
    public bool LoadSceneBack(int n = 1)
    {
        int stepCount = Math.Max(n, 1);
        int removedCount = Math.Max(n, 0);
        bool isAccepted = LoadScene(m_scene_index - stepCount, fade_out: true);
        if (isAccepted)
            m_loaded_pop = removedCount;
        return isAccepted;
    }

    public bool LoadSceneNextAdd(string name)
    {
        if (IsBusy())
            return false;
        bool isAdded = AddScene(name);
        return isAdded && LoadSceneNext();
    }

    /// <summary>Loads a scene and makes it the only one in the list.</summary>
    public bool LoadSceneRoot(string name)
    {
        if (IsBusy())
            return false;
        m_list.Clear();
        m_scene_index = -1;
        return LoadSceneNextAdd(name);
    }

    /// <param name="same_check">Whether to reject a scene that is already the last one in the list.</param>
    public bool AddScene(string name, bool same_check = true)
    {
        if (same_check && m_list.Count > 0 && m_list[^1] == name)
            return false;
        kx_u.PRINT("Add scene " + name);
        m_list.Add(name);
        return true;
    }

    public void InsertScene(string name, int index) => m_list.Insert(kx_u.Clampi(index, 0, m_list.Count), name);

    public void RemoveScene(int index)
    {
        if (index >= 0 && index < m_list.Count)
            m_list.RemoveAt(index);
    }

    /// <summary>
    /// Removes the last scenes from the list. If the current scene is one of them, the index moves to the last remaining
    /// scene.
    /// </summary>
    public void PopScene(int count = 1)
    {
        int removedCount = Math.Min(count, m_list.Count);
        for (int i = 0; i < removedCount; i++)
        {
            m_list.RemoveAt(m_list.Count - 1);
            if (m_scene_index >= m_list.Count)
                m_scene_index--;
        }
    }

    /// <summary>Sets a callback that runs once, immediately before the next scene change.</summary>
    public void SetSceneEndCallback(Action? action) => m_scene_end_callback = action;

    /// <summary>
    /// Sets a callback that runs once, immediately after the next scene change. The new scene's objects don't exist
    /// yet.
    /// </summary>
    public void SetAfterLoadCallback(Action? action) => m_scene_load_callback = action;

    public bool IsBusy() => m_load_scene >= 0 || m_is_load_frame;

    public bool IsLoadFrame() => m_is_load_frame;

    public int GetSceneIndex() => m_scene_index;

    public int GetSceneCount() => m_list.Count;

    public int GetLoadSceneIndex() => m_load_scene;

    public string? GetScene(int index) => index >= 0 && index < m_list.Count ? m_list[index] : null;

    public string? GetLoadScene() => GetScene(m_load_scene);

    public bool IsSceneTail() => m_list.Count > 0 && m_scene_index >= m_list.Count - 1;

    public string GetCurrentScene() => Scenes.Active;

    public Scene? GetActiveScene() => Scenes.Get(Scenes.Active);

    public string GetPrevScene() => m_scene_prev;

    /// <summary>Sets the scene index back to the value before the last scene change. Doesn't load a scene.</summary>
    public void PrevSceneIndexFoece() => m_scene_index = m_load_scene_prev;

    /// <summary>Whether the active scene differs from the current entry in the list.</summary>
    public bool CheckLoadFailed() => !IsBusy() && GetScene(m_scene_index) is { } name && name != Scenes.Active;

    /// <param name="is_async">Unused. Scenes are always created between two frames.</param>
    public void LoadSceneAdditive(string name, bool is_async = false)
    {
        var scene = Scenes.LoadAdditive(name);
        if (scene == null)
            return;
        m_add_list.Add(new kx_SceneDataAdditive { Name = name, SceneData = scene });
        m_add_load_check = true;
    }

    public kx_SceneDataAdditive? GetDataAdditive(string name) => m_add_list.Find(data => data.Name == name);

    public List<kx_SceneDataAdditive> GetDataAdditive() => [.. m_add_list];

    /// <summary>
    /// Shows or hides an additive scene. Only works after <see cref="IsLoadingAdditive"/> has returned false.
    /// </summary>
    public void SetActiveAdditiveRoot(string name, bool active)
    {
        foreach (var root in GetDataAdditive(name)?.Roots ?? [])
            root.SetActive(active);
    }

    public bool IsLoadingAdditive() => m_add_load_check;

    void LoadRequestedScene()
    {
        Load(m_load_scene);

        // If the player went back, remove the scenes that they left from the list.
        PopScene(m_loaded_pop);
        m_loaded_pop = 0;

        if (m_fps != null)
            m_fps.SetLoadWait();
    }

    void Load(int index)
    {
        Once.Run(ref m_scene_end_callback);
        m_scene_prev = Scenes.Active;
        Scenes.Load(m_list[index]);

        m_add_list.Clear();
        m_add_load_check = false;
        m_load_scene_prev = m_scene_index;
        m_scene_index = index;
        m_load_scene = -1;
        m_is_load_frame = true;

        Once.Run(ref m_scene_load_callback);
    }

    void CollectAdditiveRoots()
    {
        if (!m_add_load_check)
            return;

        m_add_load_check = false;
        foreach (var data in m_add_list)
        {
            if (data.LoadAsyncWait)
                m_add_load_check = true;
            else if (data.Roots.Length == 0)
                data.Roots = data.SceneData.Roots;
        }
    }
}
