using System.Text.Json;

namespace Velmira;

/// <summary>
/// Settings from the file "settings.json" in the program's folder. The game, the server and the content build all use
/// them. Keys must keep their names, because players may have changed the file.
/// </summary>
public static class Settings
{
    static readonly Dictionary<string, string> Values = Read();

    /// <summary>
    /// URL of the server that provides the configuration document. It is also the game server unless that document
    /// contains another URL.
    /// </summary>
    public static string Host { get; set; } = Values["Host"];

    /// <summary>Placeholder for the hash of a request while the hash is being calculated.</summary>
    public static readonly string HashPlaceholder = Values["DigestWord"];

    // Key and initialization vector for encrypting the cached master data and bundles.
    public static readonly string DataKey = Values["DataKey"], DataVector = Values["DataVector"];

    // Key and initialization vector for encrypting the time of the last save.
    public static readonly string SaveTimeKey = Values["SaveTimeKey"], SaveTimeVector = Values["SaveTimeVector"];

    // Pages relative to the base URL: contact form, official site, and privacy policy of the companion service.
    public static readonly string InquiryPage = Values["InquiryPage"], OfficialPage = Values["OfficialPage"], CompanionPolicyPage = Values["CompanionPolicyPage"];

    /// <summary>
    /// URL for sharing text through a messaging service. The game appends the text. If the URL can't be opened, the
    /// game copies the text to the clipboard instead.
    /// </summary>
    public static readonly string MessagePage = Values["MessagePage"];

    /// <summary>Address and port of the server that lists online rooms.</summary>
    public static readonly string RoomList = Values["RoomList"];

    /// <summary>Whether the game's own server lists online rooms.</summary>
    public static readonly bool RoomListServer = bool.Parse(Values["RoomListServer"]);

    /// <summary>
    /// The local address on which rooms and the room list accept connections. With 127.0.0.1, only this machine can
    /// connect; with 0.0.0.0, any machine can.
    /// </summary>
    public static readonly string RoomAddress = Values["RoomAddress"];

    /// <summary>Whether to show buttons for developers.</summary>
    public static bool Developer { get; set; } = bool.Parse(Values["Developer"]);

    static Dictionary<string, string> Read()
    {
        // In macOS applications, the program's folder can contain only signed files, so the settings are in Resources.
        string folder = AppContext.BaseDirectory.EndsWith("/Contents/MacOS/") ? "../Resources" : "";
        return JsonSerializer.Deserialize<Dictionary<string, string>>(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, folder, "settings.json"))) ?? [];
    }
}
