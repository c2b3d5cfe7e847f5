using System.Diagnostics;
using System.Reflection;
using System.Text.Json.Nodes;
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

    const string SaveFolder = "save";

    // Parts of the messages
    const string DiskIsFull = "ディスクがいっぱい";
    const string CannotWriteTo = "書きこめません。\n";
    const string MoveAway = "うつしてください。\n";
    const string OpenNewerVersion = "新しいほうを開いてください。";
    const string UpdateGraphicsDriver = "グラフィックドライバー";
    const string ReinstallGame = "ゲームを入れなおしてください。";

    [Fact]
    public void Every_error_has_a_helpful_message()
    {
        string saveFolder = Path.GetTempPath();
        foreach (var (exception, expected) in new (Exception, string)[]
        {
            (new IOException("", NoSpaceLeft), DiskIsFull),
            (new SqliteException("", DatabaseFull), DiskIsFull),
            (new IOException("", ReadOnlyFileSystem), CannotWriteTo + saveFolder),
            (new SqliteException("", DatabaseCorrupted), MoveAway + saveFolder),
            (new NewerVersionException(), OpenNewerVersion),
            (new NoGraphicsException(new("")), UpdateGraphicsDriver),
            (new TypeInitializationException("Velmira.Settings", new FileNotFoundException("settings.json")), ReinstallGame),
            (new TargetInvocationException(new DllNotFoundException()), ReinstallGame),
        })
            Assert.Contains(expected, StartupError.GetMessage(exception, saveFolder));
    }

    /// <summary>The game doesn't try to explain bugs to the player.</summary>
    [Fact]
    public void Bug_has_no_message() => Assert.Null(StartupError.GetMessage(new InvalidOperationException(), Path.GetTempPath()));

    [Fact]
    public void Message_names_the_file_that_blocks_the_save_folder()
    {
        string file = Path.GetTempFileName();
        string impossibleFolder = Path.Combine(file, "server");

        string? message = StartupError.GetMessage(new IOException(), impossibleFolder);
        File.Delete(file);

        Assert.EndsWith(MoveAway + file, message);
    }

    /// <summary>After this error, the game starts its server on a free port.</summary>
    [Fact]
    public void Port_used_by_another_program_is_a_port_error()
    {
        using var otherProgram = new TestServer();
        string folder = Directory.CreateTempSubdirectory("velmira-port-").FullName;
        var settings = new ServerSettings { DataFolder = folder, ContentFolder = BuiltContent.Folder, Port = new Uri(otherProgram.Address).Port };

        var exception = Assert.ThrowsAny<Exception>(() => GameServer.Start(settings));
        Directory.Delete(folder, recursive: true);

        Assert.True(StartupError.IsPortError(exception));
    }

    [LinuxFact]
    public void Content_from_another_version_is_reported()
    {
        string errorOutput = StartWithOldContent(missingFile: null);

        Assert.Contains(ReinstallGame, errorOutput);
        Assert.Contains("content " + OldVersion, errorOutput);
    }

    /// <summary>The content is from another version, too, but the missing settings are reported first.</summary>
    [LinuxFact]
    public void Missing_settings_are_reported()
    {
        string errorOutput = StartWithOldContent(missingFile: "settings.json");

        Assert.Contains(ReinstallGame, errorOutput);
        Assert.Contains("settings.json", errorOutput);
    }

    /// <summary>Players usually don't see the console.</summary>
    [LinuxFact]
    public void Crash_is_recorded_in_the_save_folder()
    {
        string folder = CopyGame(missingFile: "settings.json");
        // The game doesn't handle a missing URL.
        JsonNode settings = JsonNode.Parse(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "settings.json")))!;
        settings["Host"] = null;
        File.WriteAllText(Path.Combine(folder, "settings.json"), settings.ToJsonString());

        Start(folder);
        string errors = File.ReadAllText(Path.Combine(folder, SaveFolder, ErrorLog.FileName));
        Directory.Delete(folder, recursive: true);

        Assert.Contains($"version {Device.AppVersion}, {Device.Os}", errors);
        Assert.Contains(nameof(ArgumentNullException), errors);
    }

    /// <summary>
    /// Starts a copy of the game with content from another version. Checks that it fails, and returns the error output.
    /// </summary>
    static string StartWithOldContent(string? missingFile)
    {
        string folder = CopyGame(missingFile);
        string contentFolder = Path.Combine(folder, "content");
        Directory.CreateDirectory(contentFolder);
        File.WriteAllText(Path.Combine(contentFolder, "Version.txt"), OldVersion);

        var (exitCode, errorOutput) = Start(folder);
        Directory.Delete(folder, recursive: true);

        Assert.Equal(1, exitCode);
        return errorOutput;
    }

    /// <summary>Runs a copy of the game until it fails.</summary>
    static (int ExitCode, string ErrorOutput) Start(string folder)
    {
        // Without a display, the game writes the message to standard error.
        var startInfo = new ProcessStartInfo("dotnet", [Path.Combine(folder, "Velmira.dll")]) { RedirectStandardError = true };
        startInfo.Environment.Remove("DISPLAY");
        startInfo.Environment.Remove("WAYLAND_DISPLAY");
        startInfo.Environment["VELMIRA_DATA"] = Path.Combine(folder, SaveFolder);

        using var game = Process.Start(startInfo)!;
        string errorOutput = game.StandardError.ReadToEnd();
        game.WaitForExit();
        return (game.ExitCode, errorOutput);
    }

    /// <summary>
    /// Copies the program's folder, except for the given file, and returns the new folder. The game's content is stored
    /// elsewhere, so the copy has none.
    /// </summary>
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
