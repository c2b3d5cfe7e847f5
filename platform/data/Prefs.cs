using System.Text.Json;

namespace Platform;

/// <summary>The player's preferences. <see cref="Save"/> writes changes to disk.</summary>
public static class Prefs
{
    const string FileName = "preferences.json";

    // HResult codes for disk read errors.
    const int UnixIOError = 5, WindowsChecksumError = unchecked((int)0x80070017), WindowsDeviceError = unchecked((int)0x8007045D);

    const int RetryMilliseconds = 500;

    static Dictionary<string, string>? values;

    static Dictionary<string, string> Values => values ??= Load();

    /// <summary>
    /// Whether there are no preferences: on the first start, or after the file was deleted or corrupted.
    /// </summary>
    public static bool IsEmpty => Values.Count == 0;

    public static bool Has(string key) => Values.ContainsKey(key);

    public static string GetString(string key, string fallback = "") => Values.GetValueOrDefault(key) ?? fallback;

    public static int GetInt(string key, int fallback = 0) =>
        int.TryParse(Values.GetValueOrDefault(key), out int value) ? value : fallback;

    public static void Set(string key, string value) => Values[key] = value;

    public static void Set(string key, int value) => Values[key] = value.ToString();

    public static void Delete(string key) => Values.Remove(key);

    /// <summary>
    /// Writes the preferences to disk. If that fails, returns false and keeps the changes only in memory.
    /// </summary>
    public static bool Save()
    {
        try
        {
            Files.Write(FileName, JsonSerializer.SerializeToUtf8Bytes(Values));
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Line($"Can't write the preferences: {e.Message}");
            return false;
        }
    }

    /// <summary>Discards unsaved changes. The next access reads the file again.</summary>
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
            // Retry once, because a disk that is waking up may fail briefly.
            bool canRetry = e is IOException && !isRetry;
            if (canRetry)
            {
                Thread.Sleep(RetryMilliseconds);
                return Load(isRetry: true);
            }

            Files.Rename(FileName, FileName + ".damaged");
            Log.Line($"{Path.Combine(Files.Folder, FileName)} is corrupted, so all preferences have been reset: {e.Message}");
            return [];
        }
    }
}
