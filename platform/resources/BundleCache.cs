using System.IO.Hashing;
using System.Security.Cryptography;
using System.Text;

namespace Platform;

/// <summary>Caches downloaded bundles on disk, by URL and version.</summary>
public static class BundleCache
{
    const string Folder = "bundles";

    static readonly Lock StoreLock = new();

    /// <summary>Always true, because the cache needs no preparation.</summary>
    public static bool IsReady => true;

    /// <summary>Maximum size of the cache in bytes. The least recently used bundles are deleted first.</summary>
    public static long Limit { get; set; } = 500L << 20;

    /// <summary>Loads a bundle from the cache, or downloads it if this version isn't cached yet.</summary>
    /// <param name="crc">CRC-32 of the file, or 0 to skip the check.</param>
    public static Transfer Get(string url, int version, uint crc = 0)
    {
        string hash = Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(RemoveLocalPort(url))), 0, 16);
        string name = $"{Folder}/{hash}.{version}";
        return new Transfer((transfer, cancellation) => Fetch(transfer, url, name, crc, cancellation));
    }

    /// <summary>Deletes all bundles. Returns false if that fails.</summary>
    public static bool Clear()
    {
        try
        {
            string folder = Files.GetPath(Folder)!;
            if (Directory.Exists(folder))
                Directory.Delete(folder, recursive: true);

            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Line($"Can't clear the bundle cache: {e.Message}");
            return false;
        }
    }

    /// <summary>
    /// Removes the port from local URLs. The game's own server sometimes uses another port, and its bundles should
    /// still be found in the cache.
    /// </summary>
    static string RemoveLocalPort(string url)
    {
        bool isLocal = Uri.TryCreate(url, UriKind.Absolute, out var address) && address.IsLoopback;
        return isLocal ? new UriBuilder(address!) { Port = -1 }.Uri.AbsoluteUri : url;
    }

    static async Task<(byte[] Bytes, string? Error)> Fetch(
        Transfer transfer, string url, string name, uint crc, CancellationToken cancellation)
    {
        byte[]? cached = Read(name);
        if (cached != null && IsIntact(cached, crc))
        {
            File.SetLastWriteTimeUtc(Files.GetPath(name)!, DateTime.UtcNow);
            return (cached, null);
        }

        var (bytes, error) = await Http.Fetch(transfer, url, body: null, contentType: null, cancellation);
        if (error != null)
            return (bytes, error);

        if (!IsIntact(bytes, crc))
            return ([], $"Corrupted bundle: {url}");

        Store(name, bytes);
        return (bytes, null);
    }

    /// <summary>
    /// Returns null if the file can't be read, for example because of a bad sector. The bundle is then downloaded
    /// again.
    /// </summary>
    static byte[]? Read(string name)
    {
        try
        {
            return Files.Read(name);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Line($"Can't read a bundle: {e.Message}");
            return null;
        }
    }

    static bool IsIntact(byte[] bytes, uint crc) =>
        (crc == 0 || Crc32.HashToUInt32(bytes) == crc) && Bundle.Open(bytes) != null;

    /// <summary>Writes a bundle to disk. If that fails, the bundle is downloaded again next time.</summary>
    static void Store(string name, byte[] bytes)
    {
        // Without the lock, one thread could delete the file that another one is writing.
        using var scope = StoreLock.EnterScope();
        try
        {
            Files.Write(name, bytes);

            string path = Files.GetPath(name)!;
            var folder = new DirectoryInfo(Path.GetDirectoryName(path)!);
            DeleteOtherVersions(folder, path);
            DeleteLeastRecentlyUsed(folder, path);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Line($"Can't store a bundle: {e.Message}");
        }
    }

    static void DeleteOtherVersions(DirectoryInfo folder, string currentPath)
    {
        foreach (var file in folder.GetFiles(Path.GetFileNameWithoutExtension(currentPath) + ".*"))
        {
            if (file.FullName != currentPath)
                file.Delete();
        }
    }

    /// <summary>
    /// Deletes the least recently used bundles until the cache is within its limit, but never the current one.
    /// </summary>
    static void DeleteLeastRecentlyUsed(DirectoryInfo folder, string currentPath)
    {
        long remainingBytes = Limit;
        foreach (var file in folder.GetFiles().OrderByDescending(static f => f.LastWriteTimeUtc))
        {
            remainingBytes -= file.Length;
            if (remainingBytes < 0 && file.FullName != currentPath)
                file.Delete();
        }
    }
}
