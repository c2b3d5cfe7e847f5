using System.Numerics;
using Velmira.Tests.Stage;

namespace Velmira.Tests.Rhythm;

public class RhythmTests
{
    // The charts of song 1: its notes, their times, and the start of the notes.
    const string Notes = "fn_rhythm_game01_00_btn", Sequence = "fn_rhythm_game01_00_seq", Actions = "action_data01";

    const int MissingSong = 99;

    // Points for a normal note without a combo bonus.
    const int BigHit = 100, MediumHit = 50, SmallHit = 10;

    /// <summary>Hit sounds are prepared before the tap. They are paused at this time and continue from there.</summary>
    const float SkippedSoundSeconds = 0.01f;

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(11)]
    [InlineData(12)]
    [InlineData(13)]
    public void Tapping_every_note_on_time_is_perfect(int song)
    {
        const int LuckyStarScore = 20, BigHitRate = 2, PerfectSongBonus = 3000;
        using var game = new RhythmGame(song);
        game.Start();

        int score = 0, combo = 0;
        // Notes without a score can't be hit.
        foreach (var note in game.Notes.Where(static note => note.Score != 0))
        {
            game.TapAt(note.StillTime);

            combo++;
            Assert.Equal(combo, game.Part.GetComb());
            int noteScore = note.LuckyStar != 0 ? LuckyStarScore : note.Score;
            int points = noteScore * game.Part.ScoreRate * BigHitRate;
            score += points + (int)(points * GetComboBonus(combo));
            Assert.Equal(score, game.Part.GetScore());
        }

        game.PlayToEnd();
        score += PerfectSongBonus;
        Assert.True(game.Part.FinishBonusPerfect);
        Assert.Equal(score, game.Part.GetScore());
        Assert.Equal($"{score:N0}", game.Host.Text("ScoreText"));
        Assert.Contains("SE_IN_RTM_FINISH", game.Host.PlayedClips);

        static float GetComboBonus(int combo) => combo switch
        {
            >= 30 => 0.2f,
            >= 10 => 0.1f,
            _ => 0,
        };
    }

    /// <param name="framesLate">Number of frames since the note has reached the marker.</param>
    [Theory]
    [InlineData(-15, 0)]
    [InlineData(-14, SmallHit)]
    [InlineData(-11, SmallHit)]
    [InlineData(-10, MediumHit)]
    [InlineData(-8, MediumHit)]
    [InlineData(-7, BigHit)]
    [InlineData(0, BigHit)]
    [InlineData(1, SmallHit)]
    [InlineData(6, SmallHit)]
    [InlineData(7, 0)]
    public void Points_depend_on_the_frame_of_the_tap(int framesLate, int points)
    {
        using var game = new RhythmGame(1);
        // The timing must be the same without sound.
        UserPrefs.Instance.User.BGMVolume = UserPrefs.Instance.User.SEVolume = 0;
        game.Start();

        game.TapAt(game.Notes[0].StillTime + framesLate / 60f);
        Assert.Equal(points, game.Part.GetScore());
        Assert.Equal(points > 0 ? 1 : 0, game.Part.GetComb());

        // The tap doesn't affect the next note.
        game.TapAt(game.Notes[1].StillTime);
        Assert.Equal(points + BigHit, game.Part.GetScore());
    }

    [Fact]
    public void A_missed_note_resets_the_combo()
    {
        using var game = new RhythmGame(1);
        game.Start();
        game.TapAt(game.Notes[0].StillTime);
        game.TapAt(game.Notes[1].StillTime);
        Assert.Equal(2, game.Part.GetComb());

        // Skip the note with index 2.
        game.TapAt(game.Notes[3].StillTime);
        Assert.Equal(1, game.Part.GetComb());
    }

    [Fact]
    public void A_song_with_one_miss_is_not_perfect()
    {
        using var game = new RhythmGame(1);
        game.Start();

        // Skip the first note. All others are hit, most of them automatically.
        game.TapAt(game.Notes[1].StillTime);
        game.Part.AutoEnable = true;
        game.PlayToEnd();

        Assert.Equal(1, game.Part.JudgeCnt - game.Part.JudgeSuccessCnt);
        Assert.False(game.Part.FinishBonusPerfect);
    }

    [Fact]
    public void Taps_a_few_frames_around_the_beat_get_all_points()
    {
        using var game = new RhythmGame(1);
        game.Start();
        // The chart starts a few frames after the music, so each note reaches the marker shortly after its beat.
        float chartStart = SceneObject.Find<RhythmAction>().GetSceneStartTime(RhythmPart.SceneT.FINAL);

        foreach (int framesLate in (int[])[-4, 0, 3])
        {
            var nextNote = game.Notes[game.Part.JudgeIdx];
            int previousScore = game.Part.GetScore();
            float beat = nextNote.StillTime - chartStart;

            game.TapAt(beat + framesLate / 60f);

            int points = game.Part.GetScore() - previousScore;
            Assert.True(points == BigHit, $"{points} points for a tap {framesLate} frames after the beat");
        }
    }

    [Fact]
    public void Notes_start_to_move_some_sixteenths_of_a_beat_before_they_reach_the_marker()
    {
        // Song 1 has 120 beats per minute.
        const float SixteenthOfBeat = 60f / 120 / 16;
        using var game = new RhythmGame(1);
        game.Start();

        Assert.All(game.Notes, static note => Assert.Equal(note.MoveTiming * SixteenthOfBeat, note.StillTime - note.MoveTime, 0.001f));
    }

    [Fact]
    public void A_tap_before_a_long_frame_still_hits_its_note()
    {
        using var game = new RhythmGame(1);
        game.Start();
        game.Host.RunUntil(() => game.Time > game.Notes[0].StillTime - 0.03f, 1200);

        Input.Enqueue(new InputEvent(InputKind.Press, 0, new Vector2(Screen.Width, Screen.Height) / 2));
        // In this frame, the song skips past the note, so the tap is late.
        game.Host.Step(0.3f);
        Input.Enqueue(new InputEvent(InputKind.Release));
        Assert.Equal(1, game.Part.JudgeCnt);
        Assert.Equal(1, game.Part.GetComb());
        Assert.Equal(SmallHit, game.Part.GetScore());

        // The next note is judged as usual.
        game.TapAt(game.Notes[1].StillTime);
        Assert.Equal(2, game.Part.JudgeCnt);
        Assert.Equal(2, game.Part.GetComb());
        Assert.Equal(SmallHit + BigHit, game.Part.GetScore());
    }

    [Theory]
    [InlineData(9)]
    [InlineData(13)]
    public void Tapping_at_a_fixed_rate_earns_at_most_70_percent(int framesPerTap)
    {
        const int PerfectScore = 23_000, TapFrames = 2;
        using var game = new RhythmGame(1);
        game.Start();

        while (game.Main.ProcCnt != RhythmMain.State.Done)
        {
            game.Tap();
            game.Host.RunFrames(framesPerTap - TapFrames);
        }

        Assert.InRange(game.Part.GetScore(), 1, PerfectScore * 7 / 10);
    }

    [Fact]
    public void A_hit_sound_plays_in_the_frame_of_the_tap()
    {
        using var game = new RhythmGame(1);
        game.Start();
        var note = game.Notes[0];

        // The sound is prepared shortly before the note reaches the marker.
        game.Host.RunUntil(() => note.SeIdx >= 0, 1200);
        var channel = game.Sound.RhythmList[note.SeIdx];
        game.Host.RunFrames(5);
        Assert.True(channel.IsRhythmPrePlay());
        Assert.False(channel.IsPlaying());

        game.TapAt(note.StillTime);
        Assert.True(channel.IsPlaying());
        Assert.Equal(game.Sound.SeVolume, channel.Audio.Volume);
        Assert.Equal(SkippedSoundSeconds + Clock.FrameLength, channel.GetTime(), 0.001f);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(4)]
    public void The_skipped_start_of_a_hit_sound_is_quiet(int sound)
    {
        float[] samples = BuiltContent.ReadSamples($"Se/SE_IN_RTM_00{sound}", 1);
        int skippedSamples = (int)(SkippedSoundSeconds * BuiltContent.SampleRate);

        float skippedPeak = samples.Take(skippedSamples).Max(Math.Abs);

        Assert.InRange(skippedPeak, 0, 0.15f * samples.Max(Math.Abs));
    }

    [Fact]
    public void A_song_without_music_ends_immediately() => AssertSongEndsImmediately(MissingSong, static charts =>
    {
        // Give the missing song the charts of song 1, so that only its music is missing.
        string[] chartsOfSong1 = [.. charts.Keys.Where(static name => name.Contains("01"))];
        foreach (string name in chartsOfSong1)
            charts[name.Replace("01", $"{MissingSong}")] = charts[name];
    });

    [Fact]
    public void A_song_without_a_chart_ends_immediately() =>
        AssertSongEndsImmediately(song: 1, static charts => charts.Remove(Notes));

    [Fact]
    public void A_song_without_notes_ends_immediately() => AssertSongEndsImmediately(song: 1, static charts =>
    {
        string header = charts[Notes].Split('\n')[0];
        charts[Notes] = header + "\n";
    });

    [Fact]
    public void A_song_whose_notes_have_no_time_ends_immediately() =>
        AssertSongEndsImmediately(song: 1, static charts => charts.Remove(Sequence));

    [Fact]
    public void A_missing_song_is_skipped_after_a_stage()
    {
        using var game = new StageGame();
        StageGame.GetStage().bgm_path = $"{MissingSong}";
        game.OpenEntrance();

        game.PlayUntilSong();
        game.Host.RunUntil(() => StageSteps.Result.Root.IsShown, 180);

        int puzzleScore = SceneObject.Find<PazzleScore>().Score;
        game.FinishResult("OpenPanel");
        Assert.Equal(puzzleScore, game.GetSavedScore());
    }

    [Fact]
    public void Notes_after_the_end_of_the_song_are_missed()
    {
        const float SongSeconds = 75;
        // Start the notes after 20 seconds, so that the last ones are after the end of the song.
        using var game = new RhythmGame(1, static charts =>
            charts[Actions] = $"frame,action,scene\n{20 * 60},SETUP_SCENE,FINAL\n");
        game.Start();
        Assert.True(game.Notes[^1].StillTime > SongSeconds);

        game.TapAt(game.Notes[0].StillTime);
        game.PlayToEnd();

        Assert.Equal(SongSeconds, game.Time, 0.1f);
        Assert.Equal(game.Notes.Count(static note => note.Score != 0), game.Part.JudgeCnt);
        Assert.False(game.Part.FinishBonusPerfect);
        int lowestFinishBonus = game.Part.FinishBonus[^1].Score;
        Assert.Equal(BigHit + lowestFinishBonus, game.Part.GetScore());
    }

    [Fact]
    public void Nothing_is_allocated_between_hits()
    {
        const int FrameCount = 600;
        using var game = new RhythmGame(1);
        game.Start();
        game.Part.AutoEnable = true;
        // By then, everything has been used at least once.
        game.Host.RunUntil(() => game.Time > 45, 3000);

        int framesWithoutAllocation = 0;
        for (int frame = 0; frame < FrameCount; frame++)
        {
            long allocatedBefore = GC.GetAllocatedBytesForCurrentThread();
            game.Host.RunFrames();
            if (GC.GetAllocatedBytesForCurrentThread() == allocatedBefore)
                framesWithoutAllocation++;
        }

        // Some frames may allocate, because hits create strings and animations raise events when they end.
        Assert.InRange(framesWithoutAllocation, FrameCount * 3 / 4, FrameCount);
    }

    [Fact]
    public void An_idols_move_continues_where_the_last_one_was_interrupted()
    {
        const float Distance = 100;
        using var game = new RhythmGame(1);
        var idol = StartWithIdolStandingStill(game);
        float start = idol.Position.X;

        MoveFirstIdol(Distance, startTime: 0, endTime: 1);
        // The next move interrupts this one after 0.2 seconds.
        game.Host.RunFrames(12);
        float interruptedAt = idol.Position.X;
        Assert.InRange(interruptedAt, start + 10, start + 90);

        MoveFirstIdol(Distance, startTime: 0.2f, endTime: 0.7f);
        game.Host.RunFrames(31);
        Assert.Equal(interruptedAt + Distance, idol.Position.X, 0.01f);
    }

    [Fact]
    public void An_idols_move_starts_where_the_last_one_should_have_ended()
    {
        const float Distance = 100;
        using var game = new RhythmGame(1);
        var idol = StartWithIdolStandingStill(game);
        float start = idol.Position.X;

        MoveFirstIdol(Distance, startTime: 0, endTime: 0.5f);
        // A skipped frame can cut a move short. Here, its last frame is missing.
        game.Host.RunFrames(29);
        MoveFirstIdol(-Distance, startTime: 0.5f, endTime: 1);
        game.Host.RunFrames(31);

        Assert.Equal(start, idol.Position.X, 0.01f);
    }

    [Fact]
    public void Likes_stay_within_their_height_range_even_if_it_is_too_small_to_spread_them()
    {
        const int Top = 150, Bottom = 50;
        using var game = new RhythmGame(1);
        game.Start();
        var message = SceneObject.Find<RhythmMessage>();
        message.IineTextYRange = [Top, Bottom];

        for (int i = 0; i < message.IineTextCnt; i++)
            message.DspIineText(RhythmPart.SuccessT.BIG);

        Assert.All(message.IineText[(int)RhythmPart.SuccessT.BIG], static text => Assert.InRange(text.TweenPos.To.Y, Bottom, Top));
    }

    static void AssertSongEndsImmediately(int song, Action<Dictionary<string, string>> changeCharts)
    {
        using var game = new RhythmGame(song, changeCharts);

        game.Start();

        game.Host.RunUntil(() => game.Main.ProcCnt == RhythmMain.State.Done, 120);
        Assert.Equal(0, game.Part.GetScore());
        Assert.False(game.Part.FinishBonusPerfect);
    }

    /// <summary>Starts the song without its intro, in which the idols would move. Returns the first idol.</summary>
    static SceneObject StartWithIdolStandingStill(RhythmGame game)
    {
        game.Start();
        var dance = SceneObject.Find<RhythmCharaAnim>();
        dance.IntroAnimes[0].Clear();
        return dance.Charas[0];
    }

    /// <summary>Moves the idol to the right between two times, in seconds.</summary>
    static void MoveFirstIdol(float distance, float startTime, float endTime)
    {
        var move = new RhythmCharaAnim.AnimeT { Pos = new(distance, 0, 0), ExecTime = startTime, PosTime = endTime - startTime };
        SceneObject.Find<RhythmCharaAnim>().StartTween(0, move);
    }
}
