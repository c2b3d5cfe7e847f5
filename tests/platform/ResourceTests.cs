using SkiaSharp;

namespace Velmira.Tests;

public sealed class ResourceTests : IDisposable
{
    readonly TestHost host = new();

    public void Dispose() => host.Dispose();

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
        using var mipmaps = texture.TakeMipmaps();

        Assert.Equal(Width, texture.Width);
        Assert.Equal(Height, texture.Height);

        const double RoundingError = 1.01;
        var pixels = mipmaps[0];
        for (int i = 0; i < Width * Height; i++)
        {
            var color = bitmap.GetPixel(i % Width, i / Width);
            double opacity = color.Alpha / 255.0;
            Assert.Equal(color.Red * opacity, pixels[i * 4], RoundingError);
            Assert.Equal(color.Green * opacity, pixels[i * 4 + 1], RoundingError);
            Assert.Equal(color.Blue * opacity, pixels[i * 4 + 2], RoundingError);
            Assert.Equal(color.Alpha, pixels[i * 4 + 3]);
        }
    }

    [Fact]
    public void A_texture_created_by_code_must_be_freed_by_code() =>
        Assert.True(Texture.FromImage(CreateOpaqueImage(1, 1)).Owned);

    /// <summary>
    /// A cover is an image that is always drawn over part of another one. Only the part under the cover's edge is kept,
    /// so that no gap appears between the images.
    /// </summary>
    [Fact]
    public void Pixels_hidden_by_a_cover_are_cleared_except_at_its_edges()
    {
        const int Width = 40, Height = 30;
        const int CoverLeft = 10, CoverRight = 30, CoverTop = 20, Edge = 4;
        // The cover extends beyond the bottom of the texture, so its lower edge doesn't matter.
        byte[] coverImage = CreateOpaqueImage(CoverRight - CoverLeft, height: 16);
        var cover = new Texture.Cover(Texture.FromImage(coverImage), CoverLeft, CoverTop);

        var texture = Texture.FromImage(CreateOpaqueImage(Width, Height), cover);

        using var mipmaps = texture.TakeMipmaps();
        byte[] pixels = mipmaps[0].ToArray();
        for (int y = 0; y < Height; y++)
        {
            for (int x = 0; x < Width; x++)
            {
                bool isCleared = x >= CoverLeft + Edge && x < CoverRight - Edge && y >= CoverTop + Edge;
                byte alpha = pixels[(y * Width + x) * 4 + 3];
                Assert.True(alpha == (isCleared ? 0 : byte.MaxValue), $"The pixel at {x}, {y} has alpha {alpha}.");
            }
        }
    }

    [Fact]
    public void A_truncated_image_is_logged_once_and_stays_transparent()
    {
        const int Width = 40, Height = 30;
        byte[] truncatedFile = CreateOpaqueImage(Width, Height)[..^20];

        var texture = Texture.FromContent("Pictures/truncated.png", truncatedFile);
        using var mipmaps = texture.TakeMipmaps();

        Assert.Equal(new byte[Width * Height * 4], mipmaps[0].ToArray());
        Assert.Contains("Pictures/truncated.png", Assert.Single(host.LogLines));
    }

    [Theory]
    [InlineData(new byte[] { 1, 2, 3 })]
    [InlineData(new byte[0])]
    public void A_file_that_is_not_an_image_becomes_a_single_pixel(byte[] file)
    {
        var texture = Texture.FromImage(file);
        Assert.Equal(1, texture.Width);
        Assert.Equal(1, texture.Height);
    }

    [Fact]
    public void An_asset_is_loaded_once_even_if_its_path_starts_with_a_slash()
    {
        var clip = Resources.Load<AudioClip>("Sound/chime");
        Assert.Equal("chime", clip.Name);
        Assert.Same(clip, Resources.Load<AudioClip>("/Sound/chime"));
    }

    [Fact]
    public void Collect_keeps_assets_that_are_still_in_use()
    {
        var clip = Resources.Load<AudioClip>("Sound/chime");
        Resources.Collect();
        Assert.Same(clip, Resources.Load<AudioClip>("Sound/chime"));
    }

    [Fact]
    public void The_requested_type_decides_how_a_file_is_loaded()
    {
        Assert.NotNull(Resources.Load<AudioClip>("Sound/chime"));
        Assert.NotEmpty(Resources.Load<TextAsset>("Sound/chime").Bytes);
        Assert.Null(Resources.Load<Texture>("Sound/chime"));
    }

    [Fact]
    public void The_path_of_an_asset_cannot_leave_the_resource_folder() =>
        Assert.Null(Resources.Load<TextAsset>("../Resources/Sound/chime"));

    static byte[] CreateOpaqueImage(int width, int height)
    {
        using var bitmap = new SKBitmap(width, height);
        bitmap.Erase(SKColors.Pink);
        return EncodePng(bitmap);
    }

    /// <summary>Fills the bitmap with many different colors. They are opaque if the bitmap has no transparency.</summary>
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

    static byte[] EncodePng(SKBitmap bitmap) => bitmap.Encode(SKEncodedImageFormat.Png, 100).ToArray();
}
