using System.IO.Compression;
using System.IO.Hashing;
using SkiaSharp;

namespace Velmira.Tests;

public sealed class ResourceTests
{
    [Theory]
    [InlineData(SKColorType.Rgba8888, SKAlphaType.Unpremul)]
    [InlineData(SKColorType.Rgba8888, SKAlphaType.Opaque)]
    [InlineData(SKColorType.Gray8, SKAlphaType.Opaque)]
    public void Images_are_decoded_to_premultiplied_colors(SKColorType colorType, SKAlphaType alphaType)
    {
        const int Width = 61, Height = 47;
        using var bitmap = new SKBitmap(new SKImageInfo(Width, Height, colorType, alphaType));
        FillWithNoise(bitmap);
        var texture = Texture.FromImage(EncodePng(bitmap));
        Assert.Equal((Width, Height, true), (texture.Width, texture.Height, texture.Owned));

        using var mipmaps = texture.TakeMipmaps();
        var pixels = mipmaps[0];
        for (int i = 0; i < Width * Height; i++)
        {
            var color = bitmap.GetPixel(i % Width, i / Width);
            double opacity = color.Alpha / 255.0;
            Assert.Equal(color.Red * opacity, pixels[i * 4], 1.01);
            Assert.Equal(color.Green * opacity, pixels[i * 4 + 1], 1.01);
            Assert.Equal(color.Blue * opacity, pixels[i * 4 + 2], 1.01);
            Assert.Equal(color.Alpha, pixels[i * 4 + 3]);
        }
    }

    [Fact]
    public void Pixels_below_a_cover_are_cleared_except_for_a_margin()
    {
        var cover = new Texture.Cover(Texture.FromImage(CreateOpaqueImage(20, 16)), 10, 20);
        var texture = Texture.FromImage(CreateOpaqueImage(40, 30), cover);
        using var mipmaps = texture.TakeMipmaps();
        byte[] pixels = mipmaps[0].ToArray();
        for (int y = 0; y < 30; y++)
        {
            for (int x = 0; x < 40; x++)
            {
                bool isCleared = x is >= 14 and < 26 && y >= 24;
                int alphaIndex = (y * 40 + x) * 4 + 3;
                Assert.Equal(isCleared ? 0 : 255, pixels[alphaIndex]);
            }
        }

        static byte[] CreateOpaqueImage(int width, int height)
        {
            using var bitmap = new SKBitmap(width, height);
            bitmap.Erase(SKColors.Pink);
            return EncodePng(bitmap);
        }
    }

    [Fact]
    public void A_corrupted_image_is_logged_once_and_stays_transparent()
    {
        using var host = new TestHost();
        using var bitmap = new SKBitmap(40, 30);
        var truncated = Texture.FromContent("Pictures/truncated.png", EncodePng(bitmap)[..^20]);
        using (var mipmaps = truncated.TakeMipmaps())
            Assert.Equal(new byte[40 * 30 * 4], mipmaps[0].ToArray());
        Assert.Contains("Pictures/truncated.png", Assert.Single(host.LogLines));

        // If not even the size can be read, the texture is a single pixel.
        Assert.Equal(1, Texture.FromImage([1, 2, 3]).Width);
        Assert.Equal(1, Texture.FromImage([]).Height);
    }

    [Fact]
    public void Assets_are_loaded_once_by_path_and_type()
    {
        using var host = new TestHost();
        var clip = Resources.Load<AudioClip>("/Sound/chime");
        Assert.Equal("chime", clip.Name);
        Assert.Same(clip, Resources.Load<AudioClip>("Sound/chime"));
        Assert.NotEmpty(Resources.Load<TextAsset>("Sound/chime").Bytes);
        Assert.Null(Resources.Load<Texture>("Sound/chime"));
        Assert.Null(Resources.Load<TextAsset>("../Resources/Sound/chime"));
        Resources.Collect();
        Assert.Same(clip, Resources.Load<AudioClip>("Sound/chime"));
    }

    [Fact]
    public void Bundles_are_downloaded_once_and_corrupted_ones_are_rejected()
    {
        byte[] zip = CreateZip(("b/text.txt", "two"u8.ToArray()), ("a.txt", "one"u8.ToArray()), ("art.png", CreateImage()),
            ("ui.atlas.xml", """<Atlas Picture="art.png" Scale="2"><Sprite Name="x" Rect="0 0 8 4" Border="1 2 3 4"/></Atlas>"""u8.ToArray()));
        int requestCount = 0;
        using var host = new TestHost();
        using var server = new TestWebServer(request =>
        {
            requestCount++;
            return (200, request.Url!.AbsolutePath == "/good" ? zip : zip[..^9]);
        });
        for (int i = 0; i < 2; i++)
        {
            var transfer = BundleCache.Get(server.Address + "good", 3, Crc32.HashToUInt32(zip));
            host.RunFrames();
            Assert.Null(transfer.Error);
            Assert.Equal(["a", "art", "b/text", "ui"], transfer.Bundle!.Names);
            Assert.Equal("two", transfer.Bundle.Load<TextAsset>("b/text").Text);
            var sprite = Assert.Single(transfer.Bundle.Load<Atlas>("ui").Sprites);
            Assert.Equal(("x", 4, 2), (sprite.Name, sprite.Width, sprite.Height));
        }

        // The cache also works if the server's address changes.
        using (var otherServer = new TestWebServer(static _ => (404, "")))
        {
            var transfer = BundleCache.Get(otherServer.Address + "good", 3);
            host.RunFrames();
            Assert.Null(transfer.Error);
        }

        Assert.Equal(1, requestCount);

        // A new version is downloaded. A cached file that can't be read is downloaded again.
        BundleCache.Get(server.Address + "good", 4);
        host.RunFrames();
        Assert.Equal(2, requestCount);
        BadSector.Simulate(Assert.Single(Directory.GetFiles(Files.Folder, "*.4", SearchOption.AllDirectories)));
        var unreadable = BundleCache.Get(server.Address + "good", 4);
        host.RunFrames();
        Assert.Null(unreadable.Error);
        Assert.Equal(3, requestCount);

        const uint WrongChecksum = 1;
        var mismatched = BundleCache.Get(server.Address + "good", 3, WrongChecksum);
        var truncated = BundleCache.Get(server.Address + "truncated", 1);
        host.RunFrames();
        Assert.NotNull(mismatched.Error);
        Assert.NotNull(truncated.Error);
        Assert.Null(truncated.Bundle);

        Assert.True(BundleCache.Clear());
        BundleCache.Get(server.Address + "good", 3);
        host.RunFrames();
        Assert.Equal(6, requestCount);
    }

    [Fact]
    public void A_corrupted_asset_is_null_and_logged_once()
    {
        using var host = new TestHost();
        var bundle = Bundle.Open(CreateZip(
            ("a.atlas.xml", """<Atlas Picture="none.png"/>"""u8.ToArray()), ("b.atlas.xml", "<Atlas"u8.ToArray()), ("c.ogg", [1, 2, 3])))!;
        for (int i = 0; i < 2; i++)
        {
            Assert.Null(bundle.Load<Atlas>("a"));
            Assert.Null(bundle.Load<Atlas>("b"));
            Assert.Null(bundle.Load<AudioClip>("c"));
        }

        Assert.Equal(["a.atlas.xml", "b.atlas.xml", "c.ogg"], host.LogLines.Select(static line => line.Split(' ')[0]));
    }

    [Fact]
    public void Unloading_a_bundle_can_destroy_its_assets()
    {
        using var host = new TestHost();
        var bundle = Bundle.Open(CreateZip(("loaded.png", CreateImage()), ("unused.png", CreateImage())))!;
        var loaded = bundle.Load<Texture>("loaded");
        loaded.End();
        Assert.True(loaded != null);
        bundle.Unload(includeAssets: true);
        Assert.True(loaded == null);
        Assert.Null(bundle.Load<Texture>("unused"));
    }

    static void FillWithNoise(SKBitmap bitmap)
    {
        byte[] noise = new byte[bitmap.ByteCount];
        for (int i = 0; i < noise.Length; i++)
        {
            bool isOpaqueAlpha = bitmap.AlphaType == SKAlphaType.Opaque && i % 4 == 3;
            noise[i] = isOpaqueAlpha ? byte.MaxValue : (byte)(i / 7 + i * i / 900);
        }

        System.Runtime.InteropServices.Marshal.Copy(noise, 0, bitmap.GetPixels(), noise.Length);
    }

    static byte[] CreateImage()
    {
        using var bitmap = new SKBitmap(8, 4);
        return EncodePng(bitmap);
    }

    static byte[] EncodePng(SKBitmap bitmap) => bitmap.Encode(SKEncodedImageFormat.Png, 100).ToArray();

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
