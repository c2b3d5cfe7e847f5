using System.IO.Compression;

namespace Platform;

/// <summary>A ZIP file of assets, usually downloaded. Supports the same assets as <see cref="Resources"/>.</summary>
public sealed class Bundle
{
    AssetSet? assets;

    Bundle(AssetSet assets) => this.assets = assets;

    /// <summary>The paths of all assets, sorted.</summary>
    public string[] Names => assets?.Paths ?? [];

    /// <summary>Returns null if the data isn't a bundle.</summary>
    public static Bundle? Open(byte[] file)
    {
        try
        {
            var zip = new ZipArchive(new MemoryStream(file));
            var entries = zip.Entries.Where(static e => !e.FullName.EndsWith('/')).ToDictionary(static e => e.FullName);
            return new Bundle(new AssetSet(entries.Keys, name => Unpack(entries[name])));
        }
        catch (Exception e) when (e is InvalidDataException or ArgumentException)
        {
            return null;
        }
    }

    public T Load<T>(string name) => assets == null ? default! : assets.Load<T>(name);

    /// <summary>Loads all assets of this type, sorted by name.</summary>
    public T[] LoadAll<T>() => Names.Select(Load<T>).Where(static asset => asset is not null).ToArray();

    /// <summary>
    /// Closes the bundle. With <paramref name="includeAssets"/>, also frees the assets that were loaded from it.
    /// </summary>
    public void Unload(bool includeAssets)
    {
        if (includeAssets)
            assets?.FreeAll();
        assets = null;
    }

    static byte[] Unpack(ZipArchiveEntry entry)
    {
        using var source = entry.Open();
        byte[] bytes = new byte[entry.Length];
        source.ReadExactly(bytes);
        return bytes;
    }
}
