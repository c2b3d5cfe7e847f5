using SkiaSharp;

namespace Velmira.Packer;

/// <summary>Creates the program icon in the formats for Windows, macOS and the window library.</summary>
static class ProgramIcon
{
    static readonly int[] IcoSizes = [16, 24, 32, 48, 64, 128, 256];

    /// <summary>The types of PNG images in an ICNS file, with their sizes.</summary>
    static readonly (string Name, int Size)[] IcnsSizes = [("icp4", 16), ("icp5", 32), ("ic07", 128), ("ic08", 256), ("ic09", 512)];

    public static Job CreateJob(string svgFile) => new(["Velmira.ico", "Velmira.icns", "Window.bmp"], [svgFile], "icon", outputs =>
    {
        SvgImage image = SvgImage.Load(svgFile);
        SKBitmap DrawAtSize(int size) => Canvas.Draw(image, (float)size / image.Width);
        Write(outputs[0], file => WriteIco(file, DrawAtSize));
        Write(outputs[1], file => WriteIcns(file, DrawAtSize));
        Write(outputs[2], file => WriteBmp(file, DrawAtSize(128)));
    });

    static void Write(string path, Action<BinaryWriter> write)
    {
        using var file = new BinaryWriter(File.Create(path));
        write(file);
    }

    static void WriteIco(BinaryWriter file, Func<int, SKBitmap> drawAtSize)
    {
        byte[][] images = [.. IcoSizes.Select(size => Canvas.EncodePng(drawAtSize(size)))];

        const int HeaderSize = 6, EntrySize = 16;
        const short Reserved = 0, IconType = 1, ColorPlanes = 1, BitsPerPixel = 32;
        const byte PaletteSize = 0, ReservedByte = 0;

        file.Write(Reserved);
        file.Write(IconType);
        file.Write((short)IcoSizes.Length);

        int imageOffset = HeaderSize + EntrySize * IcoSizes.Length;
        for (int i = 0; i < IcoSizes.Length; i++)
        {
            // A side of 256 pixels is stored as 0.
            byte side = (byte)(IcoSizes[i] == 256 ? 0 : IcoSizes[i]);
            file.Write([side, side, PaletteSize, ReservedByte]);
            file.Write(ColorPlanes);
            file.Write(BitsPerPixel);
            file.Write(images[i].Length);
            file.Write(imageOffset);
            imageOffset += images[i].Length;
        }

        foreach (byte[] image in images) file.Write(image);
    }

    static void WriteIcns(BinaryWriter file, Func<int, SKBitmap> drawAtSize)
    {
        var images = IcnsSizes.Select(size => (size.Name, Png: Canvas.EncodePng(drawAtSize(size.Size)))).ToArray();
        const int HeaderSize = 8;

        WriteHeader("icns", images.Sum(image => HeaderSize + image.Png.Length));
        foreach (var (name, png) in images)
        {
            WriteHeader(name, png.Length);
            file.Write(png);
        }

        void WriteHeader(string name, int contentSize)
        {
            file.Write(System.Text.Encoding.ASCII.GetBytes(name));
            file.Write(System.Buffers.Binary.BinaryPrimitives.ReverseEndianness(HeaderSize + contentSize));
        }
    }

    /// <summary>Writes the BMP file for the window library: bottom row first, in BGRA order.</summary>
    static void WriteBmp(BinaryWriter file, SKBitmap image)
    {
        const int FileHeaderSize = 14, ImageHeaderSize = 40, PixelsOffset = FileHeaderSize + ImageHeaderSize;
        const int Reserved = 0, NoCompression = 0, ResolutionAndPaletteSize = 16;
        const short ColorPlanes = 1, BitsPerPixel = 32;
        int pixelsSize = image.Width * image.Height * 4;

        // File header.
        file.Write("BM"u8);
        file.Write(PixelsOffset + pixelsSize);
        file.Write(Reserved);
        file.Write(PixelsOffset);

        // Image header.
        file.Write(ImageHeaderSize);
        file.Write(image.Width);
        file.Write(image.Height);
        file.Write(ColorPlanes);
        file.Write(BitsPerPixel);
        file.Write(NoCompression);
        file.Write(pixelsSize);
        file.Write(new byte[ResolutionAndPaletteSize]);

        for (int y = image.Height - 1; y >= 0; y--)
        {
            for (int x = 0; x < image.Width; x++)
            {
                SKColor color = image.GetPixel(x, y);
                file.Write([color.Blue, color.Green, color.Red, color.Alpha]);
            }
        }
    }
}
