using System.Diagnostics;

namespace Velmira.Bench;

/// <summary>
/// Measures how far the notes are out of sync with the audible music. The rhythm game plays automatically and freezes
/// for 0.3 seconds in the middle of the song.
/// </summary>
public class SongProbe : Component
{
    const double StallPosition = 37, StallSeconds = 0.3;

    readonly List<(double FrameTime, double AudiblePosition, double GamePosition, bool NoteArrives)> frames = [];
    RhythmPart part;
    RhythmSound sound;
    int arrivedNotes;
    bool hasStalled;

    protected override void OnFrame()
    {
        if (Scenes.Active == "Title" && AssetBundleResource.IsEnable())
            Scenes.Load("RhythmAction");
        else if (part == null && SceneObject.Find<RhythmMain>() is { Exit: false } main)
            StartAutoPlay(main);
    }

    protected override void OnLateFrame()
    {
        if (part == null || sound.BgmList[0].Audio.AudiblePosition is not { } audiblePosition || audiblePosition <= 0)
            return;

        int previouslyArrivedNotes = arrivedNotes;
        var notes = part.Buttons[(int)RhythmPart.SceneT.FINAL];
        while (arrivedNotes < notes.Count && notes[arrivedNotes].Stilled)
            arrivedNotes++;
        double frameTime = (double)AudioDevice.FrameTime / Stopwatch.Frequency;
        frames.Add((frameTime, audiblePosition, sound.GetPlayTimeBgm(0), arrivedNotes > previouslyArrivedNotes));

        if (!hasStalled && audiblePosition > StallPosition)
        {
            hasStalled = true;
            // Simulate a slow frame, to check that the notes are in sync again afterwards.
            Thread.Sleep(TimeSpan.FromSeconds(StallSeconds));
        }
    }

    protected override void OnEnd()
    {
        if (AudioDevice.IsSilent)
            Console.WriteLine("There is no sound device. Set ALSOFT_DRIVERS=null to simulate one.");
        if (frames.Count == 0)
            return;

        // The playback position advances in steps and lags behind, so the smallest difference is the most accurate.
        double songStart = frames.Min(static frame => frame.FrameTime - frame.AudiblePosition);

        // When a note arrives, the music should be audible at exactly the position that the game assumes.
        var noteFrames = frames.Where(static frame => frame.NoteArrives);
        double[] errors = [.. noteFrames.Select(frame => Math.Abs(frame.FrameTime - GetAudibleTime(frame.GamePosition)) * 1000)];

        Program.Print("song.notes_off_sound", errors.Average(), "ms");
        Program.Print("song.notes_off_sound_at_most", errors.Max(), "ms");

        double GetAudibleTime(double songPosition) => songStart + songPosition;
    }

    void StartAutoPlay(RhythmMain main)
    {
        part = SceneObject.Find<RhythmPart>();
        sound = SceneObject.Find<RhythmSound>();
        part.AutoEnable = true;
        ShowTeam(main);
    }

    static void ShowTeam(RhythmMain main)
    {
        for (int i = 0; i < main.CharaObj.Length; i++)
        {
            var picture = main.CharaObj[i].Get<Picture>();
            var texture = CharacterData.Instance.Team.Deck[i].LoadTexWhole()!;
            Common.SetTrimmingTexture(holder: null, picture, texture, RhythmMain.SideIdolSize, offset_x: 0, offset_y: 0);
        }
    }
}
