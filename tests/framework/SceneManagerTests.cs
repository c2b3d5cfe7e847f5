namespace Velmira.Tests.Framework;

public class SceneManagerTests
{
    [Fact]
    public void Scenes_can_be_added_and_removed()
    {
        using var host = new TestHost("TestSystem");
        var sceneManager = SceneObject.Find<kx_SceneManager>();

        Assert.True(sceneManager.LoadSceneRoot("RoomA"));
        host.RunFrames(29);
        Assert.Equal("TestSystem", Scenes.Active);
        Assert.False(sceneManager.LoadSceneRoot("RoomC"));
        host.RunFrames();
        Assert.Equal("RoomA", Scenes.Active);
        Assert.False(sceneManager.LoadSceneNextAdd("RoomB"));
        host.RunFrames();

        // RoomA is already the last scene in the list.
        Assert.False(sceneManager.LoadSceneNextAdd("RoomA"));
        // The screen is already black, so these scenes load without a fade-out.
        AddScene(host, sceneManager, "RoomB");
        AddScene(host, sceneManager, "RoomC");
        Assert.Equal(("RoomB", 2, true), (sceneManager.GetPrevScene(), sceneManager.GetSceneIndex(), sceneManager.IsSceneTail()));

        Assert.False(sceneManager.LoadSceneBack(5));
        Assert.True(sceneManager.LoadSceneBack(2));
        host.RunFrames(2);
        Assert.Equal(("RoomA", 0, 1), (Scenes.Active, sceneManager.GetSceneIndex(), sceneManager.GetSceneCount()));
        Assert.False(sceneManager.CheckLoadFailed());

        AddScene(host, sceneManager, "RoomB");
        Assert.True(sceneManager.LoadSceneBack(0));
        host.RunFrames(2);
        Assert.Equal(("RoomA", 2), (Scenes.Active, sceneManager.GetSceneCount()));
    }

    [Fact]
    public void Callbacks_run_once_before_and_after_a_scene_change()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var sceneManager = SceneObject.Find<kx_SceneManager>();
        var calls = new List<string>();
        sceneManager.SetSceneEndCallback(() => calls.Add("end of " + SceneObject.Find("RoomA").Name));
        sceneManager.SetAfterLoadCallback(() => calls.Add("RoomB has objects: " + (SceneObject.Find("RoomB") != null)));

        sceneManager.LoadSceneRoot("RoomB");
        host.RunFrames(31);
        sceneManager.ReloadScene();
        host.RunFrames(2);

        Assert.Equal(["end of RoomA", "RoomB has objects: False"], calls);
    }

    [Fact]
    public void Additive_scenes_report_their_roots()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var sceneManager = SceneObject.Find<kx_SceneManager>();
        sceneManager.LoadSceneAdditive("RoomB");
        sceneManager.LoadSceneAdditive("RoomC", is_async: true);
        Assert.True(sceneManager.IsLoadingAdditive());

        host.RunUntil(() => !sceneManager.IsLoadingAdditive(), 5);
        sceneManager.SetActiveAdditiveRoot("RoomC", active: false);

        Assert.Equal("RoomB", Assert.Single(sceneManager.GetDataAdditive("RoomB")!.Roots).Name);
        Assert.False(host.Get("RoomC").Active);
        Assert.Null(sceneManager.GetDataAdditive("RoomA"));
    }

    [Fact]
    public void Missing_system_objects_are_created()
    {
        using var host = new TestHost("RoomA");
        Assert.True(kx_uo.Fade());
        Assert.Same(kx_uo.GetRootSystem2D(), kx_uo.GetFade().Self.Parent);
        Assert.NotNull(kx_uo.GetSound());
        Assert.NotNull(kx_uo.GetPad());
        Assert.Null(kx_uo.GetInstance<Toggle>("KXR/Nothing"));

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
        var first = AddChild(root, "First");
        var nestedIcon = AddChild(first, "Icon");
        var directIcon = AddChild(root, "Icon");

        Assert.Same(directIcon, kx_uo.FindChild(root, "Icon", reflexive: true));
        Assert.Same(nestedIcon, kx_uo.FindChildContains(first, "co", reflexive: false));
        Assert.Null(kx_uo.FindChild(root, "Ico", reflexive: true));
        Assert.Same(root, kx_uo.FindParent(nestedIcon, "RoomA", reflexive: true));
        Assert.Null(kx_uo.FindParent(nestedIcon, "RoomA", reflexive: false));
        Assert.Same(nestedIcon, root.FindDeep("Icon"));
        first.SetActive(false);
        Assert.Same(directIcon, root.FindDeep("Icon", includeInactive: false));
    }

    [Fact]
    public void System_objects_allocate_nothing_per_frame()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        kx_uo.GetSound().PlayBgm("MENU");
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

    /// <summary>Opens a scene from which the player can return to the previous one.</summary>
    static void AddScene(TestHost host, kx_SceneManager sceneManager, string name)
    {
        Assert.True(sceneManager.LoadSceneNextAdd(name));
        host.RunFrames(2);
        Assert.Equal(name, Scenes.Active);
    }
}
