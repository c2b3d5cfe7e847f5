namespace Velmira.Tests.Shell;

/// <summary>Tests moves from one scene to another. An empty scene, NullScene, is open between the two.</summary>
public class RouterTests
{
    [Fact]
    public void Second_move_during_the_fade_out_replaces_the_first()
    {
        const int FadeOutFrames = 30;
        using var host = new TestHost("TestSystem", "RoomA");

        NullScene.MoveNextRootScene("RoomB");
        host.RunFrames(FadeOutFrames / 2);
        NullScene.MoveNextRootScene("RoomC");
        host.RunFrames((FadeOutFrames / 2) - 1);
        Assert.Equal("RoomA", Scenes.Active);

        host.RunUntil(() => Scenes.Active != "RoomA", 3);
        Assert.Equal("NullScene", Scenes.Active);
        host.RunUntil(() => Scenes.Active != "NullScene", 3);
        Assert.Equal("RoomC", Scenes.Active);
    }

    [Fact]
    public void End_callback_runs_only_for_the_scene_that_set_it()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var endedScenes = new List<string>();
        NullScene.SetSceneEndCallback(() => endedScenes.Add(Scenes.Active));

        ChangeSceneAndWait(host, () => NullScene.MoveNextRootScene("RoomB"), "RoomB");
        ChangeSceneAndWait(host, () => NullScene.MoveNextRootScene("RoomC"), "RoomC");
        Assert.Equal(["RoomA"], endedScenes);
    }

    [Fact]
    public void Going_back_returns_to_an_earlier_scene()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        ChangeSceneAndWait(host, () => NullScene.MoveNextRootScene("RoomA"), "RoomA");
        ChangeSceneAndWait(host, () => NullScene.MoveNextScene("RoomB"), "RoomB");
        ChangeSceneAndWait(host, () => NullScene.MoveNextScene("RoomC"), "RoomC");
        ChangeSceneAndWait(host, () => NullScene.MoveSceneBack(2), "RoomA");
        Assert.Equal(1, SceneObject.Find<kx_SceneManager>().GetSceneCount());
    }

    [Fact]
    public void Rejected_scene_change_reloads_the_current_scene()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        ChangeSceneAndWait(host, () => NullScene.MoveNextRootScene("RoomB"), "RoomB");
        // RoomB is already open, there are no 5 previous scenes, and the last scene doesn't exist.
        ChangeSceneAndWait(host, () => NullScene.MoveNextScene("RoomB"), "RoomB");
        ChangeSceneAndWait(host, () => NullScene.MoveSceneBack(5), "RoomB");
        host.AllowErrors = true;
        ChangeSceneAndWait(host, () => NullScene.MoveNextRootScene("UnknownScene"), "RoomB");
    }

    [Fact]
    public void Move_is_canceled_when_another_scene_opens()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        NullScene.MoveNextRootScene("RoomB");
        host.RunFrames(5);

        Scenes.Load("RoomC");
        host.RunFrames(60);
        Assert.Equal("RoomC", Scenes.Active);
        Assert.False(NullScene.IsMoving);
    }

    [Fact]
    public void Move_is_canceled_while_another_scene_loads()
    {
        using var host = new TestHost("TestSystem", "RoomC");
        var sceneManager = SceneObject.Find<kx_SceneManager>();
        sceneManager.LoadSceneRoot("RoomA");
        NullScene.MoveNextScene("RoomB");

        host.RunFrames(60);
        Assert.Equal("RoomA", Scenes.Active);
        Assert.Equal(1, sceneManager.GetSceneCount());
    }

    [Fact]
    public void Error_in_the_end_callback_does_not_stop_the_move()
    {
        using var host = new TestHost("TestSystem", "RoomA") { AllowErrors = true };
        NullScene.SetSceneEndCallback(() => throw new InvalidOperationException());
        ChangeSceneAndWait(host, () => NullScene.MoveNextRootScene("RoomB"), "RoomB");
    }

    /// <summary>Starts a scene change and waits for the expected scene.</summary>
    static void ChangeSceneAndWait(TestHost host, Action startMove, string expectedScene)
    {
        startMove();
        host.RunUntil(() => Scenes.Active == "NullScene", 40);
        host.RunUntil(() => Scenes.Active != "NullScene", 40);
        Assert.Equal(expectedScene, Scenes.Active);
        kx_uo.GetFade().FadeIn(0);
        host.RunFrames(2);
    }
}
