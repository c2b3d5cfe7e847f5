using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Platform;

/// <summary>The machine that the game runs on, and what it can do for the player.</summary>
public static class Device
{
    static string clipboard = "";
    static SceneObject? activityIndicator;

    public static string Os => RuntimeInformation.OSDescription;

    public static string Model => $"{RuntimeInformation.OSArchitecture} desktop";

    public static string AppVersion { get; } = typeof(Device).Assembly.GetName().Version!.ToString(3);

    public static int MemoryMb => (int)(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes >> 20);

    public static string Clipboard
    {
        get => HasWindow ? Sdl.Clipboard : clipboard;
        set
        {
            clipboard = value ?? "";
            if (HasWindow)
                Sdl.Clipboard = clipboard;
        }
    }

    /// <summary>The game's server runs inside it, so a machine without a network is online too.</summary>
    public static bool IsOnline { get; set; } = true;

    public static bool KeepAwake { get; set; }

    /// <summary>Others play with this game over the network, so it goes on in a minimised window too.</summary>
    public static bool HasRemotePlayers { get; set; }

    public static IAds Ads { get; set; } = new DesktopAds();

    public static IStore Store { get; set; } = new DesktopStore();

    public static INotifications Notifications { get; set; } = new NoNotifications();

    /// <summary>Set by the window before anything loads: without one nobody sees pictures or hears sounds.</summary>
    internal static bool HasWindow { get; set; }

    /// <summary>Opens a page in the system's browser; false for anything but an http or https address.</summary>
    public static bool OpenUrl(string url) =>
        Uri.TryCreate(url, UriKind.Absolute, out var uri) && uri.Scheme is "http" or "https" && Open(uri);

    /// <summary>Begins a mail from a "mailto:" text.</summary>
    public static void Mail(string mailto)
    {
        if (Uri.TryCreate(mailto, UriKind.Absolute, out var uri) && uri.Scheme == "mailto")
            Open(uri);
    }

    /// <summary>Copies the text, so that the player can paste it where it is to be shared.</summary>
    public static void Share(string text)
    {
        Clipboard = text;
        ShowToast("コピーしました。はりつけてシェアしてね！");
    }

    /// <summary>The same with a picture, which goes to the player's own pictures.</summary>
    public static void Share(string text, string file, byte[] picture)
    {
        Clipboard = text;
        try
        {
            string folder = GetPictureFolder();
            File.WriteAllBytes(Path.Combine(folder, file), picture);
            ShowToast($"「{GetDisplayName(folder)}」に写真をほぞんしました！");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Line($"The picture was not saved: {e.Message}");
            ShowToast("写真をほぞんできませんでした。");
        }
    }

    /// <summary>Tells the player something in a line that goes by itself.</summary>
    public static void ShowToast(string text)
    {
        var toast = DevicePanels.Open("Device/Note");
        if (toast != null)
        {
            toast.FindChild("pill/text").Get<Label>().Text = text;
            toast.FindChild("pill").Get<TweenAlpha>().Finished.Add(toast.End);
        }
    }

    /// <summary>Whether the player lets the game use something, such as the photos.</summary>
    public static bool HasPermission(string permission) => true;

    /// <summary>Shows that the game waits for something outside.</summary>
    public static void ShowActivityIndicator(bool on)
    {
        if (on && activityIndicator == null)
        {
            activityIndicator = DevicePanels.Open("Device/Activity");
        }
        else if (!on && activityIndicator != null)
        {
            activityIndicator.End();
            activityIndicator = null;
        }
    }

    /// <summary>The picture as it is drawn now, as a JPEG or PNG file; empty without a window.</summary>
    public static byte[] Capture(bool png = false) => WindowHost.Capture(png);

    /// <summary>Ends the program after this frame.</summary>
    public static void Quit() => WindowHost.Quit();

    internal static void Reset()
    {
        (IsOnline, KeepAwake, HasRemotePlayers, activityIndicator, clipboard) = (true, false, false, null, "");
        (Ads, Store, Notifications) = (new DesktopAds(), new DesktopStore(), new NoNotifications());
    }

    /// <summary>Where players look for pictures; tests, and machines that know no such folder, use that of the game.</summary>
    static string GetPictureFolder()
    {
        string folder = HasWindow ? Environment.GetFolderPath(Environment.SpecialFolder.MyPictures, Environment.SpecialFolderOption.Create) : "";
        return folder == "" ? Files.Folder : folder;
    }

    /// <summary>Windows and macOS show this folder under a name in the player's language, which the folder itself does not have.</summary>
    static string GetDisplayName(string folder)
    {
        string name = Path.GetFileName(folder);
        return name == "Pictures" && !OperatingSystem.IsLinux() ? "ピクチャ (Pictures)" : name;
    }

    static bool Open(Uri url)
    {
        Log.Line($"Opens {url.AbsoluteUri}");
        if (!HasWindow)
            return true;
        try
        {
            using var process = Process.Start(new ProcessStartInfo(url.AbsoluteUri) { UseShellExecute = true });
            return true;
        }
        catch (Exception e) when (e is System.ComponentModel.Win32Exception or InvalidOperationException)
        {
            Log.Line($"Nothing here opens {url.Scheme} addresses: {e.Message}");
            ShowToast("ひらくアプリが見つかりません。");
            return false;
        }
    }
}
