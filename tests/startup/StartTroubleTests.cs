using System.Diagnostics;
using System.Reflection;
using Microsoft.Data.Sqlite;
using Velmira.Server;

namespace Velmira.Tests.Startup;

public class StartTroubleTests
{
    const int NoSpace = 28, ReadOnlyDisk = 30, Corrupt = 11, Full = 13;

    [Fact]
    public void Each_trouble_has_words_that_help()
    {
        string saves = Path.GetTempPath();
        foreach (var (trouble, words) in new (Exception, string)[]
        {
            (new IOException("", NoSpace), "ディスクがいっぱい"),
            (new SqliteException("", Full), "ディスクがいっぱい"),
            (new IOException("", ReadOnlyDisk), "書きこめません。\n" + saves),
            (new SqliteException("", Corrupt), "うつしてください。\n" + saves),
            (new NewerVersionException(), "新しいほうを開いてください。"),
            (new NoGraphicsException(new("")), "グラフィックドライバー"),
            (new TypeInitializationException("Velmira.Settings", new FileNotFoundException("settings.json")), "入れなおしてください。"),
            (new TargetInvocationException(new DllNotFoundException()), "入れなおしてください。"),
        })
            Assert.Contains(words, StartTrouble.Tell(trouble, saves));
        Assert.Null(StartTrouble.Tell(new InvalidOperationException(), saves));
    }

    [Fact]
    public void A_file_in_place_of_the_saves_is_named()
    {
        string file = Path.GetTempFileName();
        Assert.EndsWith("うつしてください。\n" + file, StartTrouble.Tell(new IOException(), Path.Combine(file, "server")));
        File.Delete(file);
    }

    [Theory]
    [LinuxData("settings.json", "settings.json")]
    [LinuxData(null, "content 0.9.0")]
    public void A_game_without_its_settings_or_beside_the_content_of_another_version_says_so(string? missing, string cause)
    {
        string folder = Directory.CreateTempSubdirectory("velmira-bare-").FullName;
        foreach (string entry in Directory.EnumerateFileSystemEntries(AppContext.BaseDirectory))
        {
            string name = Path.GetFileName(entry), copy = Path.Combine(folder, name);
            // The program looks for its settings where it lies itself.
            if (name.StartsWith("Velmira."))
                File.Copy(entry, copy);
            else if (name != missing)
                File.CreateSymbolicLink(copy, entry);
        }
        File.WriteAllText(Path.Combine(Directory.CreateDirectory(Path.Combine(folder, "content")).FullName, "Version.txt"), "0.9.0");
        var start = new ProcessStartInfo("dotnet", [Path.Combine(folder, "Velmira.dll")]) { RedirectStandardError = true };
        start.Environment.Remove("DISPLAY");
        start.Environment.Remove("WAYLAND_DISPLAY");
        using var game = Process.Start(start)!;
        string told = game.StandardError.ReadToEnd();
        game.WaitForExit();
        Directory.Delete(folder, recursive: true);
        Assert.Equal(1, game.ExitCode);
        Assert.Contains("ゲームを入れなおしてください。", told);
        Assert.Contains(cause, told);
    }
}
