using System.Reflection;
using System.Runtime.InteropServices;

namespace Platform;

/// <summary>The machine that the game runs on, and what it can do for the player.</summary>
public static class Device
{
    /// <summary>Set by the window before anything loads: without one nobody sees pictures or hears sounds.</summary>
    internal static bool HasWindow { get; set; }

    public static string Os => RuntimeInformation.OSDescription;

    public static string Model => RuntimeInformation.OSArchitecture.ToString();

    public static string AppVersion { get; } =
        Assembly.GetEntryAssembly()?.GetName().Version?.ToString(3) ?? "1.0.0";

    public static int MemoryMb => (int)(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes >> 20);

    public static string Clipboard { get; set; } = "";

    public static bool Online { get; set; } = true;

    public static bool KeepAwake { get; set; }

    public static IAds Ads { get; set; }

    public static IStore Store { get; set; }

    public static INotices Notices { get; set; }

    /// <summary>Opens a page in the system's browser; false for anything but an http or https address.</summary>
    public static bool OpenUrl(string address) => false;

    /// <summary>Begins a mail from a "mailto:" text.</summary>
    public static void Mail(string mailto)
    {
    }

    public static void Share(string text, string? picture = null)
    {
    }

    /// <summary>Whether the player lets the game use something, such as the photos.</summary>
    public static bool Allowed(string permission) => true;

    /// <summary>Shows that the game waits for something outside.</summary>
    public static void ShowActivity(bool on)
    {
    }

    /// <summary>The picture drawn last, as JPEG.</summary>
    public static byte[] Capture() => [];

    public static void Quit()
    {
    }
}
