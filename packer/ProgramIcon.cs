using SkiaSharp;

namespace Velmira.Packer;

/// <summary>The picture of the program, as each system wants it.</summary>
static class ProgramIcon
{
    const int BmpHeader = 54;

    static readonly int[] sizes = [16, 24, 32, 48, 64, 128, 256];

    /// <summary>Apple's names for PNG pictures of these sizes.</summary>
    static readonly (string Name, int Size)[] appleSizes = [("icp4", 16), ("icp5", 32), ("ic07", 128), ("ic08", 256), ("ic09", 512)];

    public static Job Make(string picture) => new(["Velmira.ico", "Velmira.icns", "Window.bmp"], [picture], "icon", to =>
    {
        Drawing drawing = Drawing.Of(picture);
        SKBitmap At(int size) => Canvas.Draw(drawing, (float)size / drawing.Width);
        Write(to[0], file => WriteWindows(file, At));
        Write(to[1], file => WriteApple(file, At));
        Write(to[2], file => WriteBmp(file, At(128)));
    });

    static void Write(string path, Action<BinaryWriter> write)
    {
        using var file = new BinaryWriter(File.Create(path));
        write(file);
    }

    static void WriteWindows(BinaryWriter file, Func<int, SKBitmap> at)
    {
        byte[][] pictures = [.. sizes.Select(size => Canvas.Png(at(size)))];
        const int Header = 6, Entry = 16;
        file.Write([0, 0, 1, 0, (byte)sizes.Length, 0]);
        int start = Header + Entry * sizes.Length;
        for (int i = 0; i < sizes.Length; i++)
        {
            byte side = (byte)(sizes[i] % 256);
            file.Write([side, side, 0, 0, 1, 0, 32, 0]);
            file.Write(pictures[i].Length);
            file.Write(start);
            start += pictures[i].Length;
        }
        foreach (byte[] picture in pictures) file.Write(picture);
    }

    static void WriteApple(BinaryWriter file, Func<int, SKBitmap> at)
    {
        var pictures = appleSizes.Select(size => (size.Name, Png: Canvas.Png(at(size.Size)))).ToArray();
        void Head(string name, int length)
        {
            file.Write(System.Text.Encoding.ASCII.GetBytes(name));
            file.Write(System.Buffers.Binary.BinaryPrimitives.ReverseEndianness(length + 8));
        }
        Head("icns", pictures.Sum(picture => picture.Png.Length + 8));
        foreach (var (name, png) in pictures)
        {
            Head(name, png.Length);
            file.Write(png);
        }
    }

    /// <summary>What the window library reads: rows from the bottom, blue first, with alpha.</summary>
    static void WriteBmp(BinaryWriter file, SKBitmap picture)
    {
        int bytes = picture.Width * picture.Height * 4;
        file.Write("BM"u8);
        foreach (int part in (int[])[BmpHeader + bytes, 0, BmpHeader, BmpHeader - 14, picture.Width, picture.Height, 1 | 32 << 16, 0, bytes, 0, 0, 0, 0])
            file.Write(part);
        for (int y = picture.Height - 1; y >= 0; y--)
        {
            for (int x = 0; x < picture.Width; x++)
            {
                SKColor colour = picture.GetPixel(x, y);
                file.Write([colour.Blue, colour.Green, colour.Red, colour.Alpha]);
            }
        }
    }
}
