using System.Text.Json;

namespace Velmira;

/// <summary>What a deployment decides: the file settings.json beside the program. Game, server and content build read the same values.</summary>
public static class Settings
{
    static readonly Dictionary<string, string> file = Read();

    /// <summary>Serves the configuration document, and the game itself until that document names another address.</summary>
    public static string Host { get; set; } = file["Host"];

    /// <summary>Stands in the place of the digest while the digest of a request is computed.</summary>
    public static readonly string DigestWord = file["DigestWord"];

    /// <summary>Key and vector of the master-data cache and of enciphered bundles.</summary>
    public static readonly string DataKey = file["DataKey"], DataVector = file["DataVector"];

    /// <summary>Key and vector of the time of the last save.</summary>
    public static readonly string SaveTimeKey = file["SaveTimeKey"], SaveTimeVector = file["SaveTimeVector"];

    /// <summary>Pages below the web base address: the inquiry form, the official site, the companion service's policy.</summary>
    public static readonly string InquiryPage = file["InquiryPage"], OfficialPage = file["OfficialPage"], CompanionPolicyPage = file["CompanionPolicyPage"];

    /// <summary>A messaging service's web address for new messages, up to their text; without one the game copies the text.</summary>
    public static readonly string MessagePage = file["MessagePage"];

    /// <summary>Address and port of the server that lists rooms for several players.</summary>
    public static readonly string RoomList = file["RoomList"];

    /// <summary>The game's own server is the one that lists rooms.</summary>
    public static readonly bool RoomListServer = bool.Parse(file["RoomListServer"]);

    /// <summary>Rooms and their list are open to this address of the machine: 127.0.0.1 for itself alone, 0.0.0.0 for all.</summary>
    public static readonly string RoomAddress = file["RoomAddress"];

    /// <summary>Shows the developers' buttons.</summary>
    public static bool Developer { get; set; } = bool.Parse(file["Developer"]);

    static Dictionary<string, string> Read()
    {
        // Beside the program of a Mac application only signed programs may lie.
        string folder = AppContext.BaseDirectory.EndsWith("/Contents/MacOS/") ? "../Resources" : "";
        return JsonSerializer.Deserialize<Dictionary<string, string>>(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, folder, "settings.json"))) ?? [];
    }
}
