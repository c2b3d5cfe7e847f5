using System.IO.Compression;

namespace Platform;

/// <summary>Assets that arrive together: a zip file of what could also lie in the resources.</summary>
public sealed class Bundle
{
    AssetSet? assets;

    Bundle(AssetSet assets) => this.assets = assets;

    /// <summary>The paths of all assets in ordinal order.</summary>
    public string[] Names => assets?.Paths ?? [];

    /// <summary>Null when the bytes are no bundle.</summary>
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

    /// <summary>All assets of one kind, in the order of their names.</summary>
    public T[] LoadAll<T>() => Names.Select(Load<T>).Where(static asset => asset is not null).ToArray();

    /// <summary>Closes the bundle; what was loaded from it stays usable unless it is to go too.</summary>
    public void Unload(bool includeAssets)
    {
        if (includeAssets)
            assets?.End();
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
