using kxpackage;

namespace Velmira;

/// <summary>
/// Gives stamina back while the game runs, one point at a time, from the moment that the server last told. All times
/// are unix seconds.
/// </summary>
public class StaminaAutoRecovery : Component
{
    int localPushStaminaEnable;
    int RecoverSecond = 300;
    long RecoverAt, RecoverNextAt, FullRecoverAt, NowAt;
    bool IsExec;

    protected override void OnCreate() => Self.Keep();

    /// <summary>Starts anew from the server's time and gives the points gained since then.</summary>
    public int ResetRecoverAt(long recover_at)
    {
        if (!IsExec) ReadConfig();
        IsExec = true;
        RecoverAt = recover_at;
        NowAt = DateTimeHelper.JstNow().GetUnixtime();
        int gained = (int)((NowAt - RecoverAt) / RecoverSecond);
        RecoverNextAt = RecoverAt + RecoverSecond * (gained + 1L);
        Log.Line($"add_stamina={gained} Nextdate={DateTimeHelper.FromUnixtime(RecoverNextAt)}");
        LocalPush.CancelLocalPush();
        LocalPush.DeletelLocalPush();

        var user = UserPrefs.Instance.User;
        int missing = Math.Max(0, user.StaminaMax - user.Resource.stamina);
        FullRecoverAt = RecoverAt + (long)RecoverSecond * missing;
        if (missing > 0 && localPushStaminaEnable >= 1 && user.Resource.stamina <= localPushStaminaEnable)
        {
            LocalPush.CallLocalPush((int)(FullRecoverAt - NowAt),
                WebMasterData.Instance.GetMessage(MessageId.StaminaFullNotice), WebMasterData.Instance.GetMessage(MessageId.StaminaFullNoticeBody));
        }
        return gained;
    }

    /// <summary>Acts once a second.</summary>
    protected override void OnFrame()
    {
        if (!IsExec) return;
        long now = DateTimeHelper.JstNow().GetUnixtime();
        if (now == NowAt) return;
        NowAt = now;
        var user = UserPrefs.Instance.User;
        if (user.Resource.stamina < user.StaminaMax && FullRecoverAt - NowAt <= 1)
        {
            LocalPush.CancelLocalPush();
            LocalPush.DeletelLocalPush();
        }
        var header = Header.Instance;
        if (header == null) return;
        if (NowAt >= RecoverNextAt)
        {
            header.RecoveryStamina();
            RecoverNextAt += RecoverSecond;
        }
        if (TitleMain.EnterCnt >= 1) header.DspRecoverTime(FullRecoverAt, RecoverNextAt);
    }

    void ReadConfig()
    {
        int second = GameConfig.GetInt("stamina_recover_second", RecoverSecond);
        if (second >= 1) RecoverSecond = second;
        localPushStaminaEnable = GameConfig.GetInt("notification_stamina_recover", localPushStaminaEnable);
    }
}
