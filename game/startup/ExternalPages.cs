namespace Velmira;

/// <summary>Pages outside of the game that the system's browser shows.</summary>
public static class ExternalPages
{
    public static void OpenOfficialSite() => Device.OpenUrl(vosk.Web.GetWebBaseUrl() + Settings.OfficialPage);

    /// <summary>
    /// A text for friends, with the player's name and code. They are put in one after the other's place, so that a name
    /// may hold anything.
    /// </summary>
    public static string GetInvitation(int message)
    {
        var player = UserPrefs.Instance.User.Profile;
        string[] parts = WebMasterData.Instance.GetMessage(message).Split("{0}");
        return string.Join(player.name, parts.Select(part => part.Replace("{1}", player.userCode ?? "")));
    }

    /// <summary>The inquiry form, with what the support needs to know.</summary>
    /// <param name="player">Null before anyone could log in.</param>
    public static void OpenInquiry(net.ProfileInfo? player)
    {
        string address = vosk.Web.GetWebBaseUrl() + Settings.InquiryPage
            + "?app_version=" + Uri.EscapeDataString(Device.AppVersion)
            + "&nickname=" + Uri.EscapeDataString(player?.name ?? "")
            + "&userid=" + Uri.EscapeDataString(player?.userCode ?? "")
            + "&device=" + Uri.EscapeDataString(Device.Model)
            + "&os_version=" + Uri.EscapeDataString(Device.Os);
        Log.Line(address);
        Device.OpenUrl(address);
    }
}
