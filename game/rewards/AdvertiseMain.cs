using System.Collections;
using kxpackage;
using net;

namespace Velmira;

/// <summary>Shows the current promotions one by one, then opens the home screen.</summary>
public class AdvertiseMain : ScreenMain
{
    const string ADVERTISE_CHECK_DATE = "AdvertiseCheckDate";

    // Values of display_type, which determines the buttons shown.
    const int Gacha = 1, Share = 2, Event = 3, GachaAndEvent = 4, Movie = 5;

    // Values of SNS_MessageType. The player can invite friends to the event, or to support an idol.
    const int EventInvitation = 1, IdolInvitation = 2;

    /// <summary>ID of a single promotion to show, or "" to show all current promotions.</summary>
    public static string designationID = "";

    public Picture Bg;

    // Dialog for sharing a promotion.
    public SceneObject SNSRoot;
    public Label SNSBody;
    public Label DialogTitle;

    public SceneObject GachaButton;
    public SceneObject EventButton;
    public SceneObject MovieSiteButton;
    public SceneObject SNSButton1;
    public SceneObject SNSButton2;

    // Checkbox for hiding promotions for the rest of the day.
    public SceneObject ReadSkip;
    public SceneObject ReadCheck;

    float DefaultButtonPosX;
    MasterAdvertisement advertisement = new();
    MasterEvent? eventData;

    /// <summary>The kind of invitation that the player is sharing.</summary>
    int SNS_MessageType;

    bool isNextTapped;

    static ResponseMasterGetList? Master => WebMasterData.Instance.Master;

    static bool IsSkippedToday => Prefs.GetString(ADVERTISE_CHECK_DATE) == DateTimeHelper.Today;

    public static void DeleteSaveData() => Prefs.Delete(ADVERTISE_CHECK_DATE);

    protected override void OnCreate()
    {
        base.OnCreate();
        DefaultButtonPosX = EventButton.Position.X;
    }

    protected override void OnStart()
    {
        ReadCheck.SetActive(IsSkippedToday);
        var advertisements = GetAdvertisements(designationID);
        designationID = "";
        StartRoutine(ShowAll(advertisements));
    }

    /// <param name="requestedId">ID of a single promotion to return, or "" for all available promotions.</param>
    static List<MasterAdvertisement> GetAdvertisements(string requestedId)
    {
        List<MasterAdvertisement> rows = Master?.masterAdvertisement ?? [];
        if (requestedId != "")
            return [.. rows.Where(row => row.id == requestedId).Take(1)];

        var available = UserPrefs.Instance.User.AdvertisementId.Select(id => rows.Find(row => row.id == id)).OfType<MasterAdvertisement>();
        var shown = available.Where(static row => IsOpen(row) && (!IsSkippedToday || row.force_display != 0));
        return [.. shown.OrderByDescending(static row => row.display_order)];
    }

    static bool IsOpen(MasterAdvertisement row)
    {
        // Value of condition_type.
        const int OpenGachaCondition = 1;
        if (!DateTimeHelper.IsWithin(DateTimeHelper.JstNow().GetUnixtime(), row.open_at, row.close_at))
            return false;

        bool needsOpenGacha = row.condition_type == OpenGachaCondition && HasGachaButton(row);
        if (!needsOpenGacha)
            return true;
        string gachaId = row.condition_value;
        return GachaMenuData.IsValidGacha(gachaId);
    }

    static bool HasGachaButton(MasterAdvertisement row) => row.display_type is Gacha or GachaAndEvent;

    IEnumerator ShowAll(List<MasterAdvertisement> rows)
    {
        foreach (var row in rows)
        {
            ShowPromotion(row);
            isNextTapped = false;
            yield return FadeIn();
            while (!isNextTapped)
                yield return null;
            yield return FadeToBlack();
        }

        NullScene.MoveNextRootScene("Home");
    }

    void ShowPromotion(MasterAdvertisement row)
    {
        advertisement = row;
        Bg.Texture = CommonResourceLoad.LoadTextureAdvertiseBg(row.image_path);

        // The event's ID is in condition_value, unless that already contains something else, such as a gacha's ID.
        List<MasterEvent> events = Master?.masterEvent ?? [];
        eventData = events.Find(candidate => candidate.id == row.condition_value) ?? events.Find(candidate => candidate.id == row.event_id);

        ShowButtons(row);
    }

    void ShowButtons(MasterAdvertisement row)
    {
        int type = row.display_type;
        bool hasGacha = HasGachaButton(row);
        bool hasEvent = type is Event or GachaAndEvent;

        GachaButton.SetActive(hasGacha);
        EventButton.SetActive(hasEvent && IsEventOpen);
        // Both buttons have the same default position. If both are shown, move the event button to the other side.
        bool hasBothButtons = hasGacha && hasEvent;
        EventButton.Position = EventButton.Position with { X = hasBothButtons ? -DefaultButtonPosX : DefaultButtonPosX };

        MovieSiteButton.SetActive(type == Movie);
        SNSButton1.SetActive(type == Share);
        SNSButton2.SetActive(type == Share);
        ReadSkip.SetActive(row.force_display != 1);
    }

    bool IsEventOpen => eventData != null && HomeEvent.GetEventTimeRange(eventData) != HomeEvent.TimeRangeT.End;

    public void PushNext()
    {
        if (busy)
            return;
        busy = isNextTapped = true;
        Common.PlaySe("SE_OK");
    }

    public void PushCheck()
    {
        if (busy)
            return;

        if (IsSkippedToday)
            Prefs.Delete(ADVERTISE_CHECK_DATE);
        else
            Prefs.Set(ADVERTISE_CHECK_DATE, DateTimeHelper.Today);
        Prefs.Save();

        ReadCheck.SetActive(IsSkippedToday);
        Common.PlaySe("SE_OK");
    }

    public void PushGacha()
    {
        if (busy)
            return;

        busy = true;
        GachaMenuMain.in_Gacha = false;
        Common.PlaySe("SE_OK");
        NullScene.MoveNextRootScene("GachaMenu");
    }

    public void PushEvent()
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        if (!IsEventOpen)
            return;

        busy = true;
        StoryMain.SetStartEvent(eventData!.id);
        NullScene.MoveNextRootScene("StorySelect");
    }

    /// <summary>
    /// Opens the promotion's website. Only http and https are allowed, because the system would also open files and
    /// programs.
    /// </summary>
    public void PushMovie()
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        if (Uri.TryCreate(advertisement.condition_value, UriKind.Absolute, out var page) && page.Scheme is "http" or "https")
            Device.OpenUrl(page.AbsoluteUri);
    }

    // Sharing

    public void PushSNSButton1() => OpenShareDialog(EventInvitation);

    public void PushSNSButton2() => OpenShareDialog(IdolInvitation);

    void OpenShareDialog(int type)
    {
        if (busy)
            return;

        Common.PlaySe("SE_TAP");
        SNS_MessageType = type;
        SNSBody.Text = GetShareText(MessageId.EventShareHint);
        DialogTitle.Text = GetShareText(MessageId.EventShare);
        SNSRoot.SetActive(true);
    }

    public void PushSNSCloseButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_CANCEL");
        SNSRoot.SetActive(false);
    }

    public void PushPostButton()
    {
        if (busy)
            return;
        ReportEventInvitation();
        Get<PostMessage>().Post(GetShareText(MessageId.EventPost));
    }

    public void PushChatButton()
    {
        if (busy)
            return;
        ReportEventInvitation();
        Device.Share(GetShareText(MessageId.EventInvitation));
    }

    public void PushMailButton()
    {
        if (busy)
            return;

        ReportEventInvitation();
        string subject = Uri.EscapeDataString(ExternalPages.GetInvitation(MessageId.EventMailTitle));
        string body = Uri.EscapeDataString(GetShareText(MessageId.EventMail));
        Device.Mail($"mailto:?subject={subject}&body={body}");
    }

    /// <summary>Returns the text for the current kind of invitation.</summary>
    /// <param name="eventMessage">Message ID for inviting to the event. The next ID is for supporting an idol.</param>
    string GetShareText(int eventMessage) =>
        ExternalPages.GetInvitation(SNS_MessageType == EventInvitation ? eventMessage : eventMessage + 1);

    /// <summary>
    /// Reports to the server, as a crash log, that the player has shared an invitation to the event. Does nothing for
    /// other invitations.
    /// </summary>
    void ReportEventInvitation()
    {
        if (SNS_MessageType == EventInvitation)
            WebAPI.ReportCrashLog(ReportCrashLogCallback, $"ChristmasEvent2016:Join:{UserPrefs.Instance.User.UserId}");
    }

    void ReportCrashLogCallback(ResponseReportCrashLog response, int error_code)
    {
        if (error_code != 0)
            WebApiErrorDialogCommand.Instance.SetResendAction(ReportEventInvitation, close: static () => { });
    }
}
