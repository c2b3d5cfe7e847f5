namespace Velmira;

/// <summary>Pages outside of the game that the system's browser shows.</summary>
public static class Support
{
    public static void OpenOfficialSite() => Device.OpenUrl(vosk.Web.GetWebBaseUrl() + Settings.OfficialPage);

    /// <summary>The inquiry form, with what the support needs to know.</summary>
    public static void OpenInquiry(string name, string userCode)
    {
        string address = vosk.Web.GetWebBaseUrl() + Settings.InquiryPage
            + "?app_version=" + Uri.EscapeDataString(Device.AppVersion)
            + "&nickname=" + Uri.EscapeDataString(name)
            + "&userid=" + Uri.EscapeDataString(userCode)
            + "&device=" + Uri.EscapeDataString(Device.Model)
            + "&os_version=" + Uri.EscapeDataString(Device.Os);
        Log.Line(address);
        Device.OpenUrl(address);
    }
}
