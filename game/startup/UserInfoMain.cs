using System.Collections;
using kxpackage;
using net;

namespace Velmira;

/// <summary>The profile screen, where players can change their name and get stamina for inviting friends.</summary>
public class UserInfoMain : ScreenMain
{
    public SceneObject UI_Pivot;
    public Picture Character;
    public Label UserName;
    public Label UserID;

    public SceneObject Dialog;
    public TextInput InputName;
    public SceneObject DecideButton;

    /// <summary>Disabled OK button, shown while the name is invalid.</summary>
    public SceneObject DummyButton;

    public SceneObject SNSRoot;
    public Label SNSTitle;
    public Label SNSMessage;

    // Labels with the time until sharing gives stamina again: one with a caption, one without.
    public Label RemainingTime;

    public Label RemainingTime_S;

    /// <summary>Minimum time between two rewards for sharing, in seconds. −1 if there are no rewards.</summary>
    long RecoverySeconds;

    long shownSeconds = -1;
    int SNS_Type;
    bool RecoverFlag;

    static UserData User => UserPrefs.Instance.User;

    protected override void OnCreate()
    {
        base.OnCreate();
        Common.ShrinkToScreen(UiRoot, UI_Pivot);
        Common.AspectAnchorPosY(UiRoot, Character.Self);
        Common.ResizeObject(UiRoot, Character.Self);
    }

    protected override void OnStart()
    {
        Bars.Open();
        Common.AddHomeBackground(UiRoot.Self);

        var leader = CharacterData.Instance.Team.Deck[0];
        Texture leaderTexture = CharacterData.Instance.GetCharaTexture(leader, CharacterData.CharaTexType.WHOLE);
        Common.SetTrimmingTexture(Character.Self, Character, leaderTexture, dsp_size: 660, offset_x: 0, offset_y: 0);
        ShowName();
        UserID.Text = "ID：" + User.Profile.userCode;

        RecoverySeconds = GameConfig.GetInt("sns_recover_second", -1);
        RemainingTime_S.Self.SetActive(false);
        RemainingTime.Text = "";

        SetMessage(SNSTitle, MessageId.ShareWithFriends);
        SetMessage(SNSMessage, MessageId.ShareWithFriendsReward);
        SNSMessage.Text = SNSMessage.Text.Replace("{0}", GameConfig.GetText("sns_recover_point") ?? "0");
        StartRoutine(FadeIn());
    }

    protected override void OnFrame()
    {
        bool valid = InputRules.IsNameLength(InputName.FullText);
        DecideButton.SetActive(valid);
        DummyButton.SetActive(!valid);
        UpdateRemainingTime();
    }

    /// <summary>
    /// Checks whether the player can get another reward for sharing. If not, shows the remaining time.
    /// </summary>
    void UpdateRemainingTime()
    {
        if (RecoverySeconds < 0)
            return;

        long remaining = GetRemainingSeconds();
        if (remaining == shownSeconds)
            return;

        shownSeconds = remaining;
        RecoverFlag = remaining == 0;
        RemainingTime_S.Self.SetActive(!RecoverFlag);
        RemainingTime_S.Text = $"{TimeSpan.FromSeconds(remaining):hh\\:mm\\:ss}";
        RemainingTime.Text = RecoverFlag ? "" : Text(MessageId.NextStaminaIn) + RemainingTime_S.Text;
    }

    /// <summary>Returns the time until the player can get another reward for sharing, in seconds.</summary>
    long GetRemainingSeconds()
    {
        const int ClockToleranceSeconds = 1;
        long now = DateTimeHelper.JstNow().GetUnixtime();
        long lastReward = User.SnsRecoverInfo.recoverAt;
        bool wasClockSetBack = lastReward > now + ClockToleranceSeconds;
        return wasClockSetBack ? 0 : Math.Clamp(lastReward + RecoverySeconds - now, 0, RecoverySeconds);
    }

    // Changing the name

    public void PushNameChangeButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        InputName.Text = UserName.Text;
        SetPanelVisible(Dialog, true);
    }

    public void TextChange() => InputName.Text = InputText.RemoveLineBreaks(InputName.Text);

    public void PushCancelButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_CANCEL");
        SetPanelVisible(Dialog, false);
    }

    public void PushOKButton()
    {
        InputName.Text = InputName.Text.Trim();
        if (busy || !InputRules.IsNameLength(InputName.Text))
            return;
        busy = true;
        ModifyName();
    }

    void ModifyName() => WebAPI.UserModifyName(UserModifyNameCallback, InputName.Text);

    public void UserModifyNameCallback(ResponseUserModifyName response, int error_code)
    {
        if (error_code != 0 || response.statusCode != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(ModifyName, close: () => busy = false);
            return;
        }

        if (response.state == TextReviewResult.Rejected)
        {
            StartRoutine(OpenNG_Dialog());
            return;
        }

        busy = false;
        // Keep the dialog open unless the name was accepted.
        if (response.state != TextReviewResult.Accepted)
            return;

        Common.PlaySe("SE_OK");
        UserPrefs.Instance.WebSetProfileInfo(response.profile, reset_title_id: false);
        UserPrefs.Instance.Save();
        ShowName();

        SetPanelVisible(Dialog, false);
        Header.Instance.Open();
    }

    IEnumerator OpenNG_Dialog()
    {
        yield return NoticeDialog.Show("", Text(MessageId.NameRejected));
        InputName.Text = UserName.Text;
        busy = false;
    }

    // Inviting friends

    public void PushSNSButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        SetPanelVisible(SNSRoot, true);
    }

    public void PushSNSCloseButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_CANCEL");
        SetPanelVisible(SNSRoot, false);
    }

    public void PushPostButton()
    {
        if (busy)
            return;
        SnsRecover(SnsType.Post);
        Get<PostMessage>().Post(ExternalPages.GetInvitation(MessageId.InvitationPost));
    }

    public void PushMessageButton()
    {
        if (busy)
            return;

        SnsRecover(SnsType.Chat);
        string text = ExternalPages.GetInvitation(MessageId.InvitationMessage);
        if (!Device.OpenUrl(Settings.MessagePage + Uri.EscapeDataString(text)))
            Device.Share(text);
    }

    public void PushMailButton()
    {
        if (busy)
            return;

        SnsRecover(SnsType.Mail);
        string subject = Uri.EscapeDataString(ExternalPages.GetInvitation(MessageId.InvitationMailTitle));
        string body = Uri.EscapeDataString(ExternalPages.GetInvitation(MessageId.InvitationMail));
        Device.Mail($"mailto:?subject={subject}&body={body}");
    }

    /// <summary>
    /// Requests the stamina reward for sharing. Does nothing if the player has to wait for the next one.
    /// </summary>
    void SnsRecover(int kind)
    {
        // There is no setting for the maximum number of rewards. The waiting time in seconds is used instead, because no
        // player will ever get that many.
        long maxRewards = RecoverySeconds;
        if (!RecoverFlag || User.SnsRecoverInfo.count >= maxRewards)
            return;

        SNS_Type = kind;
        RequestStamina();
    }

    void RequestStamina() => WebAPI.UserSnsRecoverStamina(UserSnsRecoverStaminaCallback, SNS_Type);

    public void UserSnsRecoverStaminaCallback(ResponseUserSnsRecoverStamina response, int error_code)
    {
        if (error_code != 0 || response.statusCode != 0)
        {
            SetPanelVisible(SNSRoot, false);
            Action giveUp = static () => { };
            WebApiErrorDialogCommand.Instance.SetResendAction(RequestStamina, close: giveUp);
            return;
        }

        UserPrefs.Instance.WebSetSnsRecoverInfo(response.snsRecoverInfo);
        UserPrefs.Instance.WebSetResourceInfo(response.resource);

        Header.Instance.Open();
        Header.Instance.SetButtonEnable(!SNSRoot.Active);
    }

    void ShowName()
    {
        UserName.Text = InputName.Text = InputName.Placeholder = User.Profile.name ?? "";
    }

    void SetPanelVisible(SceneObject panel, bool on)
    {
        panel.SetActive(on);
        Bars.SetButtonEnable(!on);
    }
}
