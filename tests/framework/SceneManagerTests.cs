namespace Velmira.Tests.Framework;

public class SceneManagerTests
{
    [Fact]
    public void Scene_changes_after_the_fade_out()
    {
        const int FadeFrames = 30;
        using var host = new TestHost("TestSystem");
        var sceneManager = SceneObject.Find<kx_SceneManager>();

        Assert.True(sceneManager.LoadSceneRoot("RoomA"));

        host.RunFrames(FadeFrames - 1);
        Assert.Equal("TestSystem", Scenes.Active);
        host.RunFrames();
        Assert.Equal("RoomA", Scenes.Active);
    }

    [Fact]
    public void Requests_are_rejected_until_the_frame_after_the_scene_change()
    {
        using var host = new TestHost("TestSystem");
        var sceneManager = SceneObject.Find<kx_SceneManager>();

        sceneManager.LoadSceneRoot("RoomA");
        Assert.False(sceneManager.LoadSceneRoot("RoomC"));

        host.RunUntil(() => Scenes.Active == "RoomA");
        Assert.False(sceneManager.LoadSceneNextAdd("RoomB"));

        host.RunFrames();
        Assert.True(sceneManager.LoadSceneNextAdd("RoomB"));
    }

    [Fact]
    public void Scene_cannot_be_added_twice_in_a_row()
    {
        using var host = new TestHost("TestSystem");
        var sceneManager = OpenScenes(host, "RoomA");
        Assert.False(sceneManager.LoadSceneNextAdd("RoomA"));
    }

    [Fact]
    public void Opened_scenes_are_added_to_the_list()
    {
        using var host = new TestHost("TestSystem");

        var sceneManager = OpenScenes(host, "RoomA", "RoomB", "RoomC");

        Assert.Equal(3, sceneManager.GetSceneCount());
        Assert.Equal(2, sceneManager.GetSceneIndex());
        Assert.True(sceneManager.IsSceneTail());
        Assert.Equal("RoomB", sceneManager.GetPrevScene());
    }

    [Fact]
    public void Player_cannot_go_back_beyond_the_first_scene()
    {
        using var host = new TestHost("TestSystem");
        var sceneManager = OpenScenes(host, "RoomA", "RoomB", "RoomC");
        Assert.False(sceneManager.LoadSceneBack(3));
    }

    [Fact]
    public void Going_back_removes_the_later_scenes_from_the_list()
    {
        using var host = new TestHost("TestSystem");
        var sceneManager = OpenScenes(host, "RoomA", "RoomB", "RoomC");

        Assert.True(sceneManager.LoadSceneBack(2));
        host.RunUntil(() => !sceneManager.IsBusy());

        Assert.Equal("RoomA", Scenes.Active);
        Assert.False(sceneManager.CheckLoadFailed());
        Assert.Equal(0, sceneManager.GetSceneIndex());
        Assert.Equal(1, sceneManager.GetSceneCount());
    }

    [Fact]
    public void Player_can_go_back_without_removing_scenes_from_the_list()
    {
        // This value has a special meaning: go back by one scene, but keep the list.
        const int KeepList = 0;
        using var host = new TestHost("TestSystem");
        var sceneManager = OpenScenes(host, "RoomA", "RoomB");

        Assert.True(sceneManager.LoadSceneBack(KeepList));
        host.RunUntil(() => !sceneManager.IsBusy());

        Assert.Equal("RoomA", Scenes.Active);
        Assert.Equal(2, sceneManager.GetSceneCount());
    }

    [Fact]
    public void Callbacks_run_once_before_and_after_a_scene_change()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var sceneManager = SceneObject.Find<kx_SceneManager>();
        var calls = new List<string>();
        sceneManager.SetSceneEndCallback(() =>
        {
            calls.Add("before");
            Assert.NotNull(SceneObject.Find("RoomA"));
        });
        sceneManager.SetAfterLoadCallback(() =>
        {
            calls.Add("after");
            // The objects of the new scene are created later.
            Assert.Null(SceneObject.Find("RoomB"));
        });

        sceneManager.LoadSceneRoot("RoomB");
        host.RunUntil(() => !sceneManager.IsBusy());
        Assert.Equal(["before", "after"], calls);

        // The next scene change doesn't run them again.
        Assert.True(sceneManager.ReloadScene());
        host.RunUntil(() => !sceneManager.IsBusy());
        Assert.Equal(["before", "after"], calls);
    }

    [Fact]
    public void Only_additive_scenes_report_their_roots()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var sceneManager = SceneObject.Find<kx_SceneManager>();

        sceneManager.LoadSceneAdditive("RoomB");
        Assert.True(sceneManager.IsLoadingAdditive());
        host.RunUntil(() => !sceneManager.IsLoadingAdditive(), max: 5);

        var root = Assert.Single(sceneManager.GetDataAdditive("RoomB")!.Roots);
        Assert.Equal("RoomB", root.Name);
        Assert.Null(sceneManager.GetDataAdditive("RoomA"));
    }

    [Fact]
    public void Additive_scene_can_be_hidden()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var sceneManager = SceneObject.Find<kx_SceneManager>();
        sceneManager.LoadSceneAdditive("RoomB");
        sceneManager.LoadSceneAdditive("RoomC", is_async: true);
        host.RunUntil(() => !sceneManager.IsLoadingAdditive(), max: 5);

        sceneManager.SetActiveAdditiveRoot("RoomC", active: false);

        Assert.False(host.Get("RoomC").Active);
        Assert.True(host.Get("RoomB").Active);
    }

    [Fact]
    public void Missing_system_objects_are_created_if_they_have_a_template()
    {
        using var host = new TestHost("RoomA");

        Assert.True(kx_uo.Fade());
        Assert.Same(kx_uo.GetRootSystem2D(), kx_uo.GetFade().Self.Parent);
        Assert.NotNull(kx_uo.GetSound());
        Assert.NotNull(kx_uo.GetPad());

        const string UnknownTemplate = "KXR/Nothing";
        Assert.Null(kx_uo.GetInstance<Toggle>(UnknownTemplate));
    }

    [Fact]
    public void System_objects_survive_a_scene_change()
    {
        using var host = new TestHost("RoomA");
        var (fade, sound) = (kx_uo.GetFade(), kx_uo.GetSound());

        Scenes.Load("RoomB");
        host.RunFrames(2);

        Assert.Same(fade, kx_uo.GetFade());
        Assert.Same(sound, kx_uo.GetSound());
    }

    [Fact]
    public void Direct_child_is_found_before_a_deeper_one()
    {
        using var host = new TestHost("RoomA");
        var root = host.Get("RoomA");
        var box = AddChild(root, "Box");
        AddChild(box, "Icon");
        var directIcon = AddChild(root, "Icon");

        Assert.Same(directIcon, kx_uo.FindChild(root, "Icon", reflexive: true));
    }

    [Fact]
    public void Deep_search_can_skip_hidden_objects()
    {
        using var host = new TestHost("RoomA");
        var root = host.Get("RoomA");
        var box = AddChild(root, "Box");
        var iconInBox = AddChild(box, "Icon");
        var iconAfterBox = AddChild(root, "Icon");
        Assert.Same(iconInBox, root.FindDeep("Icon"));

        box.SetActive(false);

        Assert.Same(iconAfterBox, root.FindDeep("Icon", includeInactive: false));
    }

    [Fact]
    public void Child_is_found_by_part_of_its_name_only_on_request()
    {
        using var host = new TestHost("RoomA");
        var root = host.Get("RoomA");
        var icon = AddChild(root, "Icon");

        Assert.Same(icon, kx_uo.FindChildContains(root, "co", reflexive: false));
        Assert.Null(kx_uo.FindChild(root, "Ico", reflexive: true));
    }

    [Fact]
    public void Ancestor_above_the_direct_parent_is_found_only_on_request()
    {
        using var host = new TestHost("RoomA");
        var root = host.Get("RoomA");
        var icon = AddChild(AddChild(root, "Box"), "Icon");

        Assert.Same(root, kx_uo.FindParent(icon, "RoomA", reflexive: true));
        Assert.Null(kx_uo.FindParent(icon, "RoomA", reflexive: false));
    }

    [Fact]
    public void System_objects_allocate_nothing_per_frame()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        kx_uo.GetSound().PlayBgm("MENU");
        // The first frames may still allocate memory.
        host.RunFrames(120);

        long allocatedBefore = GC.GetAllocatedBytesForCurrentThread();
        host.RunFrames(600);

        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - allocatedBefore);
    }

    static SceneObject AddChild(SceneObject parent, string name)
    {
        var child = new SceneObject(name);
        child.SetParent(parent);
        return child;
    }

    /// <summary>Opens scenes one after another, so that the player can go back from the last one.</summary>
    static kx_SceneManager OpenScenes(TestHost host, string first, params string[] others)
    {
        var sceneManager = SceneObject.Find<kx_SceneManager>();
        sceneManager.LoadSceneRoot(first);
        host.RunUntil(() => Scenes.Active == first && !sceneManager.IsBusy());

        foreach (string scene in others)
        {
            sceneManager.LoadSceneNextAdd(scene);
            host.RunUntil(() => Scenes.Active == scene && !sceneManager.IsBusy());
        }

        return sceneManager;
    }
}
