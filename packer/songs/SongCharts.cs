using static Velmira.Packer.Song;

namespace Velmira.Packer;

/// <summary>Creates the charts of a song, which are the CSV files that the game reads.</summary>
sealed class SongCharts(Song song)
{
    /// <summary>A note as the game shows it.</summary>
    /// <param name="Position">Start position on a circle around the marker, from 0 to 15, clockwise from the top.</param>
    /// <param name="Score">0 if the note is only for show.</param>
    sealed record Note(int Step, NoteColor Color, int Position, int Score, bool IsStar, string Sound);

    const string SequenceColumns = "note1,note2,note3,note4,note5,note6," +
        "effect1_id,effect1_x,effect1_y,effect1_z,effect1_scale,effect1_depth," +
        "effect2_id,effect2_x,effect2_y,effect2_z,effect2_scale,effect2_depth";

    const string DanceColumns =
        "idol0_dx,idol0_dy,idol0_move_rows,idol0_scale,idol0_scale_rows,idol0_turn,idol0_turn_rows,idol0_depth," +
        "idol1_dx,idol1_dy,idol1_move_rows,idol1_scale,idol1_scale_rows,idol1_turn,idol1_turn_rows,idol1_depth," +
        "idol2_dx,idol2_dy,idol2_move_rows,idol2_scale,idol2_scale_rows,idol2_turn,idol2_turn_rows,idol2_depth";

    const string NoNote = "", NoEffect = ",,,,,";

    const int NotesPerRow = 6, EffectsPerRow = 2;

    /// <summary>The steps before the first note are in a chart of their own, which only contains the dance.</summary>
    const int IntroSteps = BarsBeforeNotes * StepsPerBar;

    /// <summary>Returns the name and lines of each chart.</summary>
    public IEnumerable<(string Name, string[] Lines)> Create()
    {
        string prefix = $"fn_rhythm_game{song.Number:00}_00_";
        string[] tempo = [$"*tempo,{song.Tempo}", $"rows,{StepsPerBar}"];
        Note[] notes = [.. CreateNotes()];

        return
        [
            // The notes start 3 frames after the music, so that the best timing is exactly on the beat.
            ($"action_data{song.Number:00}", ["frame,action,scene,,", "0,SETUP_INTRO,FINAL,,", "3,SETUP_SCENE,FINAL,,"]),
            (prefix + "btn", ["tag,color,position,show,move,score,star,show_sound,hit_sound", .. notes.Select(FormatNote)]),
            (prefix + "fix_eff", ["use,id,x,y,z,scale,depth", .. Effect.HallLights.Select(light => $"x,{FormatEffect(light)}")]),
            (prefix + "intro", [.. tempo, $"bar,part,{DanceColumns}", .. CreateIntroRows()]),
            (prefix + "seq", [.. tempo, $"bar,part,{SequenceColumns},{DanceColumns}", .. CreateSequenceRows(notes)]),
        ];
    }

    IEnumerable<Note> CreateNotes()
    {
        const int RightPosition = 2, LeftPosition = 14;

        foreach ((int step, char note) in song.Steps.Index())
        {
            if (note == Rest) continue;

            Section section = GetSection(step);
            int beat = step % StepsPerBar / StepsPerBeat;
            bool isOnBeat = step % StepsPerBeat == 0, isStar = char.IsUpper(note);
            int score = isStar ? 20 : 10;
            string sound = isOnBeat ? section.BeatSound : HitSound.Tambourine;
            if (isStar) sound = HitSound.Bell;

            if (note is 'l' or 'L') yield return new(step, section.LeftColor, LeftPosition - beat, score, isStar, sound);
            else yield return new(step, section.RightColor, RightPosition + beat, score, isStar, sound);

            // The last note comes from both sides, but the left one is only for show.
            if (note == LastNote) yield return new(step, section.LeftColor, LeftPosition, Score: 0, isStar, Sound: "");
        }
    }

    string FormatNote(Note note, int index)
    {
        const double TravelSeconds = 1.25;
        const int TicksPerBeat = 16;
        double travelTicks = Math.Round(TravelSeconds * song.Tempo / 60 * TicksPerBeat);
        int star = note.IsStar ? 1 : 0;

        return $"{GetTag(index)},{note.Color:d},{note.Position},{travelTicks},{travelTicks},{note.Score},{star},,{note.Sound}";
    }

    static string GetTag(int noteIndex) => $"B{noteIndex + 1:000}";

    IEnumerable<string> CreateIntroRows() =>
        from step in Enumerable.Range(0, IntroSteps)
        let section = step == 0 ? GetSection(step).Name : ""
        select $"{GetBarNumber(step)},{section},{song.Dance.FormatKeyframes(step)}";

    IEnumerable<string> CreateSequenceRows(Note[] notes)
    {
        ILookup<int, string> tags = notes.Index().ToLookup(note => note.Item.Step, note => GetTag(note.Index));
        ILookup<int, string> effects = ScheduleEffects().ToLookup(effect => effect.Step, effect => FormatEffect(effect.Effect));

        return from step in Enumerable.Range(IntroSteps, song.Steps.Length - IntroSteps)
               let section = step % StepsPerBar == 0 ? GetSection(step).Name : ""
               let noteColumns = JoinColumns(tags[step], NotesPerRow, NoNote)
               let effectColumns = JoinColumns(effects[step], EffectsPerRow, NoEffect)
               select $"{GetBarNumber(step)},{section},{noteColumns},{effectColumns},{song.Dance.FormatKeyframes(step)}";
    }

    static string FormatEffect(Effect effect) => $"{effect.Name},{effect.X},{effect.Y},0,{effect.Scale},{effect.Layer}";

    /// <summary>Returns the effects with the steps on which they appear.</summary>
    List<(int Step, Effect Effect)> ScheduleEffects()
    {
        var schedule = new List<(int Step, Effect Effect)>();

        // Effects stay until the end of the song, so a repeated section doesn't add them again.
        foreach ((int i, Bar bar) in song.Bars.Index().DistinctBy(bar => bar.Item.Section.Effects))
            Add(Math.Max(i * StepsPerBar, IntroSteps), bar.Section.Effects);
        Add(song.LastNoteStep, Effect.Finale);
        return schedule;

        void Add(int step, Effect[] effects)
        {
            foreach (Effect effect in effects)
            {
                while (schedule.Count(other => other.Step == step) == EffectsPerRow) step++;
                schedule.Add((step, effect));
            }
        }
    }

    /// <summary>Joins columns, followed by empty ones up to the given number.</summary>
    static string JoinColumns(IEnumerable<string> columns, int count, string empty) =>
        string.Join(',', columns.Concat(Enumerable.Repeat(empty, count)).Take(count));

    Section GetSection(int step) => song.Bars[step / StepsPerBar].Section;

    static int GetBarNumber(int step) => step / StepsPerBar + 1;
}
