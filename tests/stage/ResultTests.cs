using net;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Stage;

public class ResultTests
{
    [Fact]
    public void A_tap_completes_the_score_but_does_not_skip_the_clear_rank()
    {
        using var game = new StageGame();
        game.OpenEntrance();
        int score = StageGame.GetStage().rank_b_like_point;
        game.StartAndEndPuzzle(score);
        game.Host.RunUntil(static () => StageSteps.Result.CountScore.GetValue() > 0);
        Assert.True(StageSteps.Result.CountScore.IsBusy(), "The score should still be counting up.");

        game.Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));

        Assert.Equal($"{score:N0}", game.Host.Text("score/number"));
        Assert.Equal($"{score:N0}", game.Host.Text("CountTotal"));
        Assert.False(game.Host.Get("judge/SpriteJudge").IsShown);
        game.Host.RunUntil(() => game.Host.Get("judge/SpriteJudge").IsShown);
        Assert.Equal("RST_rank_B", game.Host.Get("judge/SpriteJudge").Get<Sprite>().SpriteName);
    }

    [Fact]
    public void The_menu_music_starts_after_the_jingle_while_the_result_is_still_shown()
    {
        const string Jingle = "RES_SUCCESS";
        using var game = new StageGame();
        game.OpenEntrance();
        game.StartAndEndPuzzle(StageGame.GetStage().clear_like_point);
        var sound = kx_uo.GetSound();

        game.Host.RunUntil(() => sound.IsPlaySe(Jingle), max: 1200);
        Assert.False(sound.IsBgmPlay());

        game.Host.RunUntil(() => !sound.IsPlaySe(Jingle));
        Assert.Equal("MENU", sound.GetBgmNameCurrent());
        Assert.Equal("Game", Scenes.Active);
    }

    [Fact]
    public void A_failed_stage_gives_only_the_coins_from_the_puzzle()
    {
        using var game = new StageGame();
        var stateBefore = game.ServerState;
        game.OpenEntrance();

        game.StartAndEndPuzzle(StageGame.GetStage().clear_like_point - 1, boxes: [0, 1]);

        // The result is complete when the game asks for a tap.
        game.Host.RunUntil(() => game.Host.Get("TapGuide").IsShown, max: 1200);
        Assert.Equal($"{StageSteps.CoinsFromPuzzle}", game.Host.Text("coin/number"));
        Assert.Equal("0", game.Host.Text("exp/number"));
        var shownRewards = game.FinishResult("StorySelect");
        Assert.Empty(shownRewards);

        var stateAfter = game.ServerState;
        Assert.Equal(stateBefore.Resource.ageageCoin + StageSteps.CoinsFromPuzzle, stateAfter.Resource.ageageCoin);
        Assert.Equal(stateBefore.Resource.exp, stateAfter.Resource.exp);
        Assert.Equal(stateBefore.Cards.Count, stateAfter.Cards.Count);
        Assert.Equal(stateBefore.Items.Count, stateAfter.Items.Count);
    }

    [Theory]
    [InlineData(true, "after success", "")]
    [InlineData(false, "", "after failure")]
    public void The_outcome_decides_which_scenario_follows(bool isCleared, string successScenario, string failureScenario)
    {
        using var game = new StageGame();
        game.StartStage();
        PazzleEntrance.PazzleClearScenario = "after success";
        PazzleEntrance.PazzleNoClearScenario = "after failure";

        int scoreToClear = StageGame.GetStage().clear_like_point;
        StageSteps.EndPuzzle(isCleared ? scoreToClear : scoreToClear - 1);
        game.Host.RunUntil(static () => StageSteps.Result.Root.IsShown);

        Assert.Equal(successScenario, PazzleEntrance.PazzleClearScenario);
        Assert.Equal(failureScenario, PazzleEntrance.PazzleNoClearScenario);
    }

    /// <summary>The special attack also multiplies the bonus from the rhythm game.</summary>
    [Theory]
    [InlineData(0, 1.5f, 150_000)]
    [InlineData(3_000, 1, 103_000)]
    [InlineData(3_001, 1.5f, 154_501)] // rounded down from 154,501.5
    public void Rhythm_bonus_and_special_attack_raise_the_saved_score(int rhythmBonus, float specialAttackRate, int expectedScore)
    {
        const int PuzzleScore = 100_000;
        using var game = new StageGame();
        game.StartStage();
        PazzleData.SpattackRate = specialAttackRate;

        StageSteps.EndPuzzle(PuzzleScore, bonus: rhythmBonus);

        game.Host.RunUntil(() => game.Host.Get("RootClear").IsShown);
        Assert.Equal($"{expectedScore:N0}", game.Host.Text("CountTotal"));
        Assert.Equal(expectedScore, game.GetSavedScore());
    }

    [Fact]
    public void An_exception_in_the_result_restarts_the_game()
    {
        using var game = new StageGame();
        game.StartStage();
        game.Host.AllowErrors = true;
        // The result needs this sprite, so it throws an exception.
        StageSteps.Result.SpriteJudge = null!;

        StageSteps.EndPuzzle(StageGame.GetStage().clear_like_point);

        Assert.Contains($"{vosk.AppErrorCode.LOGIC_ERROR}", game.AnswerDialog("Ok"));
        game.WaitForScene("CoLogo");
    }

    [Fact]
    public void An_unknown_clear_rank_does_not_stop_the_result()
    {
        using var game = new StageGame();
        game.OpenEntrance();
        // Put a 9 in front of the rank, so that the game doesn't recognize it.
        game.Proxy.Fault = new NetworkFault(
            StageGame.ResultPath, ModifyResponse: static response => response.Replace("\"clearRank\":", "\"clearRank\":9"));

        game.StartAndEndPuzzle(StageGame.GetStage().rank_s_like_point);
        var shownRewards = game.FinishResult("OpenPanel");

        // The player still gets the rewards for ranks A and S.
        Assert.Equal(2, shownRewards.Count(static title => title.StartsWith("ランクのごほうび")));
    }

    [Fact]
    public void A_response_without_valid_rewards_shows_only_the_gift_for_the_first_clear()
    {
        using var game = new StageGame();
        var stage = StageGame.GetStage();
        game.OpenEntrance();
        // The reward from the box is missing. Both lists contain an entry without any data, which the game must ignore.
        game.Proxy.Fault = new NetworkFault(
            StageGame.ResultPath, $$"""{"state":{{StoryState.Cleared}},"galleries":[{}],"rankUpRewards":[{}]}""", ReachesServer: true);

        game.StartAndEndPuzzle(stage.clear_like_point, boxes: [0]);
        var shownRewards = game.FinishResult("StorySelect");

        Assert.Equal([$"はじめてクリア！ ダイヤ　×{stage.first_gift_count}"], shownRewards);
    }

    [Theory]
    [InlineData(ItemKind.Card, 1, "")]
    [InlineData(ItemKind.Card, 2, "2")]
    [InlineData(ItemKind.Item, 1, "1")]
    public void A_present_box_shows_the_number_of_items_except_for_a_single_card(int type, int count, string expectedText)
    {
        using var host = new TestHost("GameResult");
        var box = StageSteps.Result.PresentArray[0];

        box.Fill(new() { itemType = type, itemId = "", count = count });

        Assert.Equal(expectedText, box.Count.Text);
    }

    /// <summary>Without a server, the result screen shows a sample of each reward.</summary>
    [Fact]
    public void Rewards_can_be_taken_with_two_taps_per_second()
    {
        const int FramesPerTap = 30, PressedFrames = 8;
        using var host = new TestHost("GameResult");

        foreach (string reward in new[] { "RankUp", "FirstGift", "ClearRank", "Ornament", "ClearBonus", "SoundCollection" })
        {
            host.RunUntil(() => host.Get($"Root{reward}").IsShown, 1500);
            host.RunFrames(FramesPerTap - PressedFrames);
            var buttonPosition = TouchMap.FindTouchPoint(host.Get("PanelDialog/ok"), out _)!.Value;
            // Players press longer than host.Tap does. The drag adds two frames, for the press and the release.
            host.Drag(buttonPosition, buttonPosition, PressedFrames - 2);
        }

        host.RunUntil(() => host.Get("TapGuide").IsShown);
        Assert.False(host.Get("PanelDialog").IsShown);
    }
}
