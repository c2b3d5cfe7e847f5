using Velmira.Tests.Startup;

namespace Velmira.Tests.Stage;

/// <summary>The curtain call itself.</summary>
public class ResultTests
{
    [Fact]
    public void A_tap_puts_the_numbers_at_their_aims_and_does_nothing_else()
    {
        using var game = new StageGame();
        game.Enter();
        int score = StageGame.StageRow("stg_01_0001").rank_b_like_point;
        game.Play(score, [0]);
        game.Host.Until(() => StageSteps.Result.CountScore.GetValue() > 0);
        Assert.True(StageSteps.Result.CountScore.IsBusy());
        game.Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));
        Assert.Equal((score.ToString("#,0"), score.ToString("#,0")), (game.Host.Text("score/number"), game.Host.Text("CountTotal")));
        Assert.False(game.Host.Get("judge/SpriteJudge").Shown);
        game.Host.Until(() => game.Host.Get("judge/SpriteJudge").Shown);
        Assert.Equal("RST_rank_B", game.Host.Get("judge/SpriteJudge").Get<Sprite>().SpriteName);
    }

    [Fact]
    public void The_music_of_the_menus_begins_when_the_jingle_has_ended()
    {
        using var game = new StageGame();
        game.Enter();
        game.Play(StageGame.StageRow("stg_01_0001").clear_like_point);
        var sound = kx_uo.GetSound();
        game.Host.Until(() => sound.IsPlaySe("RES_SUCCESS"), 1200);
        Assert.False(sound.IsBgmPlay());
        game.Host.Until(() => !sound.IsPlaySe("RES_SUCCESS"));
        Assert.Equal(("MENU", "Game"), (sound.GetBgmNameCurrent(), Scenes.Active));
    }

    [Fact]
    public void A_failed_stage_pays_coins_alone_and_leads_back_without_rewards()
    {
        using var game = new StageGame();
        var before = game.Stored;
        game.Enter();
        game.Play(StageGame.StageRow("stg_01_0001").clear_like_point - 1, [0, 1]);
        game.Host.Until(() => game.Host.Get("TapGuide").Shown, 1200);
        Assert.Equal(("300", "0"), (game.Host.Text("coin/number"), game.Host.Text("exp/number")));
        Assert.Empty(game.Leave("StorySelect"));
        Assert.Equal(
            (before.Resource.ageageCoin + 300, before.Resource.exp, before.Cards.Count, before.Items.Count),
            (game.Stored.Resource.ageageCoin, game.Stored.Resource.exp, game.Stored.Cards.Count, game.Stored.Items.Count));
    }

    [Theory]
    [InlineData(0, "clear", "")]
    [InlineData(-1, "", "retry")]
    public void Only_the_story_that_fits_the_outcome_follows(int likes, string clear, string retry)
    {
        using var game = new StageGame();
        game.Enter();
        game.Tap("StartButton");
        game.AwaitPuzzle();
        (PazzleEntrance.PazzleClearScenario, PazzleEntrance.PazzleNoClearScenario) = ("clear", "retry");
        StageSteps.End(StageGame.StageRow("stg_01_0001").clear_like_point + likes);
        game.Host.Until(static () => StageSteps.Result.Root.Shown);
        Assert.Equal((clear, retry), (PazzleEntrance.PazzleClearScenario, PazzleEntrance.PazzleNoClearScenario));
    }

    [Theory]
    [InlineData(0, 1.5f, 150_000)]
    [InlineData(3_000, 1, 103_000)]
    [InlineData(3_001, 1.5f, 154_501)]
    public void Rhythm_part_and_special_attack_raise_the_score_that_is_booked(int bonus, float special, int total)
    {
        using var game = new StageGame();
        game.Enter();
        game.Tap("StartButton");
        game.AwaitPuzzle();
        PazzleData.SpattackRate = special;
        StageSteps.End(100_000, bonus: bonus);
        game.Host.Until(() => game.Host.Get("RootClear").Shown);
        Assert.Equal(total.ToString("#,0"), game.Host.Text("CountTotal"));
        Assert.Equal(total, game.Stored.Stories.Single(static story => story.storyId == "stg_01_0001").highLikePoint);
    }

    [Fact]
    public void A_result_that_breaks_off_lets_the_player_start_again()
    {
        using var game = new StageGame();
        game.Enter();
        game.Tap("StartButton");
        game.AwaitPuzzle();
        game.Host.AllowErrors = true;
        StageSteps.Result.SpriteJudge = null!;
        StageSteps.End(StageGame.StageRow("stg_01_0001").clear_like_point);
        Assert.Contains("1001", game.Answer("Ok"));
        game.See("CoLogo");
    }

    [Fact]
    public void A_rank_that_the_game_does_not_know_ends_well()
    {
        using var game = new StageGame();
        game.Enter();
        game.Wire.Fault = new NetworkFault("story/puzzle_result", Change: static answer => answer.Replace("\"clearRank\":", "\"clearRank\":9"));
        game.Play(StageGame.StageRow("stg_01_0001").rank_b_like_point);
        Assert.Equal(2, game.Leave("OpenPanel").Count(static title => title.StartsWith("ランクのごほうび")));
    }

    [Fact]
    public void A_server_may_tell_of_a_play_only_how_it_ended()
    {
        using var game = new StageGame();
        game.Enter();
        game.Wire.Fault = new NetworkFault("story/puzzle_result", Change: static _ => """{"state":3,"galleries":[{}],"rankUpRewards":[{}]}""");
        var stage = StageGame.StageRow("stg_01_0001");
        game.Play(stage.clear_like_point, [0]);
        Assert.Equal([$"はじめてクリア！ ダイヤ　×{stage.first_gift_count}"], game.Leave("StorySelect"));
    }

    [Theory]
    [InlineData(ItemKind.Card, 1, "")]
    [InlineData(ItemKind.Card, 2, "2")]
    [InlineData(ItemKind.Item, 1, "1")]
    public void A_box_tells_how_many_lie_in_it(int type, int count, string told)
    {
        using var host = new TestHost("GameResult");
        var box = StageSteps.Result.PresentArray[0];
        box.Fill(new() { itemType = type, itemId = "", count = count });
        Assert.Equal(told, box.Count.Text);
    }

    /// <summary>Developers see a sample of each.</summary>
    [Fact]
    public void Who_takes_rewards_twice_a_second_loses_no_tap()
    {
        using var host = new TestHost("GameResult");
        foreach (string reward in new[] { "RankUp", "FirstGift", "ClearRank", "Ornament", "ClearBonus", "SoundCollection" })
        {
            host.Until(() => host.Get($"Root{reward}").Shown, 1500);
            host.Frames(22);
            var place = TouchMap.PlaceOn(host.Get("PanelDialog/ok"), out _)!.Value;
            host.Drag(place, place, 6);
        }
        host.Until(() => host.Get("TapGuide").Shown);
        Assert.False(host.Get("PanelDialog").Shown);
    }
}
