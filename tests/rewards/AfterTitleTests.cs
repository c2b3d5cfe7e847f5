using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Rewards;

/// <summary>Tests the screens between the title and home: login bonuses, friends, news, missions and promotions.</summary>
public sealed class AfterTitleTests : ExistingPlayerTests
{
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
        const string LimitedBonus = "lgb_2_0001";
        int today = JapanTime.GetDayNumber(game.Server.Clock.Now.ToUnixTimeSeconds());
        game.Server.ChangeState(player, state =>
        {
            state.LoginDay = today - daysSinceLastLogin;
            state.ConsecutiveLogins = 3;
            state.LoginBonusDays[LimitedBonus] = 3;
            // Remove the bonuses from the first login, which created the player.
            state.NewLoginBonuses = [];
        });

        OpenLoginBonus();
        game.Tap("Button_OK");

        Assert.Equal(expectedCounter, game.Host.Text("LoginCount2"));
    }

    /// <summary>A limited bonus is open from day 7 to day 20, counted from 0. The daily one pauses then.</summary>
    [Theory]
    [InlineData(5, "NormalBonus", true)]
    [InlineData(6, "NormalBonus", false)]
    [InlineData(19, "LimitedBonus", true)]
    [InlineData(20, "LimitedBonus", false)]
    public void Bonus_promises_a_reward_for_tomorrow_unless_it_pauses_or_ends(int day, string page, bool isPromised)
    {
        const string WelcomeBonus = "lgb_2_0001";
        game.Server.ChangeState(player, static state =>
        {
            state.LoginBonusDays[WelcomeBonus] = LoginBonusRules.MaxRewards;
            // Remove the bonuses from the first login, which created the player.
            state.NewLoginBonuses = [];
        });
        game.Server.Clock.Now = game.Server.Clock.Now.AddDays(day);

        OpenLoginBonus();
        game.Tap("Button_OK");

        Assert.Equal(isPromised, game.Host.Get($"{page}/ItemBox/box2/next").IsShown);
    }

    [Theory]
    [InlineData(3, "box2")]
    [InlineData(5, "box5")]
    public void Fewer_than_seven_days_are_centered(int dayCount, string expectedCenter)
    {
        const string LimitedBonus = "lgb_2_0001";
        game.Start();
        game.TapUntilScene("Title");
        WebMasterData.Instance.Master!.masterLoginBonus.Find(static row => row.id == LimitedBonus)!.bonus_count = dayCount;

        game.TapUntil(static () => StartupGame.CanTap("Button_OK"));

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

    void OpenLoginBonus()
    {
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntil(static () => Scenes.Active == "LoginBonus");
    }

    /// <summary>Confirms a login bonus, then the dialog with the reward. Returns the text of the dialog.</summary>
    string CloseBonus()
    {
        game.Tap("Button_OK");
        return game.AnswerDialog("Ok");
    }

    void OpenHome()
    {
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
    }

    /// <summary>Opens a screen without the header and footer, as after the title.</summary>
    static void OpenWithoutBars(string scene)
    {
        Bars.Close();
        NullScene.MoveNextRootScene(scene);
    }
}
