using System.Buffers.Binary;
using System.Security.Cryptography;
using Velmira.Packer;

namespace Velmira.Tests;

public class MacSealTests
{
    const int Page = 4096, CodeSize = 3 * Page + 16, Processor = 7, SignatureCommand = 32 + 2 * 72;

    [Fact]
    public void A_mac_application_is_signed_with_all_that_lies_in_it()
    {
        string contents = Directory.CreateTempSubdirectory("velmira-mac-").FullName, program = Path.Combine(contents, "MacOS/Game"), library = Path.Combine(contents, "MacOS/library");
        foreach (string folder in (string[])["MacOS", "Resources/content"]) Directory.CreateDirectory(Path.Combine(contents, folder));
        File.WriteAllBytes(program, Code(signed: true));
        // For two kinds of Macs, of which the second is that of the program.
        byte[] kinds = new byte[8 + 2 * 20], unsigned = Code(signed: false);
        Write(kinds, BinaryPrimitives.WriteInt32BigEndian, 0, unchecked((int)0xCAFEBABE), 2, Processor + 1, 0, 0, 0, 0, Processor, 0, kinds.Length, unsigned.Length);
        File.WriteAllBytes(library, [.. kinds, .. unsigned]);
        File.WriteAllText(Path.Combine(contents, "Info.plist"), "info");
        File.WriteAllText(Path.Combine(contents, "Resources/content/song"), "song");
        MacSeal.Close(program);
        byte[] seal = File.ReadAllBytes(Path.Combine(contents, "_CodeSignature/CodeResources"));
        string list = System.Text.Encoding.UTF8.GetString(seal);

        Assert.Contains($"<data>{Convert.ToBase64String(SHA256.HashData("song"u8))}</data>", list);
        AssertSigned(program, "info"u8, seal);
        Assert.Contains($"cdhash H\"{Convert.ToHexStringLower(AssertSigned(library, [], []))}\"", list);
        Directory.Delete(contents, recursive: true);
    }

    /// <returns>The hash by which macOS knows the code.</returns>
    static byte[] AssertSigned(string path, ReadOnlySpan<byte> info, ReadOnlySpan<byte> seal)
    {
        byte[] file = File.ReadAllBytes(path);
        Assert.Equal((3, 0x1D), (Little(16), Little(SignatureCommand)));
        int code = Little(SignatureCommand + 8), directory = code + Big(code + 16), hashes = directory + Big(directory + 16);
        Assert.Equal(CodeSize, code);
        Assert.Equal(file.Length, code + Little(SignatureCommand + 12));
        Assert.Equal(info.IsEmpty ? new byte[32] : SHA256.HashData(info), Hash(-1));
        Assert.Equal(seal.IsEmpty ? new byte[32] : SHA256.HashData(seal), Hash(-3));
        for (int page = 0; page < 4; page++)
            Assert.Equal(SHA256.HashData(file.AsSpan(page * Page, Math.Min(Page, code - page * Page))), Hash(page));
        return SHA256.HashData(file.AsSpan(directory, Big(directory + 4)))[..20];

        int Big(int at) => BinaryPrimitives.ReadInt32BigEndian(file.AsSpan(at));
        int Little(int at) => BinaryPrimitives.ReadInt32LittleEndian(file.AsSpan(at));
        byte[] Hash(int number) => file.AsSpan(hashes + 32 * number, 32).ToArray();
    }

    /// <summary>Two segments, and behind them a signature of this code alone, or none.</summary>
    static byte[] Code(bool signed)
    {
        // What is unsigned may end anywhere.
        byte[] file = new byte[signed ? CodeSize + 100 : CodeSize - 3];
        Write(file, BinaryPrimitives.WriteInt32LittleEndian, 0, unchecked((int)0xFEEDFACF), Processor, 0, 2, signed ? 3 : 2, 2 * 72 + (signed ? 16 : 0));
        Write(file, BinaryPrimitives.WriteInt32LittleEndian, 32, 0x19, 72);
        "__TEXT"u8.CopyTo(file.AsSpan(40));
        Write(file, BinaryPrimitives.WriteInt32LittleEndian, 104, 0x19, 72);
        "__LINKEDIT"u8.CopyTo(file.AsSpan(112));
        if (signed) Write(file, BinaryPrimitives.WriteInt32LittleEndian, SignatureCommand, 0x1D, 16, CodeSize, 100);
        return file;
    }

    delegate void WriteNumber(Span<byte> place, int number);

    static void Write(byte[] file, WriteNumber write, int at, params int[] numbers)
    {
        for (int i = 0; i < numbers.Length; i++) write(file.AsSpan(at + 4 * i), numbers[i]);
    }
}
