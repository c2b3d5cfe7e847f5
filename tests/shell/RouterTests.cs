namespace Velmira.Tests.Shell;

public class RouterTests
{
    [Fact]
    public void Latest_move_wins_and_the_end_callback_runs_once()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var endedScenes = new List<string>();
        NullScene.SetSceneEndCallback(() => endedScenes.Add(Scenes.Active));

        NullScene.MoveNextRootScene("RoomB");
        host.RunFrames(15);
        NullScene.MoveNextRootScene("RoomC");
        host.RunFrames(14);
        Assert.Equal("RoomA", Scenes.Active);
        host.RunUntil(() => Scenes.Active != "RoomA", 3);
        Assert.Equal("NullScene", Scenes.Active);
        host.RunUntil(() => Scenes.Active != "NullScene", 3);

        Assert.Equal("RoomC", Scenes.Active);
        NullScene.MoveNextRootScene("RoomB");
        host.RunUntil(static () => Scenes.Active == "RoomB");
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
        ChangeSceneAndWait(host, () => NullScene.MoveNextScene("RoomB"), "RoomB");
        ChangeSceneAndWait(host, () => NullScene.MoveSceneBack(5), "RoomB");
        host.AllowErrors = true;
        ChangeSceneAndWait(host, () => NullScene.MoveNextRootScene("UnknownScene"), "RoomB");
    }

    [Fact]
    public void Move_is_canceled_when_the_scene_changes()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        NullScene.MoveNextRootScene("RoomB");
        host.RunFrames(5);
        Scenes.Load("RoomC");
        host.RunFrames(60);
        Assert.Equal("RoomC", Scenes.Active);
        Assert.False(NullScene.IsMoving);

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
