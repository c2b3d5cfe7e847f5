using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Rewards;

/// <summary>Tests the screens between the title and home: login bonuses, friends, news, missions and promotions.</summary>
public sealed class AfterTitleTests : ExistingPlayerTests
{
    /// <summary>The limited login bonus for new players.</summary>
    const string WelcomeBonus = "lgb_2_0001";

    [Fact]
    public void First_login_of_the_day_shows_bonuses_friends_news_and_missions()
    {
        const string PresentBox = "プレゼントボックス";
        const int BonusCount = 2;
        game.Server.ChangeState(player, static state => state.NewLoginBonuses = [.. Enumerable.Repeat(state.NewLoginBonuses[0], BonusCount)]);
        OpenLoginBonus();

        for (int i = 0; i < BonusCount; i++)
        {
            string dialog = CloseBonus();
            Assert.Contains(PresentBox, dialog);
        }

        game.WaitForScene("FriendSelect");
        game.Host.TapButtonsUntilScene("News", "Buttons/Ok", "Buttons/Yes", "Forward", "ForwardButton");

        game.WaitForScene("News");
        game.Tap("OkButton");

        game.WaitForScene("MissionPanel");
        game.Host.TapButtonsUntilScene("Home", "Receive/Ok", "BackButton");
    }

    /// <summary>The fourth login shows 4日目 (day 4), with 連続 ("in a row") only if no day was missed.</summary>
    [Theory]
    [InlineData(1, "連続4日目")]
    [InlineData(3, "4日目")]
    public void Limited_bonus_continues_after_missed_days(int daysSinceLastLogin, string expectedCounter)
    {
        int today = JapanTime.GetDayNumber(game.Server.Clock.Now.ToUnixTimeSeconds());
        game.Server.ChangeState(player, state =>
        {
            state.LoginDay = today - daysSinceLastLogin;
            state.ConsecutiveLogins = 3;
        });
        SetWelcomeRewards(3);

        OpenLoginBonus();

        Assert.Equal(expectedCounter, game.Host.Text("LoginCount2"));
    }

    /// <summary>
    /// The player has already received the welcome bonus. An idol's birthday is on day 2, counted from 0, and a limited
    /// bonus is open from day 7 to day 20. The daily bonus pauses then.
    /// </summary>
    [Theory]
    [InlineData(1, "NormalBonus", false)]
    [InlineData(5, "NormalBonus", true)]
    [InlineData(6, "NormalBonus", false)]
    [InlineData(19, "LimitedBonus", true)]
    [InlineData(20, "LimitedBonus", false)]
    public void Bonus_promises_a_reward_for_tomorrow_unless_it_pauses_or_ends(int day, string page, bool isPromised)
    {
        SetWelcomeRewards(LoginBonusRules.MaxRewards);
        game.Server.Clock.Now = game.Server.Clock.Now.AddDays(day);

        OpenLoginBonus();

        Assert.Equal(isPromised, game.Host.Get($"{page}/ItemBox/box2/next").IsShown);
    }

    [Theory]
    [InlineData(3, "box2")]
    [InlineData(5, "box5")]
    public void Fewer_than_seven_days_are_centered(int dayCount, string expectedCenter)
    {
        OpenTitle();
        WebMasterData.Instance.Master!.masterLoginBonus.Find(static row => row.id == WelcomeBonus)!.bonus_count = dayCount;

        LeaveTitle();

        Assert.Equal(0, game.Host.Get($"LimitedBonus/ItemBox/{expectedCenter}").Position.X);
    }

    [Fact]
    public void Player_without_beginner_missions_sees_promotions_instead_of_missions()
    {
        game.Server.ChangeState(player, state =>
        {
            var missions = player.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterMission;
            foreach (var mission in missions.Where(static row => row.mission_type == MissionType.Beginner))
                state.ClaimedMissions.Add(mission.id);
        });
        OpenHome();

        MissionPanelMain.FromTitle = true;
        OpenWithoutBars("MissionPanel");

        game.WaitForScene("Advertise");
    }

    [Fact]
    public void Player_can_skip_promotions_for_the_rest_of_the_day()
    {
        OpenHome();
        OpenWithoutBars("Advertise");
        game.WaitForScene("Advertise");

        game.Tap("ReadSkip");
        game.Host.TapButtonsUntilScene("Home", "NextButton");
        game.WaitForScene("Home");

        OpenWithoutBars("Advertise");
        game.WaitForScene("Home");
    }

    /// <summary>
    /// Sets how many rewards of the welcome bonus the player has received, and removes the reward of the first login,
    /// which the player would still see.
    /// </summary>
    void SetWelcomeRewards(int count) => game.Server.ChangeState(player, state =>
    {
        state.LoginBonusDays[WelcomeBonus] = count;
        state.NewLoginBonuses = [];
    });

    void OpenTitle()
    {
        game.Start();
        game.TapUntilScene("Title");
    }

    /// <summary>Taps the title, and waits until the first login bonus can be closed.</summary>
    void LeaveTitle()
    {
        game.TapUntil(static () => Scenes.Active == "LoginBonus");
        game.Host.RunUntil(static () => StartupGame.CanTap("Button_OK"));
    }

    void OpenLoginBonus()
    {
        OpenTitle();
        LeaveTitle();
    }

    /// <summary>Confirms a login bonus, then the dialog with the reward. Returns the text of the dialog.</summary>
    string CloseBonus()
    {
        game.Tap("Button_OK");
        return game.AnswerDialog("Ok");
    }

    void OpenHome()
    {
        OpenTitle();
        game.TapUntilScene("Home");
    }

    /// <summary>Opens a screen without the header and footer, as after the title.</summary>
    static void OpenWithoutBars(string scene)
    {
        Bars.Close();
        NullScene.MoveNextRootScene(scene);
    }
}
