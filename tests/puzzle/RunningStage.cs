namespace Velmira.Tests.Puzzle;

/// <summary>The puzzle scene without a window, after the clock has started.</summary>
sealed class RunningStage : IDisposable
{
    /// <param name="prepare">Called before the scene is loaded.</param>
    public RunningStage(Action? prepare = null)
    {
        prepare?.Invoke();
        Scenes.Load("PazzleGame");
        Host.RunUntil(() => Time != null && Time.IsRunningOutsideFever, 900);
    }

    public TestHost Host { get; } = new();

    public PazzleTime Time => SceneObject.Find<PazzleTime>();

    public PazzleBlockRoot Board => SceneObject.Find<PazzleBlockRoot>();

    public PazzleCharaDeck Deck => SceneObject.Find<PazzleCharaDeck>();

    public PazzleCutin Cutin => SceneObject.Find<PazzleCutin>();

    /// <summary>Waits until no cut-in is playing and the board has been refilled.</summary>
    public void WaitUntilSettled()
    {
        Host.RunUntil(() => !Cutin.IsPlay() && !Board.IsAutoErasePlay());
        Host.RunFrames(2);
        Host.RunUntil(() => !Board.IsBlockFall() && !Board.IsTouchInvalid);
    }

    public void Dispose() => Host.Dispose();
}
