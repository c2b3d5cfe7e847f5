using System.Diagnostics;
using System.Reflection;
using Microsoft.Data.Sqlite;
using Velmira.Server;

namespace Velmira.Tests.Startup;

public class StartupErrorTests
{
    // Linux error numbers
    const int NoSpaceLeft = 28, ReadOnlyFileSystem = 30;

    // SQLite error codes
    const int DatabaseCorrupted = 11, DatabaseFull = 13;

    const string OldVersion = "0.9.0";

    [Fact]
    public void Every_error_has_a_helpful_message()
    {
        string saveFolder = Path.GetTempPath();
        foreach (var (exception, expected) in new (Exception, string)[]
        {
            (new IOException("", NoSpaceLeft), "ディスクがいっぱい"),
            (new SqliteException("", DatabaseFull), "ディスクがいっぱい"),
            (new IOException("", ReadOnlyFileSystem), "書きこめません。\n" + saveFolder),
            (new SqliteException("", DatabaseCorrupted), "うつしてください。\n" + saveFolder),
            (new NewerVersionException(), "新しいほうを開いてください。"),
            (new NoGraphicsException(new("")), "グラフィックドライバー"),
            (new TypeInitializationException("Velmira.Settings", new FileNotFoundException("settings.json")), "入れなおしてください。"),
            (new TargetInvocationException(new DllNotFoundException()), "入れなおしてください。"),
        })
            Assert.Contains(expected, StartupError.GetMessage(exception, saveFolder));

        // Other exceptions are bugs, so the game doesn't try to explain them.
        Assert.Null(StartupError.GetMessage(new InvalidOperationException(), saveFolder));
    }

    [Fact]
    public void Message_names_the_file_that_blocks_the_save_folder()
    {
        string file = Path.GetTempFileName();
        string impossibleFolder = Path.Combine(file, "server");
        Assert.EndsWith("うつしてください。\n" + file, StartupError.GetMessage(new IOException(), impossibleFolder));
        File.Delete(file);
    }

    /// <summary>The content is from another version in both cases, but the missing settings are reported first.</summary>
    [Theory]
    [LinuxData("settings.json", "settings.json")]
    [LinuxData(null, "content " + OldVersion)]
    public void Missing_settings_and_wrong_content_are_reported(string? missingFile, string cause)
    {
        string folder = CopyGame(missingFile);
        string contentFolder = Path.Combine(folder, "content");
        Directory.CreateDirectory(contentFolder);
        File.WriteAllText(Path.Combine(contentFolder, "Version.txt"), OldVersion);

        // Without a display, the game writes the message to standard error.
        var startInfo = new ProcessStartInfo("dotnet", [Path.Combine(folder, "Velmira.dll")]) { RedirectStandardError = true };
        startInfo.Environment.Remove("DISPLAY");
        startInfo.Environment.Remove("WAYLAND_DISPLAY");
        using var game = Process.Start(startInfo)!;
        string errorOutput = game.StandardError.ReadToEnd();
        game.WaitForExit();
        Directory.Delete(folder, recursive: true);

        Assert.Equal(1, game.ExitCode);
        Assert.Contains("ゲームを入れなおしてください。", errorOutput);
        Assert.Contains(cause, errorOutput);
    }

    /// <summary>Copies the game without its content. Returns the new folder.</summary>
    static string CopyGame(string? missingFile)
    {
        string folder = Directory.CreateTempSubdirectory("velmira-bare-").FullName;
        foreach (string entry in Directory.EnumerateFileSystemEntries(AppContext.BaseDirectory))
        {
            string name = Path.GetFileName(entry);
            string copy = Path.Combine(folder, name);
            // Copy the game's own files. With links, the game would look for its settings next to the link targets.
            if (name.StartsWith("Velmira."))
                File.Copy(entry, copy);
            else if (name != missingFile)
                File.CreateSymbolicLink(copy, entry);
        }

        return folder;
    }
}
