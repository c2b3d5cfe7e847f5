namespace Velmira;

/// <summary>
/// The player's way through the game: a list of scene names with a current place. Scenes change behind the screen fade.
/// While a change is on its way, every further request is refused.
/// </summary>
public class kx_SceneManager : Component
{
    /// <summary>The first entries of the list.</summary>
    public string[] StageList = ["Game"];

    readonly List<string> m_list = [];
    readonly List<kx_SceneDataAdditive> m_add_list = [];
    int m_scene_index = -1;
    int m_load_scene = -1, m_load_scene_prev = -1;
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
        if (m_load_scene < 0)
            m_is_load_frame = false;
        else if (m_is_load_frame)
            m_is_load_frame = false;
        else if (!kx_uo.IsFade())
            LoadRequestedScene();
        CollectAdditiveRoots();
    }

    /// <summary>Loads an entry of the list, behind a fade or at once. Like all requests it tells whether it was accepted.</summary>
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

    public bool ReloadScene() => LoadScene(m_scene_index, true);

    public bool LoadSceneNext() => LoadScene(m_scene_index + 1, true);

    /// <summary>Goes back and forgets the entries left behind. Below 1 it goes back by one and keeps them.</summary>
    public bool LoadSceneBack(int n = 1)
    {
        if (!LoadScene(m_scene_index - Math.Max(n, 1), true))
            return false;
        m_loaded_pop = Math.Max(n, 0);
        return true;
    }

    public bool LoadSceneNextAdd(string name) => !IsBusy() && AddScene(name) && LoadScene(m_scene_index + 1, true);

    /// <summary>Makes the scene the only entry.</summary>
    public bool LoadSceneRoot(string name)
    {
        if (IsBusy())
            return false;
        m_list.Clear();
        m_scene_index = -1;
        return LoadSceneNextAdd(name);
    }

    /// <param name="same_check">Refuses the name that is already the last one.</param>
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

    public void PopScene(int count = 1)
    {
        for (; count > 0 && m_list.Count > 0; count--)
        {
            m_list.RemoveAt(m_list.Count - 1);
            if (m_scene_index >= m_list.Count)
                m_scene_index--;
        }
    }

    /// <summary>Runs once, right before the next scene change.</summary>
    public void SetSceneEndCallback(Action? action) => m_scene_end_callback = action;

    /// <summary>Runs once, right after the next scene was asked for; its objects do not exist yet.</summary>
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

    public void PrevSceneIndexFoece() => m_scene_index = m_load_scene_prev;

    /// <summary>Whether the scene on screen is another than the list tells.</summary>
    public bool CheckLoadFailed() => !IsBusy() && GetScene(m_scene_index) is { } name && name != Scenes.Active;

    /// <param name="is_async">Changes nothing here: the engine never waits for a scene, it makes one between two frames.</param>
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

    /// <summary>Shows or hides a whole additive scene, once <see cref="IsLoadingAdditive"/> is over.</summary>
    public void SetActiveAdditiveRoot(string name, bool active)
    {
        foreach (var root in GetDataAdditive(name)?.Roots ?? [])
            root.SetActive(active);
    }

    public bool IsLoadingAdditive() => m_add_load_check;

    void LoadRequestedScene()
    {
        Load(m_load_scene);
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
