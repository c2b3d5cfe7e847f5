namespace Velmira.Packer;

/// <summary>
/// Caches build outputs in the user's cache folder, so that a new checkout on the same machine doesn't render them
/// again.
/// </summary>
public sealed class OutputCache
{
    static readonly TimeSpan MaxUnusedTime = TimeSpan.FromDays(14);

    readonly string folder = Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create), "velmira-content");

    public OutputCache()
    {
        Directory.CreateDirectory(folder);
        foreach (string entry in Directory.EnumerateDirectories(folder))
        {
            TimeSpan unusedTime = DateTime.UtcNow - Directory.GetLastWriteTimeUtc(entry);
            if (unusedTime > MaxUnusedTime) Directory.Delete(entry, recursive: true);
        }
    }

    /// <summary>
    /// Copies the outputs for the key from the cache. Returns false if the cache doesn't contain them.
    /// </summary>
    public bool TryRestore(string key, string[] files)
    {
        string entry = Path.Combine(folder, key);
        if (!Directory.Exists(entry)) return false;
        for (int i = 0; i < files.Length; i++) File.Copy(Path.Combine(entry, i.ToString()), files[i], overwrite: true);
        Directory.SetLastWriteTimeUtc(entry, DateTime.UtcNow);
        return true;
    }

    /// <summary>Adds files to the cache. Other builds never see an incomplete entry.</summary>
    public void Add(string key, string[] files)
    {
        string entry = Path.Combine(folder, key);
        string temporary = entry + "." + Guid.NewGuid().ToString("N");
        Directory.CreateDirectory(temporary);
        for (int i = 0; i < files.Length; i++) File.Copy(files[i], Path.Combine(temporary, i.ToString()));

        try { Directory.Move(temporary, entry); }
        // Another build has added the same key.
        catch (IOException) { Directory.Delete(temporary, recursive: true); }
    }
}
