using System.Text.Json;

namespace Platform;

/// <summary>Small named values of the player. They count at once and reach the disk with <see cref="Save"/>.</summary>
public static class Prefs
{
    const string FileName = "preferences.json";

    const int UnixIOError = 5, WindowsChecksumError = unchecked((int)0x80070017), WindowsDeviceError = unchecked((int)0x8007045D);

    /// <summary>Milliseconds.</summary>
    const int RetryDelay = 500;

    static Dictionary<string, string>? values;

    static Dictionary<string, string> Values => values ??= Load();

    /// <summary>Nothing was ever kept here, or it was damaged or removed.</summary>
    public static bool IsEmpty => Values.Count == 0;

    public static bool Has(string key) => Values.ContainsKey(key);

    public static string GetString(string key, string fallback = "") => Values.GetValueOrDefault(key) ?? fallback;

    public static int GetInt(string key, int fallback = 0) =>
        int.TryParse(Values.GetValueOrDefault(key), out int value) ? value : fallback;

    public static void Set(string key, string value) => Values[key] = value;

    public static void Set(string key, int value) => Values[key] = value.ToString();

    public static void Delete(string key) => Values.Remove(key);

    /// <returns>False when the disk does not take them; they count until the program ends.</returns>
    public static bool Save()
    {
        try
        {
            Files.Write(FileName, JsonSerializer.SerializeToUtf8Bytes(Values));
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Line($"The preferences are not written: {e.Message}");
            return false;
        }
    }

    /// <summary>Reads the file anew at the next use; what was not saved is lost.</summary>
    internal static void Unload() => values = null;

    static Dictionary<string, string> Load(bool isRetry = false)
    {
        try
        {
            byte[]? file = Files.Read(FileName);
            return file == null ? [] : JsonSerializer.Deserialize<Dictionary<string, string>>(file) ?? [];
        }
        catch (Exception e) when (e is JsonException or IOException { HResult: UnixIOError or WindowsChecksumError or WindowsDeviceError })
        {
            // A drive that wakes up, or has a loose cable, fails for a moment only.
            if (e is IOException && !isRetry)
            {
                Thread.Sleep(RetryDelay);
                return Load(isRetry: true);
            }
            Files.Rename(FileName, FileName + ".damaged");
            Log.Line($"{Path.Combine(Files.Folder, FileName)} is damaged, so all preferences start anew: {e.Message}");
            return [];
        }
    }
}
