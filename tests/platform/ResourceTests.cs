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
    public void Images_are_decoded_like_by_a_reference_decoder(SKColorType colors, SKAlphaType alpha)
    {
        using var bitmap = new SKBitmap(new SKImageInfo(61, 47, colors, alpha));
        byte[] noise = new byte[bitmap.ByteCount];
        for (int i = 0; i < noise.Length; i++)
        {
            bool opaque = alpha == SKAlphaType.Opaque && i % 4 == 3;
            noise[i] = opaque ? (byte)255 : (byte)((i / 7) + (i * i / 900));
        }
        System.Runtime.InteropServices.Marshal.Copy(noise, 0, bitmap.GetPixels(), noise.Length);
        byte[] file = bitmap.Encode(SKEncodedImageFormat.Png, 100).ToArray();
        var picture = Texture.FromImage(file);
        using var levels = picture.TakeMipmaps();
        var pixels = levels[0];
        Assert.Equal((61, 47, true), (picture.Width, picture.Height, picture.Owned));
        for (int i = 0; i < 61 * 47; i++)
        {
            var color = bitmap.GetPixel(i % 61, i / 61);
            double share = color.Alpha / 255.0;
            Assert.Equal(color.Red * share, pixels[i * 4], 1.01);
            Assert.Equal(color.Green * share, pixels[(i * 4) + 1], 1.01);
            Assert.Equal(color.Blue * share, pixels[(i * 4) + 2], 1.01);
            Assert.Equal(color.Alpha, pixels[(i * 4) + 3]);
        }
    }

    [Fact]
    public void Pixels_below_a_cover_are_cleared_except_for_a_margin()
    {
        var picture = Texture.FromImage(Opaque(40, 30), new Texture.Cover(Texture.FromImage(Opaque(20, 16)), 10, 20));
        using var levels = picture.TakeMipmaps();
        byte[] pixels = levels[0].ToArray();
        for (int i = 0; i < 40 * 30; i++)
            Assert.Equal(i % 40 is >= 14 and < 26 && i / 40 >= 24 ? 0 : 255, pixels[(i * 4) + 3]);

        static byte[] Opaque(int width, int height)
        {
            using var bitmap = new SKBitmap(width, height);
            bitmap.Erase(SKColors.Pink);
            return bitmap.Encode(SKEncodedImageFormat.Png, 100).ToArray();
        }
    }

    [Fact]
    public void A_damaged_image_is_logged_once_and_stays_transparent()
    {
        using var host = new TestHost();
        using var bitmap = new SKBitmap(40, 30);
        byte[] file = bitmap.Encode(SKEncodedImageFormat.Png, 100).ToArray();
        var cut = Texture.FromContent("Pictures/cut.png", file[..^20]);
        using (var levels = cut.TakeMipmaps())
            Assert.Equal(new byte[40 * 30 * 4], levels[0].ToArray());
        Assert.Contains("Pictures/cut.png", Assert.Single(host.LogLines));
        Assert.Equal((1, 1), (Texture.FromImage([1, 2, 3]).Width, Texture.FromImage([]).Height));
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
    public void Bundles_are_downloaded_once_and_damaged_ones_are_rejected()
    {
        byte[] zip = Zip(("b/text.txt", "two"u8.ToArray()), ("a.txt", "one"u8.ToArray()), ("art.png", Picture()),
            ("ui.atlas.xml", """<Atlas Picture="art.png" Scale="2"><Sprite Name="x" Rect="0 0 8 4" Border="1 2 3 4"/></Atlas>"""u8.ToArray()));
        int asked = 0;
        using var host = new TestHost();
        using var server = new TestWebServer(request =>
        {
            asked++;
            return (200, request.Url!.AbsolutePath == "/good" ? zip : zip[..^9]);
        });
        for (int i = 0; i < 2; i++)
        {
            var transfer = BundleCache.Get(server.Address + "good", 3, Crc32.HashToUInt32(zip));
            host.Frames();
            Assert.Null(transfer.Error);
            Assert.Equal(["a", "art", "b/text", "ui"], transfer.Bundle!.Names);
            Assert.Equal("two", transfer.Bundle.Load<TextAsset>("b/text").Text);
            var sprite = Assert.Single(transfer.Bundle.Load<Atlas>("ui").Sprites);
            Assert.Equal(("x", 4, 2), (sprite.Name, sprite.Width, sprite.Height));
        }
        using (var elsewhere = new TestWebServer(static _ => (404, "")))
        {
            var transfer = BundleCache.Get(elsewhere.Address + "good", 3);
            host.Frames();
            Assert.Null(transfer.Error);
        }
        Assert.Equal(1, asked);
        BundleCache.Get(server.Address + "good", 4);
        host.Frames();
        Assert.Equal(2, asked);
        BadSector.Simulate(Assert.Single(Directory.GetFiles(Files.Folder, "*.4", SearchOption.AllDirectories)));
        var unreadable = BundleCache.Get(server.Address + "good", 4);
        host.Frames();
        Assert.Null(unreadable.Error);
        Assert.Equal(3, asked);
        var wrongSum = BundleCache.Get(server.Address + "good", 3, 1);
        var cut = BundleCache.Get(server.Address + "cut", 1);
        host.Frames();
        Assert.NotNull(wrongSum.Error);
        Assert.NotNull(cut.Error);
        Assert.Null(cut.Bundle);
        Assert.True(BundleCache.Clear());
        BundleCache.Get(server.Address + "good", 3);
        host.Frames();
        Assert.Equal(6, asked);
    }

    [Fact]
    public void A_damaged_asset_is_null_and_logged_once()
    {
        using var host = new TestHost();
        var bundle = Bundle.Open(Zip(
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
    public void Unloading_a_bundle_can_end_its_assets()
    {
        using var host = new TestHost();
        var bundle = Bundle.Open(Zip(("art.png", Picture()), ("kept.png", Picture())))!;
        var art = bundle.Load<Texture>("art");
        art.End();
        Assert.True(art != null);
        bundle.Unload(includeAssets: true);
        Assert.True(art == null);
        Assert.Null(bundle.Load<Texture>("kept"));
    }

    static byte[] Picture()
    {
        using var bitmap = new SKBitmap(8, 4);
        return bitmap.Encode(SKEncodedImageFormat.Png, 100).ToArray();
    }

    static byte[] Zip(params (string Name, byte[] Bytes)[] files)
    {
        using var packed = new MemoryStream();
        using (var zip = new ZipArchive(packed, ZipArchiveMode.Create))
        {
            foreach (var (name, bytes) in files)
            {
                using var entry = zip.CreateEntry(name).Open();
                entry.Write(bytes);
            }
        }
        return packed.ToArray();
    }
}
