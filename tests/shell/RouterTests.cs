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
        host.Frames(15);
        NullScene.MoveNextRootScene("RoomC");
        host.Frames(14);
        Assert.Equal("RoomA", Scenes.Active);
        host.Until(() => Scenes.Active != "RoomA", 3);
        Assert.Equal("NullScene", Scenes.Active);
        host.Until(() => Scenes.Active != "NullScene", 3);

        Assert.Equal("RoomC", Scenes.Active);
        NullScene.MoveNextRootScene("RoomB");
        host.Until(static () => Scenes.Active == "RoomB");
        Assert.Equal(["RoomA"], endedScenes);
    }

    [Fact]
    public void Going_back_returns_to_an_earlier_scene()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        MoveAndWait(host, () => NullScene.MoveNextRootScene("RoomA"), "RoomA");
        MoveAndWait(host, () => NullScene.MoveNextScene("RoomB"), "RoomB");
        MoveAndWait(host, () => NullScene.MoveNextScene("RoomC"), "RoomC");
        MoveAndWait(host, () => NullScene.MoveSceneBack(2), "RoomA");
        Assert.Equal(1, SceneObject.Find<kx_SceneManager>().GetSceneCount());
    }

    [Fact]
    public void Rejected_move_reloads_the_current_scene()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        MoveAndWait(host, () => NullScene.MoveNextRootScene("RoomB"), "RoomB");
        MoveAndWait(host, () => NullScene.MoveNextScene("RoomB"), "RoomB");
        MoveAndWait(host, () => NullScene.MoveSceneBack(5), "RoomB");
        host.AllowErrors = true;
        MoveAndWait(host, () => NullScene.MoveNextRootScene("UnknownScene"), "RoomB");
    }

    [Fact]
    public void Move_is_canceled_when_the_scene_changes()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        NullScene.MoveNextRootScene("RoomB");
        host.Frames(5);
        Scenes.Load("RoomC");
        host.Frames(60);
        Assert.Equal("RoomC", Scenes.Active);
        Assert.False(NullScene.IsMoving);

        var sceneManager = SceneObject.Find<kx_SceneManager>();
        sceneManager.LoadSceneRoot("RoomA");
        NullScene.MoveNextScene("RoomB");
        host.Frames(60);
        Assert.Equal("RoomA", Scenes.Active);
        Assert.Equal(1, sceneManager.GetSceneCount());
    }

    [Fact]
    public void Error_in_the_end_callback_does_not_stop_the_move()
    {
        using var host = new TestHost("TestSystem", "RoomA") { AllowErrors = true };
        NullScene.SetSceneEndCallback(() => throw new InvalidOperationException());
        MoveAndWait(host, () => NullScene.MoveNextRootScene("RoomB"), "RoomB");
    }

    /// <summary>Starts a scene change and waits for the expected scene.</summary>
    static void MoveAndWait(TestHost host, Action startMove, string expectedScene)
    {
        startMove();
        host.Until(() => Scenes.Active == "NullScene", 40);
        host.Until(() => Scenes.Active != "NullScene", 40);
        Assert.Equal(expectedScene, Scenes.Active);
        kx_uo.GetFade().FadeIn(0);
        host.Frames(2);
    }
}
