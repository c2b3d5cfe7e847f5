namespace Velmira;

/// <summary>The notes of a song, read from its chart.</summary>
public partial class RhythmPart
{
    public readonly List<ButtonT>[] Buttons = [[], [], []];

    /// <summary>Beats per minute, and sequence rows per measure.</summary>
    public int Bpm = 60, Beat = 16;

    /// <summary>Seconds of a measure, of a sequence row, and of the fine steps in which notes tell how early they come.</summary>
    public float MeasureTime, BeatParMeasureTime, BeatMoreParMeasureTime;

    /// <summary>How long a note waits on the marker before it is missed.</summary>
    public float RhythmIconStillTime = 0.1f;

    /// <summary>How early a hit sound is made ready.</summary>
    public float SePrePlayTime = 0.2f;

    public SceneObject RhythmIconRoot;

    /// <summary>By the note's colour, and by the kind of lucky star.</summary>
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
            if (!tag.StartsWith('B'))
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
            // No song sounds when a note appears.
            reader.NextItem();
            note.SuccessSound = reader.GetItemString();
            Buttons[(int)scene].Add(note);
        }
        kx_u.PRINT($"{name} cnt={Buttons[(int)scene].Count}");
    }

    /// <summary>Gives the notes their times. One that no row names is left out: it would never be hit.</summary>
    public void ReadSequenceData(int music_no, SceneT scene, float start_time)
    {
        MeasureTime = BeatParMeasureTime = BeatMoreParMeasureTime = 0;
        var scheduledNotes = new HashSet<ButtonT>();
        if (RhythmChart.Open(music_no, RhythmChart.Name(scene, music_no, RhythmChart.Sequence)) is { } reader && TryReadTempo(reader))
        {
            for (int row = 0; reader.NextLine(); row++)
            {
                RhythmChart.SkipFields(reader, RhythmChart.LabelFieldCount);
                for (int i = 0; i < RhythmChart.NoteFieldCount; i++)
                {
                    string tag = reader.GetItemString();
                    if (!tag.StartsWith('B'))
                        continue;
                    if (Buttons[(int)scene].Find(button => button.Tag == tag) is { } note)
                    {
                        SetTimes(note, GetRowTime(start_time, row));
                        scheduledNotes.Add(note);
                    }
                    else
                    {
                        kx_u.PRINT($"{tag} Buttons no find!");
                    }
                }
            }
        }
        Buttons[(int)scene].RemoveAll(note => !scheduledNotes.Contains(note));
    }

    public float GetMeasureTime() => MeasureTime;

    public float GetBeatParMeasureTime() => BeatParMeasureTime;

    /// <summary>When the song reaches a sequence row: the rows begin two measures after their scene.</summary>
    public float GetRowTime(float start_time, int row) => (2 * MeasureTime) + start_time + (row * BeatParMeasureTime);

    /// <summary>Makes the icon of every note, still hidden.</summary>
    public void CreateButtons(SceneT scene, LuckyStarT lucky_star)
    {
        foreach (var note in Buttons[(int)scene])
        {
            bool isLucky = lucky_star != LuckyStarT.NORMAL && note.LuckyStar != 0;
            note.Obj = (isLucky ? RhythmIconLuckyStar[(int)lucky_star] : RhythmIconOriginal[Math.Clamp(note.ColorType, 0, RhythmIconOriginal.Length - 1)]).Clone();
            note.Obj.Name = note.Tag;
            note.Obj.SetParent(RhythmIconRoot);
            note.RouteDir = note.Position > 7 ? IconRouteT.LEFT : IconRouteT.RIGHT;
            note.Obj.Position = GetIconPosition(note);
            note.Obj.SetActive(false);
        }
    }

    bool TryReadTempo(CsvReader reader)
    {
        (Bpm, Beat) = RhythmChart.ReadHeader(reader);
        kx_u.PRINT($"BPM={Bpm}, BEAT={Beat}");
        int beatsPerMeasure = Beat / 4;
        if (Bpm <= 0 || beatsPerMeasure <= 0)
            return false;
        MeasureTime = 60f / Bpm * beatsPerMeasure;
        BeatParMeasureTime = MeasureTime / Beat;
        BeatMoreParMeasureTime = MeasureTime / (16 * beatsPerMeasure);
        return true;
    }

    void SetTimes(ButtonT note, float hitTime)
    {
        note.MovingTime = BeatMoreParMeasureTime * note.MoveTiming;
        note.DspTime = hitTime - (BeatMoreParMeasureTime * note.DspTiming);
        note.MoveTime = hitTime - note.MovingTime;
        note.SePrePlayTime = hitTime - SePrePlayTime;
        note.StillTime = hitTime;
        note.DeleteTime = hitTime + RhythmIconStillTime;
    }
}
