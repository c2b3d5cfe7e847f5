namespace Velmira.Tests.Shell;

/// <summary>Tests moves from one scene to another. An empty scene, NullScene, is open between the two.</summary>
public sealed class RouterTests : IDisposable
{
    const int FadeOutFrames = 30;

    readonly TestHost host = new("TestSystem", "RoomA");

    static kx_SceneManager SceneManager => SceneObject.Find<kx_SceneManager>();

    public void Dispose() => host.Dispose();

    [Fact]
    public void Second_move_during_the_fade_out_replaces_the_first_without_delay()
    {
        NullScene.MoveNextRootScene("RoomB");
        host.RunFrames(FadeOutFrames / 2);

        NullScene.MoveNextRootScene("RoomC");
        host.RunFrames((FadeOutFrames / 2) - 1);
        Assert.Equal("RoomA", Scenes.Active);

        host.RunUntil(static () => Scenes.Active != "RoomA", max: 3);
        Assert.Equal("NullScene", Scenes.Active);

        host.RunUntil(static () => Scenes.Active != "NullScene", max: 3);
        Assert.Equal("RoomC", Scenes.Active);
    }

    [Fact]
    public void End_callback_runs_once_when_its_scene_is_left()
    {
        var endedScenes = new List<string>();
        NullScene.SetSceneEndCallback(() => endedScenes.Add(Scenes.Active));
        NullScene.MoveNextRootScene("RoomB");
        host.RunFrames(FadeOutFrames / 2);

        // This replaces the first move, so RoomA is left only once.
        OpenRootScene("RoomC");
        OpenRootScene("RoomB");

        Assert.Equal(["RoomA"], endedScenes);
    }

    [Fact]
    public void Going_back_returns_to_an_earlier_scene()
    {
        OpenRootScene("RoomA");
        OpenScene("RoomB");
        OpenScene("RoomC");

        Move(static () => NullScene.MoveSceneBack(2));

        Assert.Equal("RoomA", Scenes.Active);
        Assert.Equal(1, SceneManager.GetSceneCount());
    }

    [Fact]
    public void Going_back_too_far_reloads_the_current_scene()
    {
        OpenRootScene("RoomB");

        Move(static () => NullScene.MoveSceneBack(5));

        Assert.Equal("RoomB", Scenes.Active);
    }

    [Fact]
    public void Opening_the_current_scene_reloads_it()
    {
        OpenRootScene("RoomB");

        OpenScene("RoomB");

        Assert.Equal("RoomB", Scenes.Active);
        Assert.Equal(1, SceneManager.GetSceneCount());
    }

    [Fact]
    public void Opening_an_unknown_scene_reloads_the_current_one()
    {
        OpenRootScene("RoomB");
        host.AllowErrors = true;

        OpenRootScene("UnknownScene");

        Assert.Equal("RoomB", Scenes.Active);
    }

    [Fact]
    public void Move_is_canceled_when_another_scene_opens()
    {
        NullScene.MoveNextRootScene("RoomB");
        host.RunFrames(5);

        Scenes.Load("RoomC");
        host.RunFrames(2 * FadeOutFrames);

        Assert.Equal("RoomC", Scenes.Active);
        Assert.False(NullScene.IsMoving);
    }

    [Fact]
    public void Move_is_canceled_while_another_scene_loads()
    {
        SceneManager.LoadSceneRoot("RoomB");

        NullScene.MoveNextScene("RoomC");
        host.RunFrames(2 * FadeOutFrames);

        Assert.Equal("RoomB", Scenes.Active);
        Assert.Equal(1, SceneManager.GetSceneCount());
    }

    [Fact]
    public void Error_in_the_end_callback_does_not_stop_the_move()
    {
        host.AllowErrors = true;
        NullScene.SetSceneEndCallback(static () => throw new InvalidOperationException());

        OpenRootScene("RoomB");

        Assert.Equal("RoomB", Scenes.Active);
    }

    /// <summary>Opens a scene and clears the history.</summary>
    void OpenRootScene(string scene) => Move(() => NullScene.MoveNextRootScene(scene));

    void OpenScene(string scene) => Move(() => NullScene.MoveNextScene(scene));

    /// <summary>Starts a move, waits until it's finished and removes the fade.</summary>
    void Move(Action startMove)
    {
        startMove();
        host.RunUntil(static () => Scenes.Active == "NullScene");
        host.RunUntil(static () => Scenes.Active != "NullScene");
        kx_uo.GetFade().FadeIn(0);
        host.RunFrames(2);
    }
}
