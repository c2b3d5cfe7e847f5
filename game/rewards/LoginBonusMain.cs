using System.Collections;
using kxpackage;
using net;

namespace Velmira;

/// <summary>The first screen after the title: stamps the day's bonuses, one after the other, then leads on to the friends or the news.</summary>
public class LoginBonusMain : ScreenMain
{
    const int NormalType = 1, LimitedType = 2, MinBirthdayType = 3;
    const int BoxCount = 7, BirthdayBoxCount = 3;

    /// <summary>From one birthday present to the next, halved.</summary>
    const float HalfBoxSpacing = 88;

    const float StampDelay = 0.5f, ButtonFadeTime = 0.2f;

    /// <summary>The stamp card, that of a limited week, and the presents of a birthday.</summary>
    public BonusPage NormalBonus, LimitedBonus, BirthDayBonus;

    /// <summary>What lies over each of them.</summary>
    public SceneObject Greeting;

    public SceneObject Button_OK;

    /// <summary>Seconds until a stamp hits the paper.</summary>
    public float SoundTiming = 1;

    public Label Message;

    /// <summary>Days in a row.</summary>
    public Label LoginCount1;

    /// <summary>Days of the limited bonus.</summary>
    public Label LoginCount2;

    /// <summary>Shows the stamp card as the scene has it, and asks no server.</summary>
    public bool DebugEnable;

    readonly List<Bonus> bonuses = [];
    readonly float[] birthdayBoxX = new float[BirthdayBoxCount];
    bool isOkPushed;

    /// <summary>What one page shows: a bonus with all its days, or the presents of a birthday.</summary>
    sealed record Bonus(MasterLoginBonus Row, int Type, LoginBonusInfo Info, List<MasterLoginBonusReward> Rewards)
    {
        public int LoginCount => Info.loginCount;

        public bool IsBirthday => Type >= MinBirthdayType;

        /// <summary>The box of today, from 0; of all birthday presents none is waited for.</summary>
        public int Today => (LoginCount - 1) % Rewards.Count;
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
        // A login may be another player's: nothing stays of the chapters known before.
        UserPrefs.Instance.WebSetChapterInfo(home.chapters);
        CollectBonuses(home);
        LoginCount1.Text = $"{home.serialLoginCount}日目";
        SetMessage(Message, 2);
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

    /// <summary>Those that the tables know and that run; one page for all presents of a birthday.</summary>
    void CollectBonuses(ResponseUserHome home)
    {
        foreach (var info in home.loginBonus ?? [])
        {
            var row = Master.masterLoginBonus.Find(row => row.id == info.loginBonusId);
            if (row is not { data_type: 1 } || !DateTimeHelper.IsWithin(home.time, row.open_at, row.close_at) || GetBonusType(row.id) is not { } type
                || bonuses.Exists(page => page.IsBirthday && page.Type == type))
                continue;
            List<MasterLoginBonusReward> rewards = [.. GetRewards(row, type)];
            if (rewards.Count > 0)
                bonuses.Add(new Bonus(row, type, info, rewards));
        }
    }

    /// <summary>A birthday gives a present for each bonus of its type, any other bonus one for each day.</summary>
    static IEnumerable<MasterLoginBonusReward> GetRewards(MasterLoginBonus row, int type) => type >= MinBirthdayType
        ? Master.masterLoginBonusReward.Where(reward => GetBonusType(reward.login_bonus_id) == type)
            .Take(Math.Min(Master.masterLoginBonus.Count(bonus => GetBonusType(bonus.id) == type), BirthdayBoxCount))
        : Master.masterLoginBonusReward.Where(reward => reward.login_bonus_id == row.id).OrderBy(static reward => reward.count)
            .Take(Math.Min(row.bonus_count, BoxCount));

    /// <summary>The second part of the id.</summary>
    static int? GetBonusType(string id) =>
        id.Split('_') is [_, var type, ..] && int.TryParse(type, out int number) ? number : null;

    void ShowPage(BonusPage page)
    {
        foreach (var other in (BonusPage[])[NormalBonus, LimitedBonus, BirthDayBonus])
            other.Self.SetActive(other == page);
    }

    IEnumerator ShowBonus(Bonus bonus)
    {
        var page = bonus.Type switch { NormalType => NormalBonus, LimitedType => LimitedBonus, _ => BirthDayBonus };
        ShowPage(page);
        Greeting.SetActive(true);
        if (page.Ground != null)
            Common.SetTexture(page.Ground, CommonResourceLoad.LoadTextureLoginBonusBg(bonus.Row.image_path));
        // The limited bonus waits for a player who misses a day; the days in a row begin anew.
        bool isConsecutive = bonus.LoginCount <= UserPrefs.Instance.LastHomeResponse.serialLoginCount;
        LoginCount2.Text = $"{(isConsecutive ? "連続" : "")}{bonus.LoginCount}日目";
        SetItemBox(page, bonus);
        Button_OK.SetActive(false);
        yield return null;
        yield return FadeFromBlack();

        if (int.TryParse(bonus.Row.sound_path?.Split('_')[^1], out int line))
        {
            Log.Line($"LoginBonus Voice={line}");
            CommonVoice.PlayNavi(line);
            yield return Wait.Seconds(StampDelay);
        }
        if (bonus.LoginCount > 0)
        {
            for (int i = 0; i < bonus.Rewards.Count; i++)
                if (bonus.IsBirthday || i == bonus.Today)
                    page.GetDay(i).ShowStamp(animated: true);
            yield return Wait.Seconds(SoundTiming);
            Common.PlaySe("SE_LOGIN");
        }
        yield return FadeInButton();
        yield return WaitForOk(bonus);
    }

    void SetItemBox(BonusPage page, Bonus bonus)
    {
        for (int i = 0; i < BoxCount; i++)
        {
            var day = page.GetDay(i);
            day.Self.SetActive(i < bonus.Rewards.Count);
            if (!day.Self.Active)
                continue;
            if (bonus.IsBirthday)
                day.Self.Position = day.Self.Position with { X = GetBirthdayBoxX(i, bonus.Rewards.Count) };
            day.Show(bonus.Rewards[i], today: bonus.IsBirthday || i == bonus.Today, next: !bonus.IsBirthday && i == bonus.Today + 1);
            if (!bonus.IsBirthday && i < bonus.Today)
                day.ShowStamp(animated: false);
        }
    }

    /// <summary>Fewer presents stand in the middle, two of them a little apart.</summary>
    float GetBirthdayBoxX(int index, int count)
    {
        float x = birthdayBoxX[index] + ((BirthdayBoxCount - count) * HalfBoxSpacing);
        return count == 2 ? x * 1.2f : x;
    }

    IEnumerator FadeInButton()
    {
        var (button, sprite) = (Button_OK.Get<Button>(), Button_OK.Get<Sprite>());
        Button_OK.SetActive(true);
        button.Enabled = false;
        for (float time = 0; time < ButtonFadeTime; time += Clock.Delta)
        {
            sprite.Alpha = time / ButtonFadeTime;
            yield return null;
        }
        sprite.Alpha = 1;
        button.Enabled = true;
        busy = isOkPushed = false;
    }

    public void PushOK()
    {
        if (busy)
            return;
        busy = isOkPushed = true;
        Common.PlaySe("SE_OK");
    }

    /// <summary>Waits for the button, names what went to the present box, and covers the page.</summary>
    IEnumerator WaitForOk(Bonus bonus)
    {
        while (!isOkPushed)
            yield return null;
        yield return Wait.Seconds(0.2f);
        CommonDialog.Instance.Open(new CommonDialog.Info("", GetRewardText(bonus)), null);
        while (CommonDialog.Instance.GetPushButton() == CommonDialog.ButtonId.NONE)
            yield return null;
        if (bonus != bonuses[^1])
            yield return FadeToBlack();
        CommonDialog.Instance.Close();
    }

    static string GetRewardText(Bonus bonus)
    {
        var (texts, info) = (WebMasterData.Instance, bonus.Info);
        if (!bonus.IsBirthday)
            return texts.GetMessage(MessageId.LoginBonusReceived).Replace("{0}", texts.GetRewardName(info.itemType, info.itemId)).Replace("{1}", $"{info.count:N0}");
        return string.Concat(bonus.Rewards.Select(reward => $"{texts.GetRewardName(reward.item_type, reward.item_id)}×{reward.item_count:N0}\n"))
            + "\nをプレゼントボックスにおくったよ！";
    }
}
