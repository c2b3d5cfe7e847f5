namespace Velmira.Tests.Framework;

public sealed class SceneManagerTests : IDisposable
{
    readonly TestHost host = new("TestSystem");
    readonly kx_SceneManager sceneManager = SceneObject.Find<kx_SceneManager>();

    public void Dispose() => host.Dispose();

    [Fact]
    public void Scene_changes_after_the_fade_out()
    {
        const int FadeFrames = 30;

        Assert.True(sceneManager.LoadSceneRoot("RoomA"));

        host.RunFrames(FadeFrames - 1);
        Assert.Equal("TestSystem", Scenes.Active);
        host.RunFrames();
        Assert.Equal("RoomA", Scenes.Active);
    }

    [Fact]
    public void Requests_are_rejected_until_the_frame_after_the_scene_change()
    {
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
        OpenScenes("RoomA");
        Assert.False(sceneManager.LoadSceneNextAdd("RoomA"));
    }

    [Fact]
    public void Opened_scenes_are_added_to_the_list()
    {
        OpenScenes("RoomA", "RoomB", "RoomC");

        Assert.Equal(3, sceneManager.GetSceneCount());
        Assert.Equal(2, sceneManager.GetSceneIndex());
        Assert.True(sceneManager.IsSceneTail());
        Assert.Equal("RoomB", sceneManager.GetPrevScene());
    }

    [Fact]
    public void Player_cannot_go_back_beyond_the_first_scene()
    {
        OpenScenes("RoomA", "RoomB", "RoomC");
        Assert.False(sceneManager.LoadSceneBack(3));
    }

    [Fact]
    public void Going_back_removes_the_later_scenes_from_the_list()
    {
        OpenScenes("RoomA", "RoomB", "RoomC");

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
        OpenScenes("RoomA", "RoomB");

        Assert.True(sceneManager.LoadSceneBack(KeepList));
        host.RunUntil(() => !sceneManager.IsBusy());

        Assert.Equal("RoomA", Scenes.Active);
        Assert.Equal(2, sceneManager.GetSceneCount());
    }

    [Fact]
    public void Callbacks_run_once_before_and_after_a_scene_change()
    {
        OpenScenes("RoomA");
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
        OpenScenes("RoomA");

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
        sceneManager.LoadSceneAdditive("RoomB");
        sceneManager.LoadSceneAdditive("RoomC", is_async: true);
        host.RunUntil(() => !sceneManager.IsLoadingAdditive(), max: 5);

        sceneManager.SetActiveAdditiveRoot("RoomC", active: false);

        Assert.False(host.Get("RoomC").Active);
        Assert.True(host.Get("RoomB").Active);
    }

    [Fact]
    public void System_objects_allocate_nothing_per_frame()
    {
        kx_uo.GetSound().PlayBgm("MENU");
        // The first frames may still allocate memory.
        host.RunFrames(120);

        long allocatedBefore = GC.GetAllocatedBytesForCurrentThread();
        host.RunFrames(600);

        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - allocatedBefore);
    }

    /// <summary>Opens scenes one after another, so that the player can go back from the last one.</summary>
    void OpenScenes(string first, params string[] others)
    {
        sceneManager.LoadSceneRoot(first);
        host.RunUntil(() => Scenes.Active == first && !sceneManager.IsBusy());

        foreach (string scene in others)
        {
            sceneManager.LoadSceneNextAdd(scene);
            host.RunUntil(() => Scenes.Active == scene && !sceneManager.IsBusy());
        }
    }
}
