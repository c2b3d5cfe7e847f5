using System.Numerics;

namespace Velmira.Bench;

/// <summary>
/// Opens a stage from the title screen and plays it in three phases. During each phase there is an object named
/// "at_rest", "in_play" or "busiest", which Puzzle.walk waits for.
/// </summary>
sealed class StageVisit : Component
{
    const string StageId = "stg_01_0003";
    const string PuzzleScene = "Game";
    const int FramesBetweenEffects = 120;

    IEnumerator<int>? steps;
    bool hasLeftTitle;

    protected override void OnCreate() => Self.Keep();

    protected override void OnFrame()
    {
        bool canLeaveTitle = Scenes.Active == "Title" && !NullScene.IsMoving && !kx_uo.IsFade();
        if (canLeaveTitle && !hasLeftTitle)
        {
            hasLeftTitle = true;
            OpenStage();
        }
        else if (Scenes.Active == PuzzleScene && SceneObject.Find<PazzleTime>() != null)
        {
            steps ??= Play().GetEnumerator();
            steps.MoveNext();
        }
    }

    static void OpenStage()
    {
        var row = WebMasterData.Instance.Master.masterStage.First(static row => row.id == StageId);
        PazzleManager.StoryId = StageId;
        PazzleData.SetupMasterStage(row);
        PazzleEntrance.ServerParam = StageBench.CreateStartResponse(row, seed: 1);
        NullScene.MoveNextScene(PuzzleScene);
    }

    /// <summary>Plays the three phases. Yields once per frame.</summary>
    static IEnumerable<int> Play()
    {
        var time = SceneObject.Find<PazzleTime>();
        while (!time.IsRunningOutsideFever)
            yield return StagePlayer.NextFrame;

        foreach (int frame in PlayPhase("at_rest", seconds: 5, Idle()))
            yield return frame;

        var fastPlayer = new PlayerKind("fast", ThinkTime: 0.4f, PieceTime: 0.06f, NoticedChainFraction: 1, MaxChainLength: 9, FeverTapTime: 0.4f);
        var player = new StagePlayer(fastPlayer, new Random(1));
        foreach (int frame in PlayPhase("in_play", seconds: 11, player.Play()))
            yield return frame;

        SceneObject.Find<PazzleBlockRoot>().StartFever(play_cutin: false);
        foreach (int frame in PlayPhase("busiest", seconds: 9, PlayWithEffects(player)))
            yield return frame;
    }

    /// <summary>
    /// Runs steps for the given time. Puzzle.walk waits for the marker object, which is named after the phase.
    /// </summary>
    static IEnumerable<int> PlayPhase(string name, int seconds, IEnumerable<int> steps)
    {
        var marker = new SceneObject(name);
        foreach (int frame in steps.Take(seconds * 60))
            yield return frame;
        marker.End();
    }

    static IEnumerable<int> Idle()
    {
        while (true)
            yield return StagePlayer.NextFrame;
    }

    /// <summary>
    /// Plays during a fever and triggers as many effects as possible: the whole board is cleared, a banner appears and
    /// coins fly.
    /// </summary>
    static IEnumerable<int> PlayWithEffects(StagePlayer player)
    {
        var board = SceneObject.Find<PazzleBlockRoot>();
        var locus = SceneObject.Find<PazzleLocus>();
        var telop = SceneObject.Find<PazzleTelop>();
        var coinStart = new Vector2(0, -160);
        int frameCount = 0;

        foreach (int frame in player.Play())
        {
            if (frameCount % FramesBetweenEffects == 0)
            {
                board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.ALL);
                telop.PlayFriendTelop(no: 0);
            }

            locus.Play(coinStart, PazzleLocus.PosType.COIN, callback: null);
            frameCount++;
            yield return frame;
        }
    }
}
