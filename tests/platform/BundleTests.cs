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
    readonly byte[] bundleFile = CreateZip(
        ("a.txt", "one"u8.ToArray()),
        ("art.png", CreateImage(width: 8, height: 4)),
        ("b/text.txt", "two"u8.ToArray()),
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
        var bundle = GetBundle().Bundle!;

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
        AssertSucceeded(GetBundle());
        AssertSucceeded(GetBundle());
        Assert.Equal(1, requestCount);

        AssertSucceeded(GetBundle(Version + 1));
        Assert.Equal(2, requestCount);
    }

    /// <summary>The game's own server doesn't always use the same port.</summary>
    [Fact]
    public void A_cached_bundle_is_found_if_the_server_has_another_port()
    {
        GetBundle();
        using var serverWithoutBundles = new TestWebServer(static _ => (404, ""));
        Assert.NotEqual(server.Address, serverWithoutBundles.Address);

        AssertSucceeded(GetBundle(address: serverWithoutBundles.Address));
    }

    [Fact]
    public void A_cached_bundle_that_cannot_be_read_is_downloaded_again()
    {
        GetBundle();
        string cachedFile = Assert.Single(Directory.GetFiles(Files.Folder, $"*.{Version}", SearchOption.AllDirectories));
        BadSector.Simulate(cachedFile);

        AssertSucceeded(GetBundle());
        Assert.Equal(2, requestCount);
    }

    [Fact]
    public void A_bundle_is_downloaded_again_after_the_cache_was_cleared()
    {
        GetBundle();

        Assert.True(BundleCache.Clear());

        GetBundle();
        Assert.Equal(2, requestCount);
    }

    [Fact]
    public void A_bundle_must_match_its_checksum()
    {
        uint checksum = Crc32.HashToUInt32(bundleFile);
        AssertSucceeded(GetBundle(checksum: checksum));

        // The cached bundle doesn't match, so the game downloads it again. The new copy doesn't match either.
        Assert.NotNull(GetBundle(checksum: checksum + 1).Error);
        Assert.Equal(2, requestCount);
    }

    [Fact]
    public void A_truncated_bundle_is_rejected()
    {
        response = bundleFile[..^9];

        var transfer = GetBundle();

        Assert.NotNull(transfer.Error);
        Assert.Null(transfer.Bundle);
    }

    [Fact]
    public void A_corrupted_asset_is_null_and_logged_once()
    {
        var bundle = Bundle.Open(CreateZip(
            ("missing-image.atlas.xml", """<Atlas Picture="none.png"/>"""u8.ToArray()),
            ("truncated.atlas.xml", "<Atlas"u8.ToArray()),
            ("noise.ogg", [1, 2, 3])))!;

        const int Attempts = 2;
        for (int i = 0; i < Attempts; i++)
        {
            Assert.Null(bundle.Load<Atlas>("missing-image"));
            Assert.Null(bundle.Load<Atlas>("truncated"));
            Assert.Null(bundle.Load<AudioClip>("noise"));
        }

        Assert.Collection(
            host.LogLines,
            static line => Assert.StartsWith("missing-image.atlas.xml ", line),
            static line => Assert.StartsWith("truncated.atlas.xml ", line),
            static line => Assert.StartsWith("noise.ogg ", line));
    }

    /// <summary>Other code may still use the texture, because all calls of Load return the same one.</summary>
    [Fact]
    public void Ending_a_texture_from_a_bundle_does_not_destroy_it()
    {
        var texture = Bundle.Open(bundleFile)!.Load<Texture>("art");
        texture.End();
        Assert.False(texture.IsDestroyed);
    }

    [Fact]
    public void Unloading_a_bundle_can_destroy_its_assets()
    {
        var bundle = Bundle.Open(bundleFile)!;
        var texture = bundle.Load<Texture>("art");

        bundle.Unload(includeAssets: true);

        Assert.True(texture.IsDestroyed);
        Assert.Null(bundle.Load<TextAsset>("a"));
    }

    /// <summary>Gets the bundle from the cache, or else from the server. A checksum of 0 isn't checked.</summary>
    Transfer GetBundle(int version = Version, uint checksum = 0, string? address = null)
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

    static byte[] CreateImage(int width, int height)
    {
        using var bitmap = new SKBitmap(width, height);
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
