namespace Velmira;

/// <summary>Opens pages in the system's browser.</summary>
public static class ExternalPages
{
    public static void OpenOfficialSite() => Device.OpenUrl(vosk.Web.GetWebBaseUrl() + Settings.OfficialPage);

    /// <summary>Returns an invitation with the player's name and ID.</summary>
    public static string GetInvitation(int message)
    {
        var player = UserPrefs.Instance.User.Profile;
        // Replace {1} before inserting the name, because the name could itself contain "{1}".
        string[] parts = WebMasterData.Instance.GetMessage(message).Split("{0}");
        return string.Join(player.name, parts.Select(part => part.Replace("{1}", player.userCode ?? "")));
    }

    /// <summary>Opens the inquiry form and fills in the player, the device and the game's version.</summary>
    /// <param name="player">Null if the player isn't logged in yet.</param>
    public static void OpenSupportForm(net.ProfileInfo? player)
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
