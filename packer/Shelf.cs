namespace Velmira.Packer;

/// <summary>Finished files in the user's cache folder, so that a new checkout on the same machine need not render them again.</summary>
public sealed class Shelf
{
    static readonly TimeSpan maxUnusedTime = TimeSpan.FromDays(14);

    readonly string folder = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create), "velmira-content");

    public Shelf()
    {
        Directory.CreateDirectory(folder);
        foreach (string old in Directory.EnumerateDirectories(folder).Where(d => DateTime.UtcNow - Directory.GetLastWriteTimeUtc(d) > maxUnusedTime)) Directory.Delete(old, recursive: true);
    }

    public bool TryRestore(string key, string[] files)
    {
        string entry = Path.Combine(folder, key);
        if (!Directory.Exists(entry)) return false;
        for (int i = 0; i < files.Length; i++) File.Copy(Path.Combine(entry, i.ToString()), files[i], overwrite: true);
        Directory.SetLastWriteTimeUtc(entry, DateTime.UtcNow);
        return true;
    }

    /// <summary>The files appear under their key all at once, whoever else keeps the same.</summary>
    public void Keep(string key, string[] files)
    {
        string entry = Path.Combine(folder, key), temporary = entry + "." + Guid.NewGuid().ToString("N");
        Directory.CreateDirectory(temporary);
        for (int i = 0; i < files.Length; i++) File.Copy(files[i], Path.Combine(temporary, i.ToString()));
        try { Directory.Move(temporary, entry); }
        catch (IOException) { Directory.Delete(temporary, recursive: true); }
    }
}
