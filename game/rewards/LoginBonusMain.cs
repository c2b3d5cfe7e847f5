using System.Collections;
using kxpackage;
using net;

namespace Velmira;

/// <summary>The first screen after the title. Shows today's login bonuses.</summary>
public class LoginBonusMain : ScreenMain
{
    const int BoxCount = LoginBonusRules.MaxRewards, BirthdayBoxCount = LoginBonusRules.MaxBirthdayBonuses;

    /// <summary>Half the distance between two birthday presents.</summary>
    const float HalfBoxSpacing = 88;

    const float StampDelay = 0.5f, ButtonFadeTime = 0.2f;

    // Pages for the normal stamp card, the limited one, and birthdays.
    public BonusPage NormalBonus, LimitedBonus, BirthDayBonus;

    /// <summary>Message and day counter, shown on every page.</summary>
    public SceneObject Greeting;

    public SceneObject Button_OK;

    /// <summary>Delay of the stamp sound, in seconds.</summary>
    public float SoundTiming = 1;

    public Label Message;

    /// <summary>Number of consecutive login days.</summary>
    public Label LoginCount1;

    /// <summary>Number of login days counted toward the current bonus.</summary>
    public Label LoginCount2;

    /// <summary>Shows the normal stamp card without a server request, for testing.</summary>
    public bool DebugEnable;

    readonly List<Bonus> bonuses = [];
    readonly float[] birthdayBoxX = new float[BirthdayBoxCount];
    bool isOkTapped;

    /// <summary>A bonus page. All birthday bonuses of the same type share a page.</summary>
    sealed record Bonus(MasterLoginBonus Row, int Type, LoginBonusInfo Info, List<MasterLoginBonusReward> Rewards)
    {
        public int LoginCount => Info.loginCount;

        public bool IsBirthday => Type >= LoginBonusType.MinBirthday;

        /// <summary>Index of today's reward. Not used for birthdays, which give all rewards at once.</summary>
        public int Today => (LoginCount - 1) % Rewards.Count;

        /// <summary>Whether the player can get the next reward tomorrow.</summary>
        public bool ContinuesTomorrow
        {
            get
            {
                DateTime tomorrow = DateTimeHelper.JstNow().Date.AddDays(1);
                bool isOpen = tomorrow < DateTimeHelper.ConvertStringDate(Row.close_at);
                // The daily bonus pauses while another one gives rewards.
                bool isPaused = Type == LoginBonusType.Normal && StartsAnotherBonusBy(tomorrow);
                return isOpen && !isPaused;
            }
        }

        /// <summary>Whether the player gets this reward today.</summary>
        public bool IsGivenToday(int index) => IsBirthday || index == Today;

        /// <summary>Whether a limited or birthday bonus starts between now and the end of the given day.</summary>
        static bool StartsAnotherBonusBy(DateTime day) => Master.masterLoginBonus.Exists(bonus =>
            bonus.IsInUse && DateTimeHelper.ConvertStringDate(bonus.open_at).IsInRange(DateTimeHelper.JstNow(), day.AddDays(1)));
    }

    static ResponseMasterGetList Master => WebMasterData.Instance.Master!;

    protected override void OnStart()
    {
        for (int i = 0; i < BirthdayBoxCount; i++)
            birthdayBoxX[i] = BirthDayBonus.GetDay(i).Self.Position.X;
        StartRoutine(DebugEnable ? DebugStartScene() : StartScene());
    }

    IEnumerator DebugStartScene()
    {
        ShowPage(NormalBonus);
        Button_OK.SetActive(true);
        yield return FadeFromBlack();
    }

    protected override void OnEnd()
    {
        if (CommonDialog.Instance.IsOpen())
            CommonDialog.Instance.Close();
    }

    IEnumerator StartScene()
    {
        yield return UserPrefs.Instance.FetchHome();
        var home = UserPrefs.Instance.LastHomeResponse;
        // A different player may have logged in, so replace all chapters.
        UserPrefs.Instance.WebSetChapterInfo(home.chapters);

        CollectBonuses(home);
        LoginCount1.Text = $"{home.serialLoginCount}日目";
        SetMessage(Message, MessageId.LoginBonusGreeting);

        foreach (var bonus in bonuses)
            yield return ShowBonus(bonus);

        if (bonuses.Count > 0)
        {
            FriendMain.ExecMode = FriendMain.ExecModeT.Hello;
            NullScene.MoveNextScene("FriendSelect");
        }
        else
        {
            NewsMain.FromTitle = true;
            NullScene.MoveNextScene("News");
        }
    }

    /// <summary>Creates the pages for all active bonuses.</summary>
    void CollectBonuses(ResponseUserHome home)
    {
        foreach (var info in home.loginBonus ?? [])
        {
            var row = Master.masterLoginBonus.Find(row => row.id == info.loginBonusId);
            if (row == null || !IsActive(row, home.time) || GetBonusType(row.id) is not { } type)
                continue;

            bool isBirthday = type >= LoginBonusType.MinBirthday;
            bool isOnEarlierPage = isBirthday && bonuses.Exists(bonus => bonus.Type == type);
            if (isOnEarlierPage)
                continue;

            List<MasterLoginBonusReward> rewards = isBirthday ? GetBirthdayRewards(type) : GetDailyRewards(row);
            if (rewards.Count > 0)
                bonuses.Add(new Bonus(row, type, info, rewards));
        }
    }

    static bool IsActive(MasterLoginBonus row, long time) =>
        row.IsInUse && DateTimeHelper.IsWithin(time, row.open_at, row.close_at);

    static List<MasterLoginBonusReward> GetDailyRewards(MasterLoginBonus row)
    {
        var rewards = Master.masterLoginBonusReward.Where(reward => reward.login_bonus_id == row.id);
        return [.. rewards.OrderBy(static reward => reward.count).Take(Math.Min(row.bonus_count, BoxCount))];
    }

    /// <summary>Returns one reward for each birthday bonus of the given type.</summary>
    static List<MasterLoginBonusReward> GetBirthdayRewards(int type)
    {
        int bonusCount = Master.masterLoginBonus.Count(bonus => GetBonusType(bonus.id) == type);
        var rewards = Master.masterLoginBonusReward.Where(reward => GetBonusType(reward.login_bonus_id) == type);
        return [.. rewards.Take(Math.Min(bonusCount, BirthdayBoxCount))];
    }

    /// <summary>Returns the number after the first "_" in the bonus ID, or null if there is none.</summary>
    static int? GetBonusType(string id) =>
        id.Split('_') is [_, var type, ..] && int.TryParse(type, out int number) ? number : null;

    void ShowPage(BonusPage page)
    {
        foreach (var other in (BonusPage[])[NormalBonus, LimitedBonus, BirthDayBonus])
            other.Self.SetActive(other == page);
    }

    IEnumerator ShowBonus(Bonus bonus)
    {
        var page = bonus.Type switch
        {
            LoginBonusType.Normal => NormalBonus,
            LoginBonusType.Limited => LimitedBonus,
            _ => BirthDayBonus,
        };

        PreparePage(page, bonus);
        Button_OK.SetActive(false);

        yield return null;
        yield return FadeFromBlack();
        yield return PlayVoiceBeforeStamp(bonus);
        if (bonus.LoginCount > 0)
            yield return StampRewards(page, bonus);

        yield return FadeInButton();
        yield return WaitForOk();
        yield return ShowRewardDialog(bonus);
    }

    void PreparePage(BonusPage page, Bonus bonus)
    {
        ShowPage(page);
        Greeting.SetActive(true);
        if (page.Ground != null)
            Common.SetTexture(page.Ground, CommonResourceLoad.LoadTextureLoginBonusBg(bonus.Row.image_path));

        // The limited bonus keeps counting after missed days, so its count can exceed the number of consecutive days.
        int consecutiveDays = UserPrefs.Instance.LastHomeResponse.serialLoginCount;
        bool hasMissedDays = bonus.LoginCount > consecutiveDays;
        string prefix = hasMissedDays ? "" : "連続";
        LoginCount2.Text = $"{prefix}{bonus.LoginCount}日目";

        SetItemBox(page, bonus);
    }

    static IEnumerator PlayVoiceBeforeStamp(Bonus bonus)
    {
        if (!int.TryParse(bonus.Row.sound_path?.Split('_')[^1], out int line))
            yield break;
        Log.Line($"LoginBonus Voice={line}");
        CommonVoice.PlayNavi(line);
        yield return Wait.Seconds(StampDelay);
    }

    IEnumerator StampRewards(BonusPage page, Bonus bonus)
    {
        for (int i = 0; i < bonus.Rewards.Count; i++)
        {
            if (bonus.IsGivenToday(i))
                page.GetDay(i).ShowStamp(animated: true);
        }

        yield return Wait.Seconds(SoundTiming);
        Common.PlaySe("SE_LOGIN");
    }

    void SetItemBox(BonusPage page, Bonus bonus)
    {
        for (int i = 0; i < BoxCount; i++)
        {
            var day = page.GetDay(i);
            bool hasReward = i < bonus.Rewards.Count;
            day.Self.SetActive(hasReward);
            if (!hasReward)
                continue;

            // Birthdays give all rewards on the same day.
            if (bonus.IsBirthday)
            {
                day.Self.Position = day.Self.Position with { X = GetBirthdayBoxX(i, bonus.Rewards.Count) };
                day.Show(bonus.Rewards[i], isToday: true, isNext: false);
                continue;
            }

            day.Show(bonus.Rewards[i], isToday: i == bonus.Today, isNext: i == bonus.Today + 1 && bonus.ContinuesTomorrow);
            if (i < bonus.Today)
                day.ShowStamp(animated: false);
        }

        if (!bonus.IsBirthday)
            page.CenterDays();

        bool isLastDay = bonus.Today == bonus.Rewards.Count - 1;
        page.MoreTomorrow?.SetActive(isLastDay);
    }

    /// <summary>
    /// Returns the X position of a birthday present. Fewer than three presents are centered, and two are spaced further
    /// apart.
    /// </summary>
    float GetBirthdayBoxX(int index, int count)
    {
        const float SpacingOfTwo = 1.2f;
        float x = birthdayBoxX[index] + ((BirthdayBoxCount - count) * HalfBoxSpacing);
        return count == 2 ? x * SpacingOfTwo : x;
    }

    IEnumerator FadeInButton()
    {
        var button = Button_OK.Get<Button>();
        var sprite = Button_OK.Get<Sprite>();
        Button_OK.SetActive(true);
        button.Enabled = false;

        for (float time = 0; time < ButtonFadeTime; time += Clock.Delta)
        {
            sprite.Alpha = time / ButtonFadeTime;
            yield return null;
        }

        sprite.Alpha = 1;
        button.Enabled = true;
    }

    public void PushOK()
    {
        if (busy)
            return;
        busy = true;
        isOkTapped = true;
        Common.PlaySe("SE_OK");
    }

    IEnumerator WaitForOk()
    {
        isOkTapped = false;
        busy = false;
        while (!isOkTapped)
            yield return null;
        yield return Wait.Seconds(0.2f);
    }

    /// <summary>Shows which rewards were sent to the present box.</summary>
    IEnumerator ShowRewardDialog(Bonus bonus)
    {
        CommonDialog.Instance.Open(new CommonDialog.Info("", GetRewardText(bonus)), null);
        while (CommonDialog.Instance.GetPushButton() == CommonDialog.ButtonId.NONE)
            yield return null;

        bool isAnotherPageNext = bonus != bonuses[^1];
        if (isAnotherPageNext)
            yield return FadeToBlack();
        CommonDialog.Instance.Close();
    }

    static string GetRewardText(Bonus bonus)
    {
        var texts = WebMasterData.Instance;
        if (bonus.IsBirthday)
        {
            var lines = bonus.Rewards.Select(reward => $"{texts.GetRewardName(reward.item_type, reward.item_id)}×{reward.item_count:N0}\n");
            return string.Concat(lines) + "\nをプレゼントボックスにおくったよ！";
        }

        string name = texts.GetRewardName(bonus.Info.itemType, bonus.Info.itemId);
        return texts.GetMessage(MessageId.LoginBonusReceived).Replace("{0}", name).Replace("{1}", $"{bonus.Info.count:N0}");
    }
}
