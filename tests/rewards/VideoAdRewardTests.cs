using net;
using Velmira.Tests.Home;

namespace Velmira.Tests.Rewards;

/// <summary>Tests that the player gets the stamina for a video ad exactly once, even if the connection fails.</summary>
public class VideoAdRewardTests
{
    const string RewardRequest = "recover_stamina";

    static string PendingCode => UserPrefs.Instance.UnacquiredReward.AdsCode;

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Reward_lost_in_a_connection_error_is_credited_after_a_restart(bool requestArrives)
    {
        using var game = new HomeGame();
        int oldStamina = HomeGame.User.Resource.stamina;
        game.Proxy.Fault = new NetworkFault(RewardRequest, ReachesServer: requestArrives);
        WatchAd(game);
        game.Host.RunUntil(CommonDialog.Instance.IsOpen, description: "the connection error is shown");
        game.Proxy.Fault = null;

        AssertRestartCreditsReward(game, oldStamina);
    }

    [Fact]
    public void Reward_is_credited_after_a_restart_if_the_player_quits_before_it_arrives()
    {
        using var game = new HomeGame();
        int oldStamina = HomeGame.User.Resource.stamina;
        WatchAd(game);

        AssertRestartCreditsReward(game, oldStamina);
    }

    /// <summary>
    /// The "Retry" button sends the same request again, but closing the dialog sends a new one. The player must not get
    /// a second reward for the new request.
    /// </summary>
    [Fact]
    public void Closing_the_error_after_an_ad_retries_and_gives_one_reward()
    {
        using var game = new HomeGame();
        int oldStamina = HomeGame.User.Resource.stamina;
        game.Proxy.Fault = new NetworkFault(RewardRequest, ReachesServer: true);
        WatchAd(game);

        game.AnswerDialog("Retry");
        game.Host.RunUntil(CommonDialog.Instance.IsOpen, description: "the connection error is shown again");
        game.Tap("Window/GeneralClose");
        game.Proxy.Fault = null;
        game.Host.RunUntil(static () => !CommonDialog.Instance.IsOpen());

        AssertStaminaIsCreditedOnce(game, oldStamina);
        var differentRequests = game.Proxy.Requests.Where(static request => request.Path.EndsWith(RewardRequest)).Distinct();
        Assert.Equal(2, differentRequests.Count());
    }

    /// <summary>
    /// The server counts an ad on the day of its reward. Each day, the game reserves one ad for a reward from an earlier
    /// day.
    /// </summary>
    [Theory]
    [InlineData(0, 1)]
    [InlineData(1, 0)]
    public void Only_a_reward_from_an_earlier_day_uses_the_reserved_ad(int daysUntilReward, int adsStillReserved)
    {
        using var game = new HomeGame();
        int dailyLimit = GameConfig.GetInt(GameSetting.VideoAdLimit);
        game.Proxy.Fault = new NetworkFault(RewardRequest);
        WatchAd(game);

        game.Now = game.Now.AddDays(daysUntilReward);
        game.Restart();
        game.Proxy.Fault = null;
        ConfirmPendingReward(game);
        game.Host.RunUntil(static () => PendingCode == "", description: "the reward is credited");

        const int WatchedAds = 1;
        int remainingAds = SceneObject.Find<AdsManager>().ViewCount;
        Assert.Equal(dailyLimit - WatchedAds - adsStillReserved, remainingAds);
    }

    /// <summary>Watches an ad until the game has saved the code for its reward.</summary>
    static void WatchAd(HomeGame game)
    {
        Device.Ads = new InstantAds();
        SceneObject.Find<AdsManager>().ShowStaminaAd();
        game.AnswerDialog("Yes");
        game.Host.RunUntil(static () => PendingCode != "", description: "the code for the reward is saved");
    }

    /// <summary>Closes the dialog in which the home screen announces the pending reward.</summary>
    static void ConfirmPendingReward(HomeGame game) => game.AnswerDialog("Ok");

    static void AssertRestartCreditsReward(HomeGame game, int oldStamina)
    {
        string code = PendingCode;

        game.Restart();
        Assert.Equal(code, PendingCode);

        ConfirmPendingReward(game);
        AssertStaminaIsCreditedOnce(game, oldStamina);
    }

    static void AssertStaminaIsCreditedOnce(HomeGame game, int oldStamina)
    {
        int reward = HomeGame.User.StaminaMax / 2;
        string expectedNotice = WebMasterData.Instance.GetMessage(MessageId.StaminaRecovered).Replace("{0}", $"{reward}");
        Assert.Equal(expectedNotice, game.AnswerDialog("Ok"));
        Assert.Equal(oldStamina + reward, HomeGame.User.Resource.stamina);
        Assert.Equal(1, HomeGame.User.adsCount);
        Assert.Equal("", PendingCode);
    }

    /// <summary>Reports each ad as watched to the end, without showing it.</summary>
    sealed class InstantAds : IAds
    {
        public bool IsReady => true;

        public void SetUp(string id, bool isTest)
        {
        }

        public void Show(Action<int> callback) => callback(AdResult.Completed);
    }
}
