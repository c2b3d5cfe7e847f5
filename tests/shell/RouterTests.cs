namespace Velmira.Tests.Shell;

public class RouterTests
{
    [Fact]
    public void A_screen_is_left_through_black_with_its_last_step_and_the_latest_target_wins()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var steps = new List<string>();
        NullScene.SetSceneEndCallback(() => steps.Add(Scenes.Active));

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
        Assert.Equal(["RoomA"], steps);
    }

    [Fact]
    public void The_stack_remembers_the_way_back()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        Go(host, () => NullScene.MoveNextRootScene("RoomA"), "RoomA");
        Go(host, () => NullScene.MoveNextScene("RoomB"), "RoomB");
        Go(host, () => NullScene.MoveNextScene("RoomC"), "RoomC");
        Go(host, () => NullScene.MoveSceneBack(2), "RoomA");
        Assert.Equal(1, SceneObject.Find<kx_SceneManager>().GetSceneCount());
    }

    [Fact]
    public void A_move_that_the_stack_refuses_ends_on_the_screen_that_was_left()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        Go(host, () => NullScene.MoveNextRootScene("RoomB"), "RoomB");
        Go(host, () => NullScene.MoveNextScene("RoomB"), "RoomB");
        Go(host, () => NullScene.MoveSceneBack(5), "RoomB");
        host.AllowErrors = true;
        Go(host, () => NullScene.MoveNextRootScene("There is no such scene"), "RoomB");
    }

    [Fact]
    public void A_move_that_was_overtaken_is_forgotten()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        NullScene.MoveNextRootScene("RoomB");
        host.Frames(5);
        Scenes.Load("RoomC");
        host.Frames(60);
        Assert.Equal(("RoomC", false), (Scenes.Active, NullScene.IsMoving));

        var stack = SceneObject.Find<kx_SceneManager>();
        stack.LoadSceneRoot("RoomA");
        NullScene.MoveNextScene("RoomB");
        host.Frames(60);
        Assert.Equal(("RoomA", 1), (Scenes.Active, stack.GetSceneCount()));
    }

    [Fact]
    public void A_fault_in_the_last_step_does_not_leave_the_player_in_the_dark()
    {
        using var host = new TestHost("TestSystem", "RoomA") { AllowErrors = true };
        NullScene.SetSceneEndCallback(() => throw new InvalidOperationException());
        Go(host, () => NullScene.MoveNextRootScene("RoomB"), "RoomB");
    }

    static void Go(TestHost host, Action move, string scene)
    {
        move();
        host.Until(() => Scenes.Active == "NullScene", 40);
        host.Until(() => Scenes.Active != "NullScene", 40);
        Assert.Equal(scene, Scenes.Active);
        kx_uo.GetFade().FadeIn(0);
        host.Frames(2);
    }
}
