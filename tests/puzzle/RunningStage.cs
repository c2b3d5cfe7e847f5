namespace Velmira.Tests.Puzzle;

/// <summary>The puzzle by itself, without a window, at the moment when play begins.</summary>
sealed class RunningStage : IDisposable
{
    /// <param name="before">Runs before the scene is loaded.</param>
    public RunningStage(Action? before = null)
    {
        before?.Invoke();
        Scenes.Load("PazzleGame");
        Host.Until(() => Time != null && Time.IsBusy(true, true), 900);
    }

    public TestHost Host { get; } = new();

    public PazzleTime Time => SceneObject.Find<PazzleTime>();

    public PazzleBlockRoot Board => SceneObject.Find<PazzleBlockRoot>();

    public PazzleCharaDeck Deck => SceneObject.Find<PazzleCharaDeck>();

    public PazzleCutin Cutin => SceneObject.Find<PazzleCutin>();

    /// <summary>Lets all pieces come to rest and whatever covers them pass.</summary>
    public void WaitUntilSettled()
    {
        Host.Until(() => !Cutin.IsPlay() && !Board.IsAutoErasePlay());
        Host.Frames(2);
        Host.Until(() => !Board.IsBlockFall() && !Board.IsTouchInvalid);
    }

    public void Dispose() => Host.Dispose();
}
