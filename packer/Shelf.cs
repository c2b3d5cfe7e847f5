namespace Velmira.Packer;

/// <summary>Finished files in the user's cache folder, so that a new checkout on the same machine need not render them again.</summary>
public sealed class Shelf
{
    static readonly TimeSpan keepUnused = TimeSpan.FromDays(14);

    readonly string folder = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create), "velmira-content");

    public Shelf()
    {
        Directory.CreateDirectory(folder);
        foreach (string old in Directory.EnumerateDirectories(folder).Where(d => DateTime.UtcNow - Directory.GetLastWriteTimeUtc(d) > keepUnused)) Directory.Delete(old, recursive: true);
    }

    public bool Fetch(string key, string[] files)
    {
        string place = Path.Combine(folder, key);
        if (!Directory.Exists(place)) return false;
        for (int i = 0; i < files.Length; i++) File.Copy(Path.Combine(place, i.ToString()), files[i], overwrite: true);
        Directory.SetLastWriteTimeUtc(place, DateTime.UtcNow);
        return true;
    }

    /// <summary>The files appear under their key all at once, whoever else keeps the same.</summary>
    public void Keep(string key, string[] files)
    {
        string place = Path.Combine(folder, key), draft = place + "." + Guid.NewGuid().ToString("N");
        Directory.CreateDirectory(draft);
        for (int i = 0; i < files.Length; i++) File.Copy(files[i], Path.Combine(draft, i.ToString()));
        try { Directory.Move(draft, place); }
        catch (IOException) { Directory.Delete(draft, recursive: true); }
    }
}
