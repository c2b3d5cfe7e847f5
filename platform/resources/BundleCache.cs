using System.IO.Hashing;
using System.Security.Cryptography;
using System.Text;

namespace Platform;

/// <summary>Downloaded bundles, kept on the disk by address and version.</summary>
public static class BundleCache
{
    const string Folder = "bundles";

    static readonly Lock StoreLock = new();

    public static bool IsReady => true;

    /// <summary>Bytes on the disk; beyond it the bundles that were not used for the longest time go.</summary>
    public static long Limit { get; set; } = 500L << 20;

    /// <summary>
    /// A bundle from the disk, or from the network when this version is not there yet. With a checksum
    /// (CRC-32 of the whole file) both are checked; 0 checks nothing.
    /// </summary>
    public static Transfer Get(string url, int version, uint crc = 0)
    {
        string hash = Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(RemoveLocalPort(url))), 0, 16);
        string name = $"{Folder}/{hash}.{version}";
        return new Transfer((transfer, cancellation) => Fetch(transfer, url, name, crc, cancellation));
    }

    /// <summary>Deletes all bundles; false when that failed.</summary>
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
            Log.Line($"The bundle cache cannot be cleared: {e.Message}");
            return false;
        }
    }

    /// <summary>The game's own server takes another port while its usual one is in use.</summary>
    static string RemoveLocalPort(string url) => Uri.TryCreate(url, UriKind.Absolute, out var address) && address.IsLoopback
        ? new UriBuilder(address) { Port = -1 }.Uri.AbsoluteUri : url;

    static async Task<(byte[] Bytes, string? Error)> Fetch(
        Transfer transfer, string url, string name, uint crc, CancellationToken cancellation)
    {
        byte[]? cached = Read(name);
        if (cached != null && IsIntact(cached, crc))
        {
            File.SetLastWriteTimeUtc(Files.GetPath(name)!, DateTime.UtcNow);
            return (cached, null);
        }
        var (bytes, error) = await Http.Fetch(transfer, url, null, null, cancellation);
        if (error != null)
            return (bytes, error);
        if (!IsIntact(bytes, crc))
            return ([], $"Damaged bundle: {url}");
        Store(name, bytes);
        return (bytes, null);
    }

    /// <summary>What lies on a bad sector is fetched again.</summary>
    static byte[]? Read(string name)
    {
        try
        {
            return Files.Read(name);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Line($"A bundle cannot be read: {e.Message}");
            return null;
        }
    }

    static bool IsIntact(byte[] bytes, uint crc) =>
        (crc == 0 || Crc32.HashToUInt32(bytes) == crc) && Bundle.Open(bytes) != null;

    /// <summary>A full disk must not stop the game: the bundle is then fetched again next time.</summary>
    static void Store(string name, byte[] bytes)
    {
        // One at a time: clearing up after one bundle would take the half-written file of another.
        using var scope = StoreLock.EnterScope();
        try
        {
            Files.Write(name, bytes);
            string path = Files.GetPath(name)!;
            var folder = new DirectoryInfo(Path.GetDirectoryName(path)!);
            foreach (var older in folder.GetFiles(Path.GetFileNameWithoutExtension(path) + ".*"))
            {
                if (older.FullName != path)
                    older.Delete();
            }
            long remaining = Limit;
            foreach (var file in folder.GetFiles().OrderByDescending(static f => f.LastWriteTimeUtc))
            {
                remaining -= file.Length;
                if (remaining < 0 && file.FullName != path)
                    file.Delete();
            }
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Line($"A bundle cannot be kept: {e.Message}");
        }
    }
}
