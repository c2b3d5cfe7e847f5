using System.Numerics;
using Velmira.Bench;

namespace Velmira.Tests.Window;

/// <summary>Plays the puzzle and the rhythm game during a walk. A walk can't, because the pieces are random.</summary>
sealed class AutoPlayer : Component
{
    /// <summary>
    /// Plays the tutorial stages. Too slow to reach the rhythm game, since playing it once is enough for the walk.
    /// </summary>
    static readonly PlayerKind beginner = new("beginner", 4, 0.2f, 0.35f, 3, 1.1f, 0, 0);

    static readonly PlayerKind good = new("good", 0.8f, 0.1f, 0.85f, 8, 0.6f, 0, 0);

    IEnumerator<int>? steps;

    protected override void OnCreate() => Self.Keep();

    protected override void OnFrame()
    {
        if (Scenes.Active != "Game" || SceneObject.Find<PazzleTime>() == null)
        {
            steps = null;
            return;
        }
        steps ??= Play().GetEnumerator();
        steps.MoveNext();
    }

    static IEnumerable<int> Play()
    {
        foreach (int frame in new StagePlayer(PazzleData.TutorialNum > 0 ? beginner : good, new Random(1)).Play())
            yield return frame;
        while (SceneObject.Find<RhythmPart>() is not { ExecRhythm: true })
            yield return 0;
        var (part, sound) = (SceneObject.Find<RhythmPart>(), SceneObject.Find<RhythmSound>());
        foreach (var note in part.Buttons[(int)RhythmPart.SceneT.FINAL])
        {
            while (sound.GetPlayTimeBgm(0) < note.StillTime - Clock.FrameLength)
                yield return 0;
            Touch(InputKind.Press);
            yield return 0;
            Touch(InputKind.Release);
        }
    }

    static void Touch(InputKind kind) => Input.Enqueue(new InputEvent(kind, 0, new Vector2(Screen.Width, Screen.Height) / 2));
}
