using System.Numerics;
using Velmira.Tests.Stage;

namespace Velmira.Tests.Rhythm;

public class RhythmTests
{
    const string Notes = "fn_rhythm_game01_00_btn", Sequence = "fn_rhythm_game01_00_seq", Actions = "action_data01";

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Tapping_every_note_on_time_is_perfect(int song)
    {
        using var game = new RhythmGame(song);
        game.Start();
        const int LuckyStarScore = 20, BigSuccessRate = 2, PerfectSongBonus = 3000;
        int score = 0, combo = 0;
        foreach (var note in game.Notes.Where(static note => note.Score != 0))
        {
            game.TapAt(note.StillTime);
            int noteScore = note.LuckyStar != 0 ? LuckyStarScore : note.Score;
            int points = noteScore * game.Part.ScoreRate * BigSuccessRate;
            combo++;
            score += points + (int)(points * GetComboBonus(combo));
            Assert.Equal((combo, score), (game.Part.GetComb(), game.Part.GetScore()));
        }

        game.PlayToEnd();
        Assert.True(game.Part.FinishBonusPerfect);
        score += PerfectSongBonus;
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

    [Theory]
    [InlineData(-15, 0)]
    [InlineData(-14, 10)]
    [InlineData(-11, 10)]
    [InlineData(-10, 50)]
    [InlineData(-8, 50)]
    [InlineData(-7, 100)]
    [InlineData(0, 100)]
    [InlineData(1, 10)]
    [InlineData(6, 10)]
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
        game.TapAt(game.Notes[1].StillTime);
        Assert.Equal(points + 100, game.Part.GetScore());
    }

    [Fact]
    public void A_missed_note_resets_the_combo()
    {
        using var game = new RhythmGame(1);
        game.Start();
        game.TapAt(game.Notes[0].StillTime);
        Assert.Equal(1, game.Part.GetComb());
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
        // Skip the first note.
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
        float sceneStart = SceneObject.Find<RhythmAction>().GetSceneStartTime(RhythmPart.SceneT.FINAL);
        foreach (int framesLate in (int[])[-4, 0, 3])
        {
            var note = game.Notes[game.Part.JudgeIdx];
            int previousScore = game.Part.GetScore();
            float beat = note.StillTime - sceneStart;
            game.TapAt(beat + framesLate / 60f);
            int points = game.Part.GetScore() - previousScore;
            Assert.True(points == 100, $"{points} points for a tap {framesLate} frames after the beat");
        }
    }

    [Fact]
    public void A_tap_during_a_long_frame_still_hits_its_note()
    {
        using var game = new RhythmGame(1);
        game.Start();
        game.Host.RunUntil(() => game.Time > game.Notes[0].StillTime - 0.03f, 1200);
        Input.Enqueue(new InputEvent(InputKind.Press, 0, new Vector2(Screen.Width, Screen.Height) / 2));
        game.Host.Step(0.3f);
        AssertProgress(noteCount: 1, combo: 1, score: 10);
        Input.Enqueue(new InputEvent(InputKind.Release));
        game.TapAt(game.Notes[1].StillTime);
        AssertProgress(noteCount: 2, combo: 2, score: 110);

        void AssertProgress(int noteCount, int combo, int score)
        {
            Assert.Equal(noteCount, game.Part.JudgeCnt);
            Assert.Equal(combo, game.Part.GetComb());
            Assert.Equal(score, game.Part.GetScore());
        }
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
            game.Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));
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
        game.Host.RunUntil(() => note.SeIdx >= 0, 1200);
        var channel = game.Sound.RhythmList[note.SeIdx];
        game.Host.RunFrames(5);
        Assert.False(channel.IsPlaying());
        Assert.True(channel.IsRhythmPrePlay());

        const float SkippedStart = 0.01f;
        game.TapAt(note.StillTime);
        Assert.True(channel.IsPlaying());
        Assert.Equal(game.Sound.SeVolume, channel.Audio.Volume);
        Assert.Equal(SkippedStart + Clock.FrameLength, channel.GetTime(), 0.001f);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(4)]
    public void The_skipped_start_of_a_hit_sound_is_quiet(int sound)
    {
        float[] samples = BuiltContent.ReadSamples($"Se/SE_IN_RTM_00{sound}", 1);
        float skippedPeak = samples.Take(BuiltContent.SampleRate / 100).Max(Math.Abs);
        Assert.InRange(skippedPeak, 0, 0.15f * samples.Max(Math.Abs));
    }

    [Theory]
    [InlineData("a song that is missing")]
    [InlineData("a chart that is missing")]
    [InlineData("a chart without notes")]
    [InlineData("notes without a time")]
    public void A_song_that_cannot_be_played_ends_immediately(string problem)
    {
        const int MissingSong = 99;
        using var game = new RhythmGame(problem == "a song that is missing" ? MissingSong : 1, charts =>
        {
            if (problem == "a chart that is missing")
                charts.Remove(Notes);
            else if (problem == "a chart without notes")
                charts[Notes] = charts[Notes].Split('\n')[0] + "\n";
            else if (problem == "notes without a time")
                charts.Remove(Sequence);

            // Give the missing song the charts of song 1, so that only its music is missing.
            foreach (string name in charts.Keys.Where(static name => name.Contains("01")).ToArray())
                charts[name.Replace("01", $"{MissingSong}")] = charts[name];
        });
        game.Start();
        game.Host.RunUntil(() => game.Main.ProcCnt == RhythmMain.State.Done, 120);
        Assert.Equal(0, game.Part.GetScore());
        Assert.False(game.Part.FinishBonusPerfect);
    }

    [Fact]
    public void A_missing_song_is_skipped_after_a_stage()
    {
        using var game = new StageGame();
        StageGame.GetStage("stg_01_0001").bgm_path = "99";
        game.OpenEntrance();
        game.PlayUntilSong();
        game.Host.RunUntil(() => StageSteps.Result.Root.IsShown, 180);
        int score = SceneObject.Find<PazzleScore>().Score;
        game.FinishResult("OpenPanel");
        Assert.Equal(score, game.ServerState.Stories.Single(static story => story.storyId == "stg_01_0001").highLikePoint);
    }

    [Fact]
    public void Notes_after_the_end_of_the_song_are_missed()
    {
        // The notes start so late that the last ones are after the end of the song.
        using var game = new RhythmGame(1, static charts => charts[Actions] = charts[Actions].Replace("3,SETUP_SCENE", "1200,SETUP_SCENE"));
        game.Start();
        game.TapAt(game.Notes[0].StillTime);
        game.PlayToEnd();
        Assert.Equal(100 + 100, game.Part.GetScore());
        Assert.False(game.Part.FinishBonusPerfect);
        Assert.Equal(158, game.Part.JudgeCnt);
        Assert.InRange(game.Time, 74.9f, 75.1f);
    }

    [Fact]
    public void Nothing_is_allocated_between_hits()
    {
        using var game = new RhythmGame(1);
        game.Start();
        game.Part.AutoEnable = true;
        game.Host.RunUntil(() => game.Time > 45, 3000);
        int framesWithoutAllocation = 0;
        for (int frame = 0; frame < 600; frame++)
        {
            long allocatedBefore = GC.GetAllocatedBytesForCurrentThread();
            game.Host.RunFrames();
            if (GC.GetAllocatedBytesForCurrentThread() == allocatedBefore)
                framesWithoutAllocation++;
        }
        // Some frames may allocate, because hits create strings and animations raise events when they end.
        Assert.InRange(framesWithoutAllocation, 450, 600);
    }

    [Fact]
    public void An_interrupted_move_continues_from_the_current_position()
    {
        using var game = new RhythmGame(1);
        game.Start();
        var dance = SceneObject.Find<RhythmCharaAnim>();
        dance.IntroAnimes[0].Clear();
        var idol = dance.Charas[0];
        float start = idol.Position.X;
        var step = new Vector3(100, 0, 0);

        dance.StartTween(0, new() { Pos = step, PosTime = 1, ExecTime = 0 });
        game.Host.RunFrames(12);
        float interruptedAt = idol.Position.X;
        Assert.InRange(interruptedAt, start + 10, start + 90);
        dance.StartTween(0, new() { Pos = step, PosTime = 0.5f, ExecTime = 0.2f });
        game.Host.RunFrames(29);
        // The song reaches the next keyframe one frame before the previous move ends.
        dance.StartTween(0, new() { Pos = -step, PosTime = 0.5f, ExecTime = 0.7f });
        game.Host.RunFrames(31);
        Assert.Equal(interruptedAt, idol.Position.X, 0.01f);
    }

    [Fact]
    public void Likes_stay_within_a_small_height_range()
    {
        using var game = new RhythmGame(1);
        game.Start();
        var message = SceneObject.Find<RhythmMessage>();
        message.IineTextYRange = [150, 50];
        for (int i = 0; i < 6; i++)
            message.DspIineText(RhythmPart.SuccessT.BIG);
        Assert.All(message.IineText[(int)RhythmPart.SuccessT.BIG], static text => Assert.InRange(text.TweenPos.To.Y, 50, 150));
    }
}
