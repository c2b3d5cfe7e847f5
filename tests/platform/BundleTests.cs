using System.IO.Compression;
using System.IO.Hashing;
using SkiaSharp;

namespace Velmira.Tests;

/// <summary>Bundles are ZIP files with assets. The game downloads them and keeps them in a cache.</summary>
public sealed class BundleTests : IDisposable
{
    const int Version = 3;

    readonly TestHost host = new();
    readonly TestWebServer server;
    readonly byte[] bundleFile = CreateZip(("b/text.txt", "two"u8.ToArray()), ("a.txt", "one"u8.ToArray()), ("art.png", CreateImage()),
        ("ui.atlas.xml", """<Atlas Picture="art.png" Scale="2"><Sprite Name="x" Rect="0 0 8 4" Border="1 2 3 4"/></Atlas>"""u8.ToArray()));

    /// <summary>The server's response to all requests.</summary>
    byte[] response;
    int requestCount;

    public BundleTests()
    {
        response = bundleFile;
        server = new TestWebServer(_ =>
        {
            requestCount++;
            return (200, response);
        });
    }

    public void Dispose()
    {
        server.Dispose();
        host.Dispose();
    }

    [Fact]
    public void Assets_can_be_loaded_from_a_downloaded_bundle()
    {
        var bundle = Get().Bundle!;

        Assert.Equal(["a", "art", "b/text", "ui"], bundle.Names);
        Assert.Equal("two", bundle.Load<TextAsset>("b/text").Text);
        var sprite = Assert.Single(bundle.Load<Atlas>("ui").Sprites);
        Assert.Equal("x", sprite.Name);
        // The atlas has two pixels per unit.
        Assert.Equal(8 / 2, sprite.Width);
        Assert.Equal(4 / 2, sprite.Height);
    }

    [Fact]
    public void Each_version_of_a_bundle_is_downloaded_once()
    {
        Get();
        AssertSucceeded(Get());
        Assert.Equal(1, requestCount);

        AssertSucceeded(Get(Version + 1));
        Assert.Equal(2, requestCount);
    }

    /// <summary>The game's own server doesn't always use the same port.</summary>
    [Fact]
    public void A_cached_bundle_is_found_if_the_server_has_another_port()
    {
        Get();
        using var otherServer = new TestWebServer(static _ => (404, ""));
        AssertSucceeded(Get(address: otherServer.Address));
    }

    [Fact]
    public void A_cached_bundle_that_cannot_be_read_is_downloaded_again()
    {
        Get();
        BadSector.Simulate(Assert.Single(Directory.GetFiles(Files.Folder, $"*.{Version}", SearchOption.AllDirectories)));

        AssertSucceeded(Get());
        Assert.Equal(2, requestCount);
    }

    [Fact]
    public void Clearing_the_cache_removes_all_bundles()
    {
        Get();
        Assert.True(BundleCache.Clear());

        Get();
        Assert.Equal(2, requestCount);
    }

    [Fact]
    public void A_bundle_must_match_its_checksum()
    {
        uint checksum = Crc32.HashToUInt32(bundleFile);
        AssertSucceeded(Get(checksum: checksum));

        // The cached bundle doesn't match, so the game asks the server for a new one.
        Assert.NotNull(Get(checksum: checksum + 1).Error);
        Assert.Equal(2, requestCount);
    }

    [Fact]
    public void A_truncated_bundle_is_rejected()
    {
        response = bundleFile[..^9];

        var transfer = Get();

        Assert.NotNull(transfer.Error);
        Assert.Null(transfer.Bundle);
    }

    [Fact]
    public void A_corrupted_asset_is_null_and_logged_once()
    {
        var bundle = Bundle.Open(CreateZip(
            ("a.atlas.xml", """<Atlas Picture="none.png"/>"""u8.ToArray()), ("b.atlas.xml", "<Atlas"u8.ToArray()), ("c.ogg", [1, 2, 3])))!;

        for (int i = 0; i < 2; i++)
        {
            Assert.Null(bundle.Load<Atlas>("a"));
            Assert.Null(bundle.Load<Atlas>("b"));
            Assert.Null(bundle.Load<AudioClip>("c"));
        }

        Assert.Collection(
            host.LogLines,
            static line => Assert.StartsWith("a.atlas.xml ", line),
            static line => Assert.StartsWith("b.atlas.xml ", line),
            static line => Assert.StartsWith("c.ogg ", line));
    }

    [Fact]
    public void Unloading_a_bundle_can_destroy_its_assets()
    {
        var bundle = Bundle.Open(CreateZip(("loaded.png", CreateImage()), ("unused.png", CreateImage())))!;
        var loaded = bundle.Load<Texture>("loaded");

        // The texture belongs to the bundle, so End doesn't destroy it.
        loaded.End();
        Assert.True(loaded != null);

        bundle.Unload(includeAssets: true);
        Assert.True(loaded == null);
        Assert.Null(bundle.Load<Texture>("unused"));
    }

    /// <summary>Gets the bundle from the cache or the server.</summary>
    Transfer Get(int version = Version, uint checksum = 0, string? address = null)
    {
        var transfer = BundleCache.Get((address ?? server.Address) + "bundle", version, checksum);
        host.RunFrames();
        return transfer;
    }

    static void AssertSucceeded(Transfer transfer)
    {
        Assert.Null(transfer.Error);
        Assert.NotNull(transfer.Bundle);
    }

    static byte[] CreateImage()
    {
        using var bitmap = new SKBitmap(8, 4);
        return bitmap.Encode(SKEncodedImageFormat.Png, 100).ToArray();
    }

    static byte[] CreateZip(params (string Name, byte[] Content)[] files)
    {
        using var stream = new MemoryStream();
        using (var zip = new ZipArchive(stream, ZipArchiveMode.Create))
        {
            foreach (var (name, content) in files)
            {
                using var entry = zip.CreateEntry(name).Open();
                entry.Write(content);
            }
        }

        return stream.ToArray();
    }
}
