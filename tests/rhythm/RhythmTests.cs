using System.Numerics;
using Velmira.Tests.Stage;

namespace Velmira.Tests.Rhythm;

public class RhythmTests
{
    const string Notes = "fn_rhythm_game01_00_btn", Rows = "fn_rhythm_game01_00_seq", Actions = "action_data01";

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Who_taps_when_the_song_reaches_a_note_is_perfect(int song)
    {
        using var game = new RhythmGame(song);
        game.Start();
        int score = 0, row = 0;
        foreach (var note in game.Notes.Where(static note => note.Score != 0))
        {
            game.TapAt(note.StillTime);
            int points = (note.LuckyStar != 0 ? 20 : note.Score) * game.Part.ScoreRate * 2;
            row++;
            score += points + (int)(points * (row >= 30 ? 0.2f : row >= 10 ? 0.1f : 0));
            Assert.Equal((row, score), (game.Part.GetComb(), game.Part.GetScore()));
        }
        game.PlayToEnd();
        Assert.True(game.Part.FinishBonusPerfect);
        Assert.Equal(score + 3000, game.Part.GetScore());
        Assert.Equal($"{score + 3000:N0}", game.Host.Text("ScoreText"));
        Assert.Contains("SE_IN_RTM_FINISH", game.Host.Played);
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
    public void A_tap_earns_what_its_frame_is_worth(int frames, int likes)
    {
        using var game = new RhythmGame(1);
        UserPrefs.Instance.User.BGMVolume = UserPrefs.Instance.User.SEVolume = 0;
        game.Start();
        var (note, next) = (game.Notes[0], game.Notes[1]);
        game.TapAt(note.StillTime + (frames / 60f));
        Assert.Equal((likes, likes > 0 ? 1 : 0), (game.Part.GetScore(), game.Part.GetComb()));
        game.TapAt(next.StillTime);
        Assert.Equal(likes + 100, game.Part.GetScore());
    }

    [Fact]
    public void After_a_note_that_went_by_the_row_of_hits_begins_anew()
    {
        using var game = new RhythmGame(1);
        game.Start();
        Assert.Equal([1, 2, 1], new[] { 0, 1, 3 }.Select(note =>
        {
            game.TapAt(game.Notes[note].StillTime);
            return game.Part.GetComb();
        }));
    }

    [Fact]
    public void A_song_with_one_miss_is_not_perfect()
    {
        using var game = new RhythmGame(1);
        game.Start();
        game.TapAt(game.Notes[1].StillTime);
        game.Part.AutoEnable = true;
        game.PlayToEnd();
        Assert.Equal((1, false), (game.Part.JudgeCnt - game.Part.JudgeSuccessCnt, game.Part.FinishBonusPerfect));
    }

    [Fact]
    public void The_best_window_lies_around_the_beat()
    {
        using var game = new RhythmGame(1);
        game.Start();
        float lag = SceneObject.Find<RhythmAction>().GetSceneStartTime(RhythmPart.SceneT.FINAL);
        foreach (int off in (int[])[-4, 0, 3])
        {
            var note = game.Notes[game.Part.JudgeIdx];
            int before = game.Part.GetScore();
            game.TapAt(note.StillTime - lag + (off / 60f));
            Assert.Equal((off, before + 100), (off, game.Part.GetScore()));
        }
    }

    [Fact]
    public void A_tap_while_the_program_is_held_up_still_meets_its_note()
    {
        using var game = new RhythmGame(1);
        game.Start();
        game.Host.Until(() => game.Time > game.Notes[0].StillTime - 0.03f, 1200);
        Input.Feed(new InputEvent(InputKind.Press, 0, new Vector2(Screen.Width, Screen.Height) / 2));
        game.Host.Step(0.3f);
        Assert.Equal((1, 1, 10), (game.Part.JudgeCnt, game.Part.GetComb(), game.Part.GetScore()));
        Input.Feed(new InputEvent(InputKind.Release));
        game.TapAt(game.Notes[1].StillTime);
        Assert.Equal((2, 2, 110), (game.Part.JudgeCnt, game.Part.GetComb(), game.Part.GetScore()));
    }

    [Theory]
    [InlineData(9)]
    [InlineData(13)]
    public void A_finger_that_taps_without_listening_earns_far_less(int frames)
    {
        const int Faultless = 23_000;
        using var game = new RhythmGame(1);
        game.Start();
        while (game.Main.ProcCnt != RhythmMain.ProcT.Done)
        {
            game.Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));
            game.Host.Frames(frames - 2);
        }
        Assert.InRange(game.Part.GetScore(), 1, Faultless * 7 / 10);
    }

    [Fact]
    public void A_hit_is_heard_in_its_own_frame()
    {
        using var game = new RhythmGame(1);
        game.Start();
        var note = game.Notes[0];
        game.Host.Until(() => note.SeIdx >= 0, 1200);
        var channel = game.Sound.RhythmList[note.SeIdx];
        game.Host.Frames(5);
        Assert.Equal((false, true), (channel.IsPlaying(), channel.IsRhythmPrePlay()));
        game.TapAt(note.StillTime);
        Assert.Equal((true, game.Sound.SeVolume), (channel.IsPlaying(), channel.Audio.Volume));
        Assert.Equal(0.01f + Clock.FrameLength, channel.GetTime(), 0.001f);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(4)]
    public void A_hit_is_heard_with_all_of_its_stroke(int sound)
    {
        float[] samples = BuiltContent.Samples($"Se/SE_IN_RTM_00{sound}", 1);
        float unheard = samples.Take(BuiltContent.SampleRate / 100).Max(Math.Abs);
        Assert.InRange(unheard, 0, 0.15f * samples.Max(Math.Abs));
    }

    [Theory]
    [InlineData("a song that is missing")]
    [InlineData("a chart that is missing")]
    [InlineData("a chart without notes")]
    [InlineData("notes without a time")]
    public void What_cannot_be_played_is_over_at_once(string trouble)
    {
        using var game = new RhythmGame(trouble == "a song that is missing" ? 99 : 1, charts =>
        {
            if (trouble == "a chart that is missing")
                charts.Remove(Notes);
            else if (trouble == "a chart without notes")
                charts[Notes] = charts[Notes].Split('\n')[0] + "\n";
            else if (trouble == "notes without a time")
                charts.Remove(Rows);
            foreach (string name in charts.Keys.Where(static name => name.Contains("01")).ToArray())
                charts[name.Replace("01", "99")] = charts[name];
        });
        game.Start();
        game.Host.Until(() => game.Main.ProcCnt == RhythmMain.ProcT.Done, 120);
        Assert.Equal((0, false), (game.Part.GetScore(), game.Part.FinishBonusPerfect));
    }

    [Fact]
    public void A_stage_whose_song_is_missing_has_its_result_at_once()
    {
        using var game = new StageGame();
        StageGame.StageRow("stg_01_0001").bgm_path = "99";
        game.Enter();
        game.PlayToSong();
        game.Host.Until(() => StageSteps.Result.Root.Shown, 180);
        int score = SceneObject.Find<PazzleScore>().Score;
        game.Leave("OpenPanel");
        Assert.Equal(score, game.Stored.Stories.Single(static story => story.storyId == "stg_01_0001").highLikePoint);
    }

    [Fact]
    public void Notes_after_the_end_of_the_song_are_missed_and_hold_nothing_back()
    {
        using var game = new RhythmGame(1, static charts => charts[Actions] = charts[Actions].Replace("3,SETUP_SCENE", "1200,SETUP_SCENE"));
        game.Start();
        game.TapAt(game.Notes[0].StillTime);
        game.PlayToEnd();
        Assert.Equal((100 + 100, false), (game.Part.GetScore(), game.Part.FinishBonusPerfect));
        Assert.Equal(158, game.Part.JudgeCnt);
        Assert.InRange(game.Time, 74.9f, 75.1f);
    }

    [Fact]
    public void Between_hits_nothing_is_allocated()
    {
        using var game = new RhythmGame(1);
        game.Start();
        game.Part.AutoEnable = true;
        game.Host.Until(() => game.Time > 45, 3000);
        int quiet = 0;
        for (int frame = 0; frame < 600; frame++)
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            game.Host.Frames();
            quiet += GC.GetAllocatedBytesForCurrentThread() == before ? 1 : 0;
        }
        // In the others a note was hit, which needs its texts, or the end of a motion was told.
        Assert.InRange(quiet, 450, 600);
    }

    [Fact]
    public void An_idol_goes_on_from_where_she_is_and_never_loses_her_place()
    {
        using var game = new RhythmGame(1);
        game.Start();
        var dance = SceneObject.Find<RhythmCharaAnim>();
        dance.IntroAnimes[0].Clear();
        var idol = dance.Charas[0];
        float x = idol.Position.X;
        var step = new Vector3(100, 0, 0);

        dance.StartTween(0, new() { Pos = step, PosTime = 1, ExecTime = 0 });
        game.Host.Frames(12);
        float reached = idol.Position.X;
        Assert.InRange(reached, x + 10, x + 90);
        dance.StartTween(0, new() { Pos = step, PosTime = 0.5f, ExecTime = 0.2f });
        game.Host.Frames(29);
        // The song is at the next step, though a frame of the last one is still missing.
        dance.StartTween(0, new() { Pos = -step, PosTime = 0.5f, ExecTime = 0.7f });
        game.Host.Frames(31);
        Assert.Equal(reached, idol.Position.X, 0.01f);
    }

    [Fact]
    public void Likes_find_a_height_in_a_low_hall_too()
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
