namespace Velmira;

/// <summary>Reads the notes of a song from its charts.</summary>
public partial class RhythmPart
{
    public readonly List<ButtonT>[] Buttons = [[], [], []];

    /// <summary>Beats per minute, and sequence rows per measure.</summary>
    public int Bpm = 60, Beat = 16;

    /// <summary>Seconds per measure, per sequence row and per tick, which is 1/16 of a beat.</summary>
    public float MeasureTime, BeatParMeasureTime, BeatMoreParMeasureTime;

    /// <summary>Seconds that a note stays on the marker before it counts as missed.</summary>
    public float RhythmIconStillTime = 0.1f;

    /// <summary>Time between preparing a hit sound and the hit, in seconds.</summary>
    public float SePrePlayTime = 0.2f;

    public SceneObject RhythmIconRoot;

    /// <summary>Templates of normal notes by color, and of lucky stars by type.</summary>
    public SceneObject[] RhythmIconOriginal = [], RhythmIconLuckyStar = [];

    public void ReadButtonData(int music_no, SceneT scene)
    {
        Buttons[(int)scene] = [];
        string name = RhythmChart.Name(scene, music_no, RhythmChart.Notes);
        if (RhythmChart.Open(music_no, name) is not { } reader)
            return;

        for (; !reader.IsEOF(); reader.NextLine())
        {
            string tag = reader.GetItemString();
            if (!IsNoteTag(tag))
                continue;

            var note = new ButtonT
            {
                Tag = tag,
                ColorType = reader.GetItemInt(),
                Position = reader.GetItemInt(),
                DspTiming = reader.GetItemInt(),
                MoveTiming = reader.GetItemInt(),
                Score = reader.GetItemInt(),
                LuckyStar = reader.GetItemInt(),
            };

            SkipAppearanceSound(reader);
            note.SuccessSound = reader.GetItemString();
            Buttons[(int)scene].Add(note);
        }

        kx_u.PRINT($"{name} cnt={Buttons[(int)scene].Count}");
    }

    /// <summary>Skips the column with the sound for a note's appearance, because no song uses it.</summary>
    static void SkipAppearanceSound(CsvReader reader) => reader.NextItem();

    /// <summary>Reads the times of the notes. Removes notes without a time, because they could never be hit.</summary>
    public void ReadSequenceData(int music_no, SceneT scene, float start_time)
    {
        MeasureTime = BeatParMeasureTime = BeatMoreParMeasureTime = 0;
        var notes = Buttons[(int)scene];
        HashSet<ButtonT> scheduledNotes = [];
        var reader = RhythmChart.Open(music_no, RhythmChart.Name(scene, music_no, RhythmChart.Sequence));
        if (reader != null && TryReadTempo(reader))
            scheduledNotes = ScheduleNotes(reader, notes, start_time);
        notes.RemoveAll(note => !scheduledNotes.Contains(note));
    }

    /// <summary>Reads the times of the notes from a sequence chart. Returns the notes that have a time.</summary>
    HashSet<ButtonT> ScheduleNotes(CsvReader reader, List<ButtonT> notes, float startTime)
    {
        HashSet<ButtonT> scheduledNotes = [];
        for (int row = 0; reader.NextLine(); row++)
        {
            foreach (string tag in ReadNoteTags(reader))
            {
                if (notes.Find(note => note.Tag == tag) is not { } note)
                {
                    kx_u.PRINT($"{tag} Buttons no find!");
                    continue;
                }

                SetTimes(note, GetRowTime(startTime, row));
                scheduledNotes.Add(note);
            }
        }

        return scheduledNotes;
    }

    static List<string> ReadNoteTags(CsvReader reader)
    {
        RhythmChart.SkipFields(reader, RhythmChart.LabelFieldCount);
        List<string> tags = [];

        for (int i = 0; i < RhythmChart.NoteFieldCount; i++)
        {
            string tag = reader.GetItemString();
            if (IsNoteTag(tag))
                tags.Add(tag);
        }

        return tags;
    }

    static bool IsNoteTag(string tag) => tag.StartsWith('B');

    public float GetMeasureTime() => MeasureTime;

    public float GetBeatParMeasureTime() => BeatParMeasureTime;

    /// <summary>Returns the song time of a chart row. The first row is two measures after the scene's start.</summary>
    public float GetRowTime(float start_time, int row) => (2 * MeasureTime) + start_time + (row * BeatParMeasureTime);

    /// <summary>Creates the icons of all notes. They are hidden at first.</summary>
    public void CreateButtons(SceneT scene, LuckyStarT lucky_star)
    {
        const int FirstLeftPosition = 8;
        foreach (var note in Buttons[(int)scene])
        {
            bool isLucky = lucky_star != LuckyStarT.NORMAL && note.LuckyStar != 0;
            int color = Math.Clamp(note.ColorType, 0, RhythmIconOriginal.Length - 1);
            var template = isLucky ? RhythmIconLuckyStar[(int)lucky_star] : RhythmIconOriginal[color];

            note.Obj = template.Clone();
            note.Obj.Name = note.Tag;
            note.Obj.SetParent(RhythmIconRoot);

            note.RouteDir = note.Position >= FirstLeftPosition ? IconRouteT.LEFT : IconRouteT.RIGHT;
            note.Obj.Position = GetIconPosition(note);
            note.Obj.SetActive(false);
        }
    }

    bool TryReadTempo(CsvReader reader)
    {
        (Bpm, Beat) = RhythmChart.ReadHeader(reader);
        kx_u.PRINT($"BPM={Bpm}, BEAT={Beat}");

        const int RowsPerBeat = 4, TicksPerBeat = 16;
        int rowsPerMeasure = Beat;
        int beatsPerMeasure = rowsPerMeasure / RowsPerBeat;
        if (Bpm <= 0 || beatsPerMeasure <= 0)
            return false;

        float beatTime = 60f / Bpm;
        MeasureTime = beatTime * beatsPerMeasure;
        float rowTime = MeasureTime / rowsPerMeasure;
        float tickTime = MeasureTime / (TicksPerBeat * beatsPerMeasure);
        BeatParMeasureTime = rowTime;
        BeatMoreParMeasureTime = tickTime;

        return true;
    }

    void SetTimes(ButtonT note, float hitTime)
    {
        float tickTime = BeatMoreParMeasureTime;
        float moveDuration = tickTime * note.MoveTiming;

        note.DspTime = hitTime - (tickTime * note.DspTiming);
        note.MoveTime = hitTime - moveDuration;
        note.MovingTime = moveDuration;
        note.SePrePlayTime = hitTime - SePrePlayTime;
        note.StillTime = hitTime;
        note.DeleteTime = hitTime + RhythmIconStillTime;
    }
}
