using System.Collections;
using kxpackage;
using net;

namespace Velmira;

/// <summary>The promotions, one after the other, each with what it leads to; then home.</summary>
public class AdvertiseMain : ScreenMain
{
    const string ADVERTISE_CHECK_DATE = "AdvertiseCheckDate";

    /// <summary>`display_type`: what a picture offers.</summary>
    const int Gacha = 1, Share = 2, Event = 3, GachaAndEvent = 4, Movie = 5;

    /// <summary>The only promotion to show; all of them when it is empty.</summary>
    public static string designationID = "";

    public Picture Bg;

    /// <summary>The ways to share, with what they say.</summary>
    public SceneObject SNSRoot;
    public Label SNSBody;
    public Label DialogTitle;

    public SceneObject GachaButton;
    public SceneObject EventButton;
    public SceneObject MovieSiteButton;
    public SceneObject SNSButton1;
    public SceneObject SNSButton2;

    /// <summary>"Not again today", and its tick.</summary>
    public SceneObject ReadSkip;
    public SceneObject ReadCheck;

    float DefaultButtonPosX;
    MasterAdvertisement current = new();
    MasterEvent? eventData;

    /// <summary>1 or 2: which button opened the ways to share.</summary>
    int SNS_MessageType;

    bool pushed;

    static ResponseMasterGetList? Master => WebMasterData.Instance.Master;

    static bool IsReadToday => Prefs.GetString(ADVERTISE_CHECK_DATE) == DateTimeHelper.Today;

    public static void DeleteSaveData() => Prefs.Delete(ADVERTISE_CHECK_DATE);

    protected override void OnCreate()
    {
        base.OnCreate();
        DefaultButtonPosX = EventButton.Position.X;
    }

    protected override void OnStart()
    {
        ReadCheck.SetActive(IsReadToday);
        StartRoutine(ShowAll(ChooseAdvertisements()));
    }

    static List<MasterAdvertisement> ChooseAdvertisements()
    {
        string wanted = designationID;
        designationID = "";
        List<MasterAdvertisement> rows = Master?.masterAdvertisement ?? [];
        if (wanted != "")
            return [.. rows.Where(row => row.id == wanted).Take(1)];
        return [.. UserPrefs.Instance.User.AdvertisementId.Select(id => rows.Find(row => row.id == id)).OfType<MasterAdvertisement>()
            .Where(static row => IsOpen(row) && (!IsReadToday || row.force_display != 0)).OrderByDescending(static row => row.display_order)];
    }

    static bool IsOpen(MasterAdvertisement row) =>
        DateTimeHelper.IsWithin(DateTimeHelper.JstNow().GetUnixtime(), row.open_at, row.close_at)
        && (row.condition_type != 1 || row.display_type is not (Gacha or GachaAndEvent) || GachaMenuData.IsValidGacha(row.condition_value));

    IEnumerator ShowAll(List<MasterAdvertisement> rows)
    {
        foreach (var row in rows)
        {
            SetPage(row);
            pushed = false;
            yield return FadeIn();
            while (!pushed)
                yield return null;
            yield return Cover();
        }
        NullScene.MoveNextRootScene("Home");
    }

    void SetPage(MasterAdvertisement row)
    {
        current = row;
        Bg.Texture = CommonResourceLoad.LoadTextureAdvertiseBg(row.image_path);
        List<MasterEvent> events = Master?.masterEvent ?? [];
        eventData = events.Find(played => played.id == row.condition_value) ?? events.Find(played => played.id == row.event_id);
        int type = row.display_type;
        GachaButton.SetActive(type is Gacha or GachaAndEvent);
        EventButton.SetActive(type is Event or GachaAndEvent && IsEventOn);
        EventButton.Position = EventButton.Position with { X = type == GachaAndEvent ? -DefaultButtonPosX : DefaultButtonPosX };
        MovieSiteButton.SetActive(type == Movie);
        SNSButton1.SetActive(type == Share);
        SNSButton2.SetActive(type == Share);
        ReadSkip.SetActive(row.force_display != 1);
    }

    bool IsEventOn => eventData != null && HomeEvent.GetEventTimeRange(eventData) != HomeEvent.TimeRangeT.End;

    public void PushNext()
    {
        if (busy)
            return;
        busy = pushed = true;
        Common.PlaySe("SE_OK");
    }

    public void PushCheck()
    {
        if (busy)
            return;
        if (IsReadToday)
            DeleteSaveData();
        else
            Prefs.Set(ADVERTISE_CHECK_DATE, DateTimeHelper.Today);
        Prefs.Save();
        ReadCheck.SetActive(IsReadToday);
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
        if (!IsEventOn)
            return;
        busy = true;
        StoryMain.BeginWith(eventData!.id);
        NullScene.MoveNextRootScene("StorySelect");
    }

    /// <summary>A page of the web and nothing else: the desktop would open files and programs too.</summary>
    public void PushMovie()
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        if (Uri.TryCreate(current.condition_value, UriKind.Absolute, out var page) && page.Scheme is "http" or "https")
            Device.OpenUrl(page.AbsoluteUri);
    }

    // Sharing

    public void PushSNSButton1() => OpenSharing(1);

    public void PushSNSButton2() => OpenSharing(2);

    void OpenSharing(int type)
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        SNS_MessageType = type;
        SNSBody.Text = TextOf(MessageId.EventShareHint);
        DialogTitle.Text = TextOf(MessageId.EventShare);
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
        Report();
        Get<PostMessage>().Post(TextOf(MessageId.EventPost));
    }

    public void PushChatButton()
    {
        if (busy)
            return;
        Report();
        Device.Share(TextOf(MessageId.EventInvitation));
    }

    public void PushMailButton()
    {
        if (busy)
            return;
        Report();
        Device.Mail($"mailto:?subject={Uri.EscapeDataString(Support.GetInvitation(MessageId.EventMailTitle))}&body={Uri.EscapeDataString(TextOf(MessageId.EventMail))}");
    }

    /// <summary>The second text of a pair follows the first.</summary>
    string TextOf(int first) => Support.GetInvitation(first + SNS_MessageType - 1);

    /// <summary>Who joins is counted.</summary>
    void Report()
    {
        if (SNS_MessageType == 1)
            WebAPI.ReportCrashLog(ReportCrashLogCallback, $"ChristmasEvent2016:Join:{UserPrefs.Instance.User.UserId}");
    }

    void ReportCrashLogCallback(ResponseReportCrashLog response, int error_code)
    {
        if (error_code != 0)
            WebApiErrorDialogCommand.Instance.SetResendAction(Report, close: static () => { });
    }
}
