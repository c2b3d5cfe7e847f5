using System.Numerics;
using Velmira.Bench;

namespace Velmira.Tests.Window;

/// <summary>
/// Plays the puzzle and rhythm game automatically. Random taps or the fixed steps of a .walk file can't clear a stage.
/// </summary>
sealed class AutoPlayer : Component
{
    /// <summary>Plays tutorial stages slowly, so that no rhythm game follows. A later stage tests that game.</summary>
    static readonly PlayerKind BeginnerPlayer = new("beginner", ThinkTime: 4, PieceTime: 0.2f, NoticedChainFraction: 0.35f, MaxChainLength: 3, FeverTapTime: 1.1f);

    static readonly PlayerKind ExperiencedPlayer = new("good", ThinkTime: 0.8f, PieceTime: 0.1f, NoticedChainFraction: 0.85f, MaxChainLength: 8, FeverTapTime: 0.6f);

    IEnumerator<int>? steps;

    protected override void OnCreate() => Self.Keep();

    protected override void OnFrame()
    {
        bool isInStage = Scenes.Active == "Game" && SceneObject.Find<PazzleTime>() != null;
        if (!isInStage)
        {
            steps = null;
            return;
        }

        steps ??= Play().GetEnumerator();
        steps.MoveNext();
    }

    /// <summary>Plays the puzzle and the song after it. Yields <see cref="StagePlayer.NextFrame"/> once per frame.</summary>
    static IEnumerable<int> Play()
    {
        PlayerKind kind = PazzleData.TutorialNum > 0 ? BeginnerPlayer : ExperiencedPlayer;
        foreach (int frame in new StagePlayer(kind, new Random(1)).Play())
            yield return frame;

        // If no song follows, this loop continues until the player leaves the stage. OnFrame then discards the steps.
        while (SceneObject.Find<RhythmPart>() is not { ExecRhythm: true })
            yield return StagePlayer.NextFrame;

        // Tap once for each note.
        var part = SceneObject.Find<RhythmPart>();
        var sound = SceneObject.Find<RhythmSound>();
        foreach (var note in part.Buttons[(int)RhythmPart.SceneT.FINAL])
        {
            float hitTime = note.StillTime;
            while (sound.GetPlayTimeBgm(0) < hitTime - Clock.FrameLength)
                yield return StagePlayer.NextFrame;

            TouchCenter(InputKind.Press);
            yield return StagePlayer.NextFrame;
            TouchCenter(InputKind.Release);
        }
    }

    static void TouchCenter(InputKind kind) => Input.Enqueue(new InputEvent(kind, 0, new Vector2(Screen.Width, Screen.Height) / 2));
}
