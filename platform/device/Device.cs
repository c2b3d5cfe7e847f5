using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Platform;

/// <summary>Provides information about the machine and access to services of the operating system.</summary>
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

    /// <summary>
    /// Whether the server can be reached. The server runs inside the game, so this is false only in tests.
    /// </summary>
    public static bool IsOnline { get; set; } = true;

    public static bool KeepAwake { get; set; }

    /// <summary>
    /// Whether other players are connected over the network. If so, the game keeps running while it is minimized.
    /// </summary>
    public static bool HasRemotePlayers { get; set; }

    public static IAds Ads { get; set; } = new DesktopAds();

    public static IStore Store { get; set; } = new DesktopStore();

    public static INotifications Notifications { get; set; } = new NoNotifications();

    /// <summary>
    /// Whether the game runs in a window. Without a window, images aren't decoded and sounds aren't played. Set this
    /// before loading anything.
    /// </summary>
    internal static bool HasWindow { get; set; }

    /// <summary>
    /// Opens a URL in the system's browser. Returns false if it isn't an http or https URL or can't be opened.
    /// </summary>
    public static bool OpenUrl(string url) =>
        Uri.TryCreate(url, UriKind.Absolute, out var uri) && (uri.Scheme is "http" or "https") && Open(uri);

    /// <summary>Opens a "mailto:" URL in the default mail program.</summary>
    public static void Mail(string mailto)
    {
        if (Uri.TryCreate(mailto, UriKind.Absolute, out var uri) && uri.Scheme == "mailto")
            Open(uri);
    }

    /// <summary>Copies the text to the clipboard, so that the player can paste it into a message.</summary>
    public static void Share(string text)
    {
        Clipboard = text;
        ShowToast("コピーしました。はりつけてシェアしてね！");
    }

    /// <summary>Copies the text to the clipboard and saves the image to the player's pictures folder.</summary>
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
            Log.Line($"Can't save the image: {e.Message}");
            ShowToast("写真をほぞんできませんでした。");
        }
    }

    public static void ShowToast(string text)
    {
        var toast = DevicePanels.Open("Device/Toast");
        if (toast != null)
        {
            toast.FindChild("pill/text").Get<Label>().Text = text;
            toast.FindChild("pill").Get<TweenAlpha>().Finished.Add(toast.End);
        }
    }

    /// <summary>
    /// Returns whether the game may use a feature such as the photo library. Always true on desktops.
    /// </summary>
    public static bool HasPermission(string permission) => true;

    /// <summary>Shows or hides the activity indicator for requests in progress.</summary>
    public static void ShowActivityIndicator(bool isVisible)
    {
        if (isVisible && activityIndicator == null)
        {
            activityIndicator = DevicePanels.Open("Device/Activity");
        }
        else if (!isVisible && activityIndicator != null)
        {
            activityIndicator.End();
            activityIndicator = null;
        }
    }

    /// <summary>Returns the current frame as a JPEG or PNG file, or an empty array if there is no window.</summary>
    public static byte[] Capture(bool png = false) => WindowHost.Capture(png);

    /// <summary>Quits the program after this frame.</summary>
    public static void Quit() => WindowHost.Quit();

    internal static void Reset()
    {
        IsOnline = true;
        KeepAwake = false;
        HasRemotePlayers = false;
        activityIndicator = null;
        clipboard = "";
        Ads = new DesktopAds();
        Store = new DesktopStore();
        Notifications = new NoNotifications();
    }

    /// <summary>Returns the player's pictures folder. In tests, or if there is none, returns the data folder.</summary>
    static string GetPictureFolder()
    {
        if (!HasWindow)
            return Files.Folder;
        string folder = Environment.GetFolderPath(Environment.SpecialFolder.MyPictures, Environment.SpecialFolderOption.Create);
        return folder == "" ? Files.Folder : folder;
    }

    /// <summary>Returns the folder's name as players see it. Windows and macOS localize it.</summary>
    static string GetDisplayName(string folder)
    {
        string name = Path.GetFileName(folder);
        return name == "Pictures" && !OperatingSystem.IsLinux() ? "ピクチャ (Pictures)" : name;
    }

    static bool Open(Uri url)
    {
        Log.Line($"Opening {url.AbsoluteUri}");

        bool isTest = !HasWindow;
        if (isTest)
            return true;

        try
        {
            using var process = Process.Start(new ProcessStartInfo(url.AbsoluteUri) { UseShellExecute = true });
            return true;
        }
        catch (Exception e) when (e is System.ComponentModel.Win32Exception or InvalidOperationException)
        {
            Log.Line($"No program can open {url.Scheme} URLs: {e.Message}");
            ShowToast("ひらくアプリが見つかりません。");
            return false;
        }
    }
}
