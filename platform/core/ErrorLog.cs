using System.Text;
using System.Text.RegularExpressions;

namespace Platform;

/// <summary>
/// Writes errors to a text file in the player's data folder, because players usually don't see the console. They can
/// pass the file on to the developers.
/// </summary>
public static partial class ErrorLog
{
    internal const string FileName = "errors.txt";

    /// <summary>Maximum length of the file in characters. The oldest errors are removed first.</summary>
    internal const int MaxLength = 50_000;

    /// <summary>Prevents an error that occurs every frame from writing to the disk all the time.</summary>
    const int MaxErrors = 50;

    static readonly HashSet<string> WrittenErrors = [];

    /// <summary>Whether to write all logged errors. Off in tests.</summary>
    internal static bool IsActive { get; private set; }

    /// <summary>Starts to write all logged errors and unhandled exceptions.</summary>
    public static void Start()
    {
        IsActive = true;
        AppDomain.CurrentDomain.UnhandledException += static (_, crash) => Write($"{crash.ExceptionObject}");
    }

    /// <summary>Writes an error, unless this session has already written the same one or too many others.</summary>
    internal static void Add(string error)
    {
        lock (WrittenErrors)
        {
            if (WrittenErrors.Count == MaxErrors || !WrittenErrors.Add(error))
                return;
        }

        Write(error);
    }

    static void Write(string error)
    {
        try
        {
            string entry = $"{DateTimeOffset.Now:yyyy-MM-dd HH:mm:ss zzz}, version {Device.AppVersion}, {Device.Os}\n{LoginData().Replace(error, "***")}\n\n";
            lock (WrittenErrors)
            {
                string text = Encoding.UTF8.GetString(Files.Read(FileName) ?? []) + entry;
                Files.Write(FileName, Encoding.UTF8.GetBytes(text[^Math.Min(text.Length, MaxLength)..]));
            }
        }
        catch
        {
            // The game must continue even if the disk is full or read-only. The console still shows the error.
        }
    }

    /// <summary>Matches session IDs, the embedded server's password and the UUIDs that players log in with.</summary>
    [GeneratedRegex("[0-9a-f]{8}(-?[0-9a-f]{4}){3}-?[0-9a-f]{12}", RegexOptions.IgnoreCase)]
    private static partial Regex LoginData();
}
