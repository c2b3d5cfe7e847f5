using kxpackage;
using net;

namespace Velmira;

/// <summary>
/// Restores stamina while the game is running, one point at a time. All times are Unix times in seconds.
/// </summary>
public class StaminaAutoRecovery : Component
{
    /// <summary>
    /// A notification is only scheduled if the player's current stamina is at most this value. 0 disables notifications.
    /// </summary>
    int localPushStaminaEnable;
    int RecoverSecond = GameSetting.StaminaInterval.Default;
    long RecoverAt, RecoverNextAt, FullRecoverAt, NowAt;
    bool IsExec;

    protected override void OnCreate() => Self.Keep();

    /// <summary>
    /// Restarts the countdown to the next point. Returns the number of points recovered since the given time.
    /// </summary>
    public int ResetRecoverAt(long recover_at)
    {
        if (!IsExec) ReadConfig();
        IsExec = true;

        RecoverAt = recover_at;
        NowAt = DateTimeHelper.JstNow().GetUnixtime();

        int gained = (int)((NowAt - RecoverAt) / RecoverSecond);
        RecoverNextAt = RecoverAt + RecoverSecond * (gained + 1L);
        Log.Line($"add_stamina={gained} Nextdate={DateTimeHelper.FromUnixtime(RecoverNextAt)}");

        var user = UserPrefs.Instance.User;
        int missing = Math.Max(0, user.StaminaMax - user.Resource.stamina);
        FullRecoverAt = RecoverAt + (long)RecoverSecond * missing;
        RescheduleNotification(user.Resource.stamina, missing);

        return gained;
    }

    /// <summary>Updates stamina once per second.</summary>
    protected override void OnFrame()
    {
        if (!IsExec) return;

        long now = DateTimeHelper.JstNow().GetUnixtime();
        if (now == NowAt) return;

        NowAt = now;
        CancelDueNotification();

        var header = Header.Instance;
        if (header == null) return;
        if (NowAt >= RecoverNextAt)
        {
            header.RecoveryStamina();
            RecoverNextAt += RecoverSecond;
        }

        bool hasPassedTitle = TitleMain.EnterCnt >= 1;
        if (hasPassedTitle) header.DspRecoverTime(FullRecoverAt, RecoverNextAt);
    }

    /// <summary>
    /// Cancels the notification just before it appears. The player doesn't need it while the game is open.
    /// </summary>
    void CancelDueNotification()
    {
        var user = UserPrefs.Instance.User;
        bool isAlmostFull = user.Resource.stamina < user.StaminaMax && FullRecoverAt - NowAt <= 1;
        if (isAlmostFull) LocalPush.Clear();
    }

    void RescheduleNotification(int stamina, int missingStamina)
    {
        LocalPush.Clear();
        int maxStaminaToNotify = localPushStaminaEnable;
        bool isNotificationWanted = maxStaminaToNotify >= 1 && stamina <= maxStaminaToNotify;
        if (missingStamina == 0 || !isNotificationWanted) return;

        string title = WebMasterData.Instance.GetMessage(MessageId.StaminaFullNotice);
        string text = WebMasterData.Instance.GetMessage(MessageId.StaminaFullNoticeBody);
        LocalPush.CallLocalPush((int)(FullRecoverAt - NowAt), title, text);
    }

    void ReadConfig()
    {
        int second = GameConfig.GetInt(GameSetting.StaminaInterval);
        if (second >= 1) RecoverSecond = second;
        localPushStaminaEnable = GameConfig.GetInt("notification_stamina_recover", localPushStaminaEnable);
    }
}
